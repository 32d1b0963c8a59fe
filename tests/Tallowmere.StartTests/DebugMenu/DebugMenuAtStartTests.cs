using Tallowmere.DebugMenu;
using Tallowmere.Tests.App;
using Vessel;
using Vessel.Immediate;
using Vessel.Input;

namespace Tallowmere.Tests.DebugMenu;

/// <summary>Tests that the developers' menu works during the start and after a failed start.</summary>
public sealed class DebugMenuAtStartTests : StartTest
{
    public DebugMenuAtStartTests() => AppConfig.HasDebugMenu = true;

    [Theory]
    [InlineData(false), InlineData(true)]
    public void The_menu_opens_while_the_game_is_loading_and_after_loading_has_failed(bool hasFailed)
    {
        Begin(hasFailed ? static () => throw new InvalidOperationException("no services") : null);
        if (hasFailed) Assert.Equal("error", Load());
        Scene.Input.PressKey(Key.F1);
        Frame();
        Frame();
        Assert.NotEqual(hasFailed, App.IsLoading);
        var view = Scene.Find<GuiView>()!;
        Assert.NotNull(view.Find("(Restart)"));

        Scene.ScreenSize = new(1080, 4000);
        Frame();
        using var log = new CapturedEngineLog();
        Scene.Input.Tap(view.Find("Info")!.Value);
        for (var i = 0; i < 5; i++) Frame();
        Assert.NotNull(view.Find("UserAttrs:"));
        Assert.DoesNotContain(log.Texts, static text => text.Contains("e_player", StringComparison.Ordinal));   // it would be logged again in each frame
    }

    public override void Dispose()
    {
        AppConfig.HasDebugMenu = false;
        base.Dispose();
        GC.SuppressFinalize(this);
    }
}
