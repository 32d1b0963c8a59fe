using System.Collections;
using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Levels.Map;

/// <summary>
/// Where the player chooses the next level of a chapter. It has no map yet, and leads straight on: to the first level that was not won,
/// and from each level to the next.
/// </summary>
public class LevelMenuController : Dialog
{
    GameEvent? _gameEvent;

    public bool HasEvent => _gameEvent is not null;

    /// <summary>Binds the menu to a chapter, which becomes the one that is played.</summary>
    public void SetupFromEvent(GameEvent gameEvent)
    {
        _gameEvent = gameEvent;
        _appManager!.CurrentGameEvent = gameEvent;
    }

    public void Refresh()
    {
        if (_gameEvent is not null) SetupFromEvent(_gameEvent);
    }

    /// <summary>Goes on from the level that has ended, or begins it again.</summary>
    public void Continue(bool toNext)
    {
        if (GameState.GetGameState().GetLevel() is not { eTID: { } current } level) return;
        var levels = (_gameEvent ?? level.GetEvent())?.levelList ?? [current];
        StartLevel(toNext ? levels[(levels.IndexOf(current) + 1) % levels.Count] : current);
    }

    /// <summary>Opens a level in place of the one that is there.</summary>
    public void StartLevel(string id) => UI!.StartRoutine(Change(id));

    /// <summary>There is no way to other chapters yet.</summary>
    public void RefreshDummyBackButton() { }

    protected override bool OnInit() => true;

    protected override void OnShown()
    {
        var first = _gameEvent?.levelList?.Find(static id => Levelset.GetLevelByName(id) is { } level && GameState.GetGameState().getCounter(level.GetSystemStarsKey()) < 1)
            ?? _gameEvent?.GetLevelAtIndex(0);
        Close();
        if (first is not null) StartLevel(first);
    }

    IEnumerator Change(string id)
    {
        var engine = _appManager!.InGameManager!;
        if (engine.LevelManager!.FindMissing(id) is { } missing)
        {
            Log<LevelMenuController>.Error(missing);
            UI!.ShowErrorPopup("A page is missing", "This level cannot be played. Please start the game again.", "RESTART", _appManager.Restart);
            yield break;
        }
        if (Scene.Current.FindByTag("GameScreen")?.Get<Dialog>() is { } screen)
        {
            screen.CloseImmediate();
            yield return Wait.Until(() => !screen.Exists());   // or the new board would be taken for the old
            UI!.RunActionQueue();
        }
        UI!.OpenDialogPrefab(Levelset.GetLevelByName(id)!.levelPrefab!, new() { PreferredZ = -100 });
        engine.StartNewGame(id, autoPlay: true);
    }
}
