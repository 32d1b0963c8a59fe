using Tallowmere.Progress;

namespace Tallowmere.Tests.Progress;

public sealed class CelebrationTests : ReadyGameTest
{
    [Fact]
    public void Of_several_new_levels_each_is_celebrated_when_the_one_before_has_closed()
    {
        var (player, levels) = (App.Context.Player!, new List<int>());
        player.LevelChanged += (_, next) => levels.Add(next!.Number);
        player.Inventory.AddItem(player.ExperienceItem!, 100);
        var celebrated = 0;
        for (Seconds(1); Scene.Find<LevelUpController>() is { } popup; Seconds(1))
        {
            Assert.Equal(1, UI.ModalViewport!.ChildCount);
            celebrated++;
            popup.Close();
        }
        Assert.Equal([2, 3, 4, 5], levels);
        Assert.Equal(4, celebrated);
    }
}
