/*
 * Plays a board with a treasure tile, $, and checks how the falling and flying pieces relate to
 * the rules' own state. The rules count a treasure and remove its tile at once, while the screen
 * shows the flight and updates the header later. The tests therefore compare State with what
 * Screen displays at chosen moments, advancing time with Milliseconds, Until or Frames.
 */
using SkiaSharp;
using Vessel;

namespace Tallowmere.Tests.Levels.Play;

public sealed class FallingTileTests : MomentTest
{
    static readonly string[] board = ["LANTE", "S$GUP", "WICKS", "M-LIT", "CANES"];

    [Fact]
    public void The_header_counts_a_treasure_when_it_has_flown_there()
    {
        Begin("e_rules_treasure", board);
        // Removes the A below the gap, so that after WICK the treasure can fall from row 1 to the
        // bottom row. With the A in place it would stop in row 3.
        State.removeTile(1, 4);
        Spell("WICK");
        var word = State.getCounter("levelScore");
        Until(() => State.getCounter("treasures") == 1);
        Assert.Equal(word + 15, State.getCounter("levelScore"));
        Assert.Equal(1, Screen._moments._pieces.Transform.ChildCount);   // the rules have removed its tile, but the treasure is still flying
        Milliseconds(300);
        Assert.Equal(0, Screen._moments._pieces.Transform.ChildCount);
        Milliseconds(1100);
        // The state already holds the 15 extra points, but 1400 ms after the count the header
        // still shows the old values. It changes within the next 120 ms.
        Assert.Equal(($"{word}", "0/3"), (Score, Read(Screen.DepthGameModifier!)));
        Milliseconds(120);
        Assert.Equal(($"{word + 15}", "1/3"), (Score, Read(Screen.DepthGameModifier!)));
        Milliseconds(400);
        Assert.False(Layer.IsPlaying);
    }

    [Fact]
    public void A_treasure_that_lands_on_a_letter_stays_on_the_board()
    {
        Begin("e_rules_treasure", board);
        Spell("WICK");
        Milliseconds(3000);
        Assert.Equal(("$", false), (State.GetTile(1, 3).GetCharacter(), Layer.IsPlaying));
    }

    [Fact]
    public void While_the_players_gem_counter_is_hidden_gems_fly_to_a_panel_of_the_level()
    {
        Begin("e_rules_treasure", board);
        Milliseconds(3000);
        var gem = Tallowmere.Progress.ModelDatabase.Find<Tallowmere.Progress.Items.Item>("e_item_gem")!;
        Assert.Equal(Screen.GetFlyTarget(gem)!.Position, App.CollectibleManager.WorldFlyToPosition(gem));
    }

    [Fact]
    public void Nothing_is_allocated_while_a_treasure_falls_and_its_gem_flies()
    {
        Begin("e_rules_treasure", board);
        State.removeTile(1, 4);
        using var surface = SKSurface.Create(new SKImageInfo(540, 960));
        Spell("WICK");
        Until(() => State.GetTile(1, 3).GetCharacter() == "$");
        // These frames run before the measurement, so that one-time allocations at the start of
        // the fall do not count.
        Show(10);
        Assert.Equal(0, Garbage.Of(() => Show(3)));
        Until(() => State.getCounter("treasures") == 1);
        Show(40);
        Assert.Equal(0, Garbage.Of(() => Show(5)));

        // Draws each frame as well as updating it, so allocations made while drawing are measured
        // too.
        void Show(int frames)
        {
            for (; frames > 0; frames--)
            {
                Frames();
                Scene.Draw(surface.Canvas, 540, 960);
            }
        }
    }
}
