using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Board;

public sealed class BombTests : BoardTest
{
    [Theory]
    [InlineData("useBomb", "e_item_bomb", "###### #$-### ###### ######")]
    [InlineData("useBigBomb", "e_item_big_bomb", "##-### #$--## ##-### ######")]
    public void Bombs_destroy_letters_and_leave_treasures(string action, string item, string left)
    {
        // After three exchanges, the rules no longer replace letters by themselves.
        Start("e_rules_treasure", ["SEATIN", "S$ATIN", "SEATIN", "SEATIN"], new { noHintsDictionary = "plain", initialCounters = new { allTreasures = 9, exchanges = 3 } });
        State.setCounter($"player.inventory.{item}", 2);
        Engine.submitAction(action, Grid.Object);
        Tap(1, 1);
        Assert.Equal((2, false), (State.getCounter($"player.inventory.{item}"), State.CurrentGameMode == GameMode.@default));   // a treasure is no target, so the bomb still waits for a letter

        Tap(2, 1);
        Assert.Equal((1, GameMode.@default), (State.getCounter($"player.inventory.{item}"), State.CurrentGameMode));
        Seconds(.5);
        Assert.Single(AudioCalls.Sounds, "e_sfx_bomb");   // also for five explosions at once
        Assert.Equal(left, string.Join(' ', Enumerable.Range(0, 4).Select(y => string.Concat(Enumerable.Range(0, 6).Select(x => State.GetTile(x, y).GetCharacter() is ("$" or "-") and var special ? special : "#")))));
    }

    void Tap(int x, int y) => Scene.Input.Tap(MiddleOf(x, y), () => Scene.Step(TimeSpan.Zero));
}
