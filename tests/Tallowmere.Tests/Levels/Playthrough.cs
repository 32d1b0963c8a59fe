using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Levels;

/// <summary>Opens a level in a new game without a window, and lets a bot play it to its end.</summary>
static class Playthrough
{
    static readonly Preparations preparations = new();

    /// <summary>Plays a level. Fails the test if a rule of the level has logged an error. The caller resets <see cref="TimeStamp.Clock"/>.</summary>
    public static (SpellingBot Player, PlayedLevel Result) Play(string id, Func<Scene, WallClock, SpellingBot> choose)
    {
        var wallClock = new WallClock();   // a new one for each play, because its time is the random seed for exchanged letters
        TimeStamp.Clock = wallClock;
        Preferences.Current = new();
        using var log = new CapturedEngineLog();
        using var scene = new Scene();
        var app = GameScene.Enter(scene, preparations);
        app.ScriptableActionManager.DebugSetAllScriptableActions(true);   // as if all tutorials had been seen
        var level = Levelset.GetLevelByName(id)!;
        app.SetupEvent(level.GetEvent()!);
        app.TryStartLevel(level);
        var player = choose(scene, wallClock);
        var played = player.Play();
        Assert.Empty(log.Errors.Where(static error => error.StartsWith("Rule '", StringComparison.Ordinal)).Distinct());
        return (player, played);
    }
}
