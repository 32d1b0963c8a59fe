using Survival;

namespace Tallowmere.Tests.Progress.Save;

public class SurvivalTests
{
    [Fact]
    public void Who_is_killed_at_any_moment_finds_what_was_saved_last_or_newer() => Assert.Equal(6, new Killer().Run(lives: 6).Count());
}
