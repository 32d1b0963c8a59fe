using System.Numerics;
using System.Reflection;
using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.App;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.HUD;

/// <summary>Tests the icons of items that fly to their counters.</summary>
public sealed class FlyOutTests : StartTest
{
    static Item Coin => ModelDatabase.GetModel<Item>("e_item_coin")!;

    string CoinCounter => App.UIManager.Hud!.GetCounter("e_item_coin")!.TextCount!.Content;

    void Seconds(double seconds)
    {
        for (; seconds > 0; seconds -= 1 / 60d) Frame(1 / 60d);
    }

    void Enter(int coins)
    {
        Assert.Equal("play", Load());
        GameState.GetGameState().setCounter("player.inventory.e_item_coin", coins);
        Seconds(2);
    }

    void Win(int coins)
    {
        App.CollectibleManager.PopItemsRandom([new(Coin, coins)], default, 0);
        App.Context.Player!.Inventory.AddItem(Coin, coins);
    }

    [Fact]
    public void The_coin_counter_rises_as_icons_land_and_the_last_icon_carries_the_rest()
    {
        Begin();
        Enter(coins: 10);
        var landed = new List<(int Amount, string Before)>();
        void Land(CollectibleItem icon, string item, int amount) => landed.Add((amount, CoinCounter));
        CollectibleItem.Collected += Land;
        try
        {
            Win(100);
            while (App.CollectibleManager.GetAmount("e_item_coin") > 0) Seconds(.1);
            Seconds(2);
        }
        finally { CollectibleItem.Collected -= Land; }
        Assert.Equal([.. Enumerable.Repeat(1, 25), 75], landed.Select(static one => one.Amount));
        Assert.Equal(("10", "11", "110"), (landed[0].Before, landed[1].Before, CoinCounter));
    }

    [Fact]
    public void Coins_from_a_new_experience_level_are_counted_after_its_celebration()
    {
        Begin();
        Enter(coins: 10);
        App.TryStartLevel(Levelset.GetLevelByName(GameEventManager.GetEventByETID("e_event_tallowmere")!.levelList![0])!);
        var counters = GameState.GetGameState();
        counters.incrementCounter("player.inventory.e_item_experience", App.Context.Player!.GetNextLevelData()!.RequiredExperience);
        Seconds(3);
        Assert.Equal("10", CoinCounter);
        for (var i = 0; i < 3; i++) App.UIManager.RunActionQueue();
        Seconds(20);
        Assert.Equal($"{counters.getCounter("player.inventory.e_item_coin")}", CoinCounter);
    }

    [Fact]
    public void A_reused_icon_is_reset_before_it_flies_again()
    {
        Begin();
        Enter(coins: 0);
        var flown = new List<CollectibleItem>();
        for (var i = 1; i <= 2; i++)
        {
            Win(1);
            Seconds(.5);
            var icon = App.UIManager.RewardViewport!.Object.GetAllBelow<CollectibleItem>().Single(static icon => icon.IsOn);
            flown.Add(icon);
            Assert.Equal((1f, Vector3.One, Quaternion.Identity, false), (icon.Object.Get<CanvasGroup>()!.Alpha, icon.Transform.LocalScale, icon.Transform.LocalRotation, icon._vfx!.IsActive));
            Seconds(6);
            Assert.Equal($"{i}", CoinCounter);
        }
        Assert.Same(flown[0], flown[1]);
    }

    [Fact]
    public void A_spinning_icon_never_shows_its_text_mirrored()
    {
        Begin();
        Enter(coins: 0);
        Win(1);
        var widths = new List<float>();
        for (var frame = 0; frame < 150; frame++)
        {
            Frame(1 / 60d);
            foreach (var icon in App.UIManager.RewardViewport!.Object.GetAllBelow<CollectibleItem>()) widths.Add(Vector3.Transform(Vector3.UnitX, icon.Transform.LocalRotation).X);
        }
        Assert.InRange(widths.Min(), -.001f, .3f);   // but it has turned
    }

    [Fact]
    public void A_flying_reward_is_still_counted_if_all_tweens_are_stopped()
    {
        Begin();
        Enter(coins: 0);
        Win(1);
        Seconds(3);
        App.flip(false);
        Seconds(1);
        Assert.Equal("1", CoinCounter);
    }

    [Fact]
    public void Restarts_with_flying_coins_keep_the_amount_and_leave_no_objects_or_listeners()
    {
        Begin();
        Enter(coins: 10);
        var left = new List<(int Icons, int Listeners)>();
        for (var i = 1; i <= 10; i++)
        {
            Win(30);
            Seconds(3 + i * .2);   // some icons lie on the screen, some fly, some have landed, some wait
            App.Restart();
            Load();
            Seconds(1);
            Assert.Equal(($"{10 + 30 * i}", 0), (CoinCounter, App.CollectibleManager.GetAmount("e_item_coin")));
            left.Add((Count(App.UIManager.Object), Listeners(typeof(CollectibleItem), nameof(CollectibleItem.Collected)) + Listeners(typeof(CollectibleItemManager), nameof(CollectibleItemManager.ItemPopped))));
        }
        Assert.Equal(left[3], left[^1]);   // by the fourth restart, the pool holds as many icons as can fly at once
    }

    static int Count(SceneObject at)
    {
        var count = 1;
        for (var i = 0; i < at.Transform.ChildCount; i++) count += Count(at.Transform.Child(i).Object);
        return count;
    }

    static int Listeners(Type type, string name) => ((Delegate?)type.GetField(name, BindingFlags.Static | BindingFlags.NonPublic)!.GetValue(null))?.GetInvocationList().Length ?? 0;

    [Theory]
    [InlineData(0, 5, 180)]
    [InlineData(1, 5, 143.75)]
    [InlineData(2, 5, 107.5)]
    [InlineData(4, 5, 35)]
    [InlineData(0, 1, 180)]
    public void A_fan_opens_from_the_left_to_the_upper_right(int index, int total, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        Assert.True(Vector2.Distance(new(cos, sin), CollectableItemFanStyle.NoBounceStyle.CalculatePosition(index, total)) < 1e-5f);
    }
}
