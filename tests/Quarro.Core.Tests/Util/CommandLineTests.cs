/*
 * Runs real programs through CommandLine to check the results, the errors and the length limit;
 * the tests are skipped on Windows because they need sh.
 */
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public class CommandLineTests
{
    const string noShell = "There is no sh.";

    [Fact]
    public void Running_a_program_returns_its_exit_code_and_both_outputs()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), noShell);
        // The program writes more than half a megabyte to its error output. It would block on the
        // full pipe, and Run would hang, if Run first read only the standard output to its end.
        var results = CommandLine.Run("sh", "-c \"echo out; seq 100000 >&2; exit 3\"");   // more output than fits into a pipe
        Assert.Equal((3, "out\n", null), (results.ExitCode, results.StdOut, results.Exception));
        Assert.Equal(results.StdOut + results.StdErr, results.CombinedOutput);
        Assert.EndsWith("\n100000\n", results.StdErr);
    }

    [Fact]
    public void The_exception_for_a_failed_program_contains_its_error_output()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), noShell);
        // The error output becomes the message, with one of its two final newlines removed.
        Assert.Equal("a\nb\n", Assert.ThrowsAny<Exception>(() => CommandLine.RunAndThrowOnError("sh", "-c \"printf 'a\\nb\\n\\n' >&2; exit 1\"")).Message);
        Assert.NotNull(CommandLine.Run("no such program", "").Exception);
        Assert.ThrowsAny<Exception>(() => CommandLine.RunAndThrowOnError("no such program", ""));
        // 1536 characters are the longest accepted arguments, as the next line shows.
        Assert.Equal("Command line argument string is too long!", Assert.Throws<ArgumentException>(() => CommandLine.Run("true", new(' ', 1537))).Message);
        Assert.Equal(0, CommandLine.RunAndThrowOnError("true", new(' ', 1536)).ExitCode);
    }
}
