using Tallowmere.App;
using Tallowmere.Board;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.Rules.Runtime;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Progress.Economy;

/// <summary>
/// Simulates three months of play with the installed content, to check that rewards come often at first and that coins keep their value.
/// A level takes three minutes and ends with a typical result of the simulated player. Everything else runs the game's own code.
/// </summary>
public sealed class NinetyDaysTests : GameTest
{
    const int Days = 90, DaysWithoutLimits = 7, MostOfOnePowerup = 30;
    static readonly TimeSpan level = TimeSpan.FromMinutes(3), stretch = TimeSpan.FromMinutes(10);

    readonly WallClock clock = new() { Time = TimeSpan.FromDays(20_000) };
    readonly IngameManager engine;

    public NinetyDaysTests()
    {
        ModelDatabase.Shutdown();   // removes the records that the base class has added
        SharedRandom.Generator = new(1);   // a fixed seed, so that every run is the same
        TimeStamp.Clock = clock;
        Templates.AddFrom(typeof(AppManager).Assembly);
        TileTemplates.AddPictures();
        for (var loading = App.AssetManager.loadAssets(null, liveUpdate: false); loading.MoveNext();) { }
        var home = Scene.Create("Engine");
        home.Add<EmptyBoard>();
        engine = home.Add<IngameManager>();
        engine.Initialize(App);
        Frame(1);
        App.Context.NewPlayer().AssertSuccess();
        App.NewDay();
    }

    public static TheoryData<string> People => new(people.Select(static person => person.Name));

    static readonly SimulatedPlayer[] people =
    [
        new("One level a day", 1, Stars: 1, [3, 3, 4, 3, 4, 3, 5]),
        new("Five levels a day", 5, Stars: 2, [3, 4, 4, 5, 4, 3, 6, 5]),
        new("25 levels a day", 25, Stars: 3, [4, 5, 6, 5, 4, 7, 6, 5, 4]),
    ];

    [Theory, MemberData(nameof(People))]
    public void Rewards_come_often_in_the_first_hour_and_coins_keep_their_value(string name)
    {
        var person = people.First(one => one.Name == name);
        var (played, poorDays, gifts) = (0, 0, new List<int>());
        for (var day = 1; day <= Days; day++)
        {
            clock.Time = TimeSpan.FromDays(20_000 + day) + TimeSpan.FromHours(18);
            Frame(1);
            if (App.CheckDate()) App.NewDay();
            SimulatedPlayer.Collect();
            var shopped = SimulatedPlayer.GoShopping();
            for (var i = 0; i < person.LevelsADay; i++, played++)
            {
                var before = CountRewards();
                person.Play(engine, SimulatedPlayer.ChooseLevel(played), played);
                clock.Time += level;
                Frame(1);
                Player.UpdateState();
                SimulatedPlayer.Collect();
                shopped |= SimulatedPlayer.GoShopping();
                if (CountRewards() > before) gifts.Add(played);
            }
            poorDays = shopped ? 0 : poorDays + 1;
            Report(day);
            Assert.True(poorDays < 3, $"Day {day}: nothing in the shop has been affordable for three days");
            if (day <= DaysWithoutLimits) continue;

            foreach (var currency in new[] { "e_item_coin", "e_item_gem" })
                Assert.True(Player.Inventory.GetAmount(currency) <= SimulatedPlayer.CostOfAll(currency), $"Day {day}: {Player.Inventory.GetAmount(currency)} of {currency}, and all shelves cost {SimulatedPlayer.CostOfAll(currency)}");
            Assert.All(ModelDatabase.GetAllOfType<PowerupItem>(), item => Assert.True(Player.Inventory.GetAmount(item) <= MostOfOnePowerup, $"Day {day}: {Player.Inventory.GetAmount(item)} of {item.ModelId}"));
        }
        for (var from = TimeSpan.Zero; from < TimeSpan.FromHours(1); from += stretch)
            Assert.True(gifts.Exists(game => game * level >= from - level && game * level < from + stretch - level), $"There is no reward in the ten minutes after {from:h\\:mm}");
    }

    /// <summary>Counts the player's experience levels and spellbook pages, and the power-ups and chests that were added today.</summary>
    int CountRewards() => (Player.CurrentLevel?.Number ?? 0) + App.WordCollectionManager.GetTotalNumberCollectedPages()
        + ModelDatabase.GetAllOfType<Item>().Where(static item => item is PowerupItem or ChestItem).Sum(item => Player.GetDayCounter($"{item.ModelId}_added_additive"));

    void Report(int day) => TestContext.Current.TestOutputHelper?.WriteLine(
        $"Day {day}: level {Player.CurrentLevel?.Number}, {string.Join(", ", ModelDatabase.GetAllOfType<Item>().Where(static item => item is PowerupItem or CurrencyItem).Select(item => $"{Player.Inventory.GetAmount(item)} {item.GetFriendlyNamePlural()}"))}");

    /// <summary>A board without tiles. The end of a level only needs counters and a dictionary, here with the words of the spellbook.</summary>
    sealed class EmptyBoard : Component, ILevelBoard
    {
        readonly Lazy<WordDictionary> words = new(static () => WordList.Of([.. ModelDatabase.GetAllOfType<WordCollectionPageData>().SelectMany(static page => page.Words!).Distinct()]));

        public SceneObject? Grid => null;

        public string? FindMissing(string levelETID) => null;

        public void SetupLevel(string levelETID, IGridControlListener listener) => GameState.setupNewGameState(0, 0, Levelset.GetLevelByName(levelETID), words.Value, null, null);

        public void Visualize(List<object?> arguments) { }
    }
}
