/*
 * Runs the sequence of levels and serves as the InGameManager's Surroundings. StartFirst and
 * Continue pick an id from the sorted levels, and StartLevel hands it to the Change routine, which
 * closes the old screen, waits until it is gone, and only then builds a new one and starts the
 * game. ShowFlyoutText is separate from this path, except that Change uses it to report a missing
 * level.
 */
using System.Collections;
using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>Leads straight into the levels, one after the other, and shows what a level sets off around it.</summary>
public sealed class GameFlow : Component, ILevelSurroundings
{
    AppManager app = null!;
    LevelScreen? screen;
    Text? flyout;
    /// <summary>
    /// The id of the level started last; empty before the first.
    /// </summary>
    string current = "";

    protected override void OnCreated()
    {
        app = Object.Get<AppManager>()!;
        app.InGameManager!.Surroundings = this;
    }

    /// <summary>
    /// Starts an immediate remote save instead of waiting for a later one.
    /// </summary>
    public void SaveNow() => app.PlayerDataManager!.TrySaveRemoteImmediate();

    // ---- From level to level ----

    static List<string> Levels => [.. Levelset.GetAllLevels().Keys.Order(StringComparer.Ordinal)];

    /// <summary>Opens the first level that was not won yet, or the first of all.</summary>
    public void StartFirst() => StartLevel(Levels.Find(static id => GameState.GetGameState().getCounter($"system.stars_{id}") < 1) ?? Levels[0]);

    public void Continue(bool toNext)
    {
        var levels = Levels;
        // The last level wraps round to the first: with 3 levels, index 2 leads to (2 + 1) % 3 =
        // 0. An unknown id has index -1 and so leads to the first as well.
        StartLevel(toNext ? levels[(levels.IndexOf(current) + 1) % levels.Count] : current);
    }

    public void StartLevel(string id) => StartRoutine(Change(id));

    IEnumerator Change(string id)
    {
        // Checked before anything is closed, so a missing level leaves the present screen and
        // current as they are.
        if (app.InGameManager!.LevelManager!.FindMissing(id) is { } missing)
        {
            Log<GameFlow>.Error(missing);
            ShowFlyoutText("This page of the book is missing", Vector3.Zero, isUnique: true);
            yield break;
        }
        if (screen.Exists())
        {
            app.SystemEventManager!.RaiseEvent(SystemEventType.OnLeaveGameScreen);
            screen.CloseImmediate();
            yield return Wait.Until(() => !screen.Exists());   // or the new board would be taken for the old
            yield return null;
        }
        current = id;
        screen = Content.Template("Prefabs/Levels/LevelScreen")!.Clone(app.UIManager!.ScreenViewport!.Object).Get<LevelScreen>()!;
        screen.Init(app);
        screen.Open(null);
        app.InGameManager!.StartNewGame(id, autoPlay: true);
    }

    // ---- What a level sets off ----

    public void ShowFlyoutText(string text, Vector3 at, bool isUnique)
    {
        // A unique text replaces the previous unique one, which may already have destroyed itself
        // after fading; other texts may overlap.
        if (isUnique && flyout.Exists()) flyout.Object.Destroy();
        var label = app.UIManager!.OverlayViewport!.Object.Box("Flyout", 0, 0, 900, 120).Say(text, 56, Theme.Cream, Theme.Serif);
        // Takes only X and Y from the given place and keeps the label's own depth in the overlay.
        label.Transform.Position = at with { Z = label.Transform.Position.Z };
        label.Transform.MoveTo(label.Transform.Position + Vector3.UnitY * 1.6f, 1.6f);
        // InCubic keeps the text readable for most of its rise: halfway through, only an eighth of
        // the fade is done.
        label.FadeTo(0, 1.6f).Ease(Ease.InCubic).OnComplete(() => label.Object.Destroy());
        if (isUnique) flyout = label;
    }
}
