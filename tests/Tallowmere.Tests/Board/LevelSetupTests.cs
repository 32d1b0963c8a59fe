using System.Numerics;
using Quarro.Core.Tests;
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Board;

public class LevelSetupTests : BoardTest
{
    [Fact]
    public void A_level_becomes_a_board()
    {
        object? told = null;
        App.SystemEventManager!.Subscribe(SystemEventType.OnGridSetup, e => told = e.Data);
        Lay(["*#EAT$", "SEATIN", "SEATIN", "SEATIN", "SEATIN", "SEATIN", "SEATIN", "SEATIN"]);
        Assert.Same(Grid, told);

        var (letter, gap, treasure) = (ViewOf(0, 0), State.GetTile(1, 0), ViewOf(5, 0));
        Assert.Equal((new Vector3(-250, 335, 0), new Vector2(105)), (letter.Transform.LocalPosition, letter.Transform.Size));
        Assert.True(State.GetTile(0, 0).IsLettertile);
        Assert.Equal("*", Engine.Object.Get<LevelManager>()!.DebugTileGrid![0, 0]);
        Assert.Equal(("tapLetter", "dragLetter"), (letter.actionName, letter.dragActionName));
        Assert.Same(Grid.LetterContainer, letter.TextLabel!.Object.Parent);

        Assert.True(gap.isState(TileObject.TileState.Empty));
        Assert.Equal(new Vector3(-150, 335, 0), gap.GetSceneObject()!.Transform.LocalPosition);
        Assert.Null(treasure.actionName);
        Assert.True(ViewOf(0, 6).Object.IsActive);
        Assert.False(ViewOf(0, 7).Object.IsActive);

        // From below: tiles, the line, the letters.
        var layers = Enumerable.Range(0, Grid.Transform.ChildCount).Select(i => Grid.Transform.Child(i).Object).ToList();
        Assert.Equal([Grid._lineContainer!, Grid.LetterContainer!], layers[^2..]);
    }

    [Fact]
    public void An_unknown_level_leaves_everything_as_it_is()
    {
        Lay(["SEATIN"]);
        var (state, tiles) = (State, Grid.Transform.ChildCount);
        using var log = new CapturedLog();
        Engine.StartNewGame("nowhere", autoPlay: true);
        Engine.Object.Get<LevelManager>()!.SetupLevel("nowhere", Engine);
        Frames(1);
        Assert.Equal(2, log.Messages.Count(static line => line == "Could not find level: nowhere"));
        Assert.Equal((state, tiles, true), (GameState.GetGameState(), Grid.Transform.ChildCount, State.IsPlaying));
    }
}
