using Vessel.Desktop;

namespace Vessel.Tests.Desktop;

public class AddressOpenerTests
{
    [Theory]
    [InlineData("true", true)]
    [InlineData("false", false)]
    [InlineData("no-such-command", false)]
    public async Task A_command_that_fails_or_does_not_exist_returns_false(string command, bool finds)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "There are no such commands.");
        Assert.Equal(finds, await AddressOpener.Run(command, "https://tallowmere.example/"));
    }

    [Fact]
    public async Task A_command_in_the_current_folder_is_not_run()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "The command is a shell script.");
        var command = $"command-{Guid.NewGuid():N}";
        File.WriteAllText(command, "#!/bin/sh\n");
        try
        {
            if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(command, UnixFileMode.UserRead | UnixFileMode.UserExecute);
            Assert.False(await AddressOpener.Run(command, "https://tallowmere.example/"));
        }
        finally { File.Delete(command); }
    }
}
