/*
 * Checks the animated orb on the board: how it follows the tile that carries its symbol, and how
 * it shows the end of a level. LayOrb builds the board with the orb's settings and returns the
 * component; the tests then swap tiles or broadcast the end of the game and let time pass before
 * they look at the animator.
 */
using Tallowmere.Board;
using Vessel;

namespace Tallowmere.Tests.Board;

public class OrbTests : BoardTest
{
    GNCOrb LayOrb(object settings)
    {
        // The symbol "1" is at (3, 4) and at (5, 5), so a test can see which of the two the orb
        // picks.
        Lay(["SEATIN", "SEATIN", "SEATIN", "SEATIN", "SEA1IN", "SEATI1", "SEATIN", "SEATIN", "SEATIN"],
            new { name = "orb", prefab = "Prefabs/Entities/Orb", settings });
        Frames(1);
        return Scene.Find<GNCOrb>()!;
    }

    [Theory]
    [InlineData(1, 0, "MoveRight", "Right", 0)]
    [InlineData(-1, 0, "MoveLeft", "Left", 0)]
    [InlineData(0, 1, "Fall", "Fall", 2)]    // the rows below come into view
    [InlineData(0, -1, null, "Idle", 0)]
    public void The_orb_follows_its_tile(int dx, int dy, string? parameter, string state, int windowMin)
    {
        var orb = LayOrb(new { symbol = "1" });
        Assert.Equal(ViewOf(3, 4).Transform.LocalPosition, orb.Transform.LocalPosition);   // the upper one of two tiles with its symbol

        State.SwapTiles(State.GetTile(3, 4), State.GetTile(3 + dx, 4 + dy));
        Frames(2);
        // Exactly the expected parameter may be set; for the upward move it is null, so none may
        // be.
        foreach (var one in new[] { "MoveLeft", "MoveRight", "Fall" }) Assert.Equal(one == parameter, orb.Anim!.GetBool(one));
        Assert.Equal(state, orb.Anim!.StateOf()!.Value.Name);
        Seconds(1);
        Assert.Equal(0, (ViewOf(3 + dx, 4 + dy).Transform.LocalPosition - orb.Transform.LocalPosition).Length(), .01);
        // With nine rows of which seven are visible, 2 is the furthest that the window can move
        // down.
        Assert.Equal(("Idle", windowMin), (orb.Anim.StateOf()!.Value.Name, Grid.winMin));
    }

    [Theory]
    [InlineData(1, "Won")]
    [InlineData(0, "Lost")]
    [InlineData(2, "Lost")]
    public void The_orb_shows_how_the_level_ended(int won, string state)
    {
        var orb = LayOrb(new { isFake = true, fadeOnGameOver = true });
        State.SwapTiles(State.GetTile(3, 4), State.GetTile(2, 4));
        Seconds(1);
        Assert.Equal(System.Numerics.Vector3.Zero, orb.Transform.LocalPosition);   // an orb that is only decoration follows no tile

        Grid.Object.Broadcast("gameOver", (won, false, false));
        Frames(2);
        Assert.Equal(state, orb.Anim!.StateOf()!.Value.Name);
        // The orb has to stay for 2.8 seconds and be gone .3 seconds later, so fading ends about
        // three seconds after the broadcast.
        Seconds(2.8);
        Assert.True(orb.Object.IsActive);
        Seconds(.3);
        Assert.False(orb.Object.IsActive);
    }
}
