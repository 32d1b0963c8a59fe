using Tallowmere.Progress;

namespace Tallowmere.Tests.Progress;

public sealed class CelebrationTests : ReadyGameTest
{
    [Fact]
    public void Several_new_experience_levels_are_celebrated_one_after_another()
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
