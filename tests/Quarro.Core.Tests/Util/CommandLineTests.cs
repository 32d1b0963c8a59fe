using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public class CommandLineTests
{
    [Fact]
    public void A_program_is_run_to_its_end_with_both_outputs()
    {
        var results = CommandLine.Run("sh", "-c \"echo out; seq 100000 >&2; exit 3\"");   // more than a pipe holds
        Assert.Equal((3, "out\n", null), (results.ExitCode, results.StdOut, results.Exception));
        Assert.Equal(results.StdOut + results.StdErr, results.CombinedOutput);
        Assert.EndsWith("\n100000\n", results.StdErr);
    }

    [Fact]
    public void A_failed_run_throws_what_the_program_wrote()
    {
        Assert.Equal("a\nb\n", Assert.ThrowsAny<Exception>(() => CommandLine.RunAndThrowOnError("sh", "-c \"printf 'a\\nb\\n\\n' >&2; exit 1\"")).Message);
        Assert.NotNull(CommandLine.Run("no such program", "").Exception);
        Assert.ThrowsAny<Exception>(() => CommandLine.RunAndThrowOnError("no such program", ""));
        Assert.Equal("Command line argument string is too long!", Assert.Throws<ArgumentException>(() => CommandLine.Run("true", new(' ', 1537))).Message);
        Assert.Equal(0, CommandLine.RunAndThrowOnError("true", new(' ', 1536)).ExitCode);
    }
}
