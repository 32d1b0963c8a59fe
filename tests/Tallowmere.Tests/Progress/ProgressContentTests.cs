/*
 * Reads the game's JSON records and checks rules that the game relies on but that the format
 * itself can't enforce, such as ids that exist, positive amounts and rising levels. A test opens a
 * record, passes each rule to Require, and ends with AssertNoMistakes. Require only collects, so
 * one run lists the broken rules together instead of stopping at the first. The helpers therefore
 * accept missing fields and turn them into values that break most rules. Items and unlocked ids
 * are loaded once and shared by the tests.
 */
using System.Text.RegularExpressions;
using Newtonsoft.Json.Linq;
using Tallowmere.Progress.Items;

namespace Tallowmere.Tests.Progress;

/// <summary>Checks the records for items, rewards, quests, the shop and the spellbook. Each failure names the record and the field.</summary>
public sealed partial class ProgressContentTests
{
    /// <summary>The counters that only rise during a day. With any other counter, a quest could lose its progress.</summary>
    [GeneratedRegex(@"^day\.(words_spelled_length_(gte_)?([3-9]|1\d)|letter_used_[A-Z]|(?<item>e_item_\w+?)_(added_additive|removed|spent_in_shop|purchased_in_shop))$")]
    private static partial Regex DayCounter { get; }

    /// <summary>
    /// The rest of such a counter's name is the id of the unlocked item.
    /// </summary>
    const string Unlock = "system.unlock_";

    static readonly Dictionary<string, JObject> items = Content.Ids("Items").ToDictionary(static id => id, static id => Content.Entity("Items", id));

    /// <summary>The ids of the items that levels unlock.</summary>
    static readonly HashSet<string> unlocked =
    [
        .. Content.Ids("Levels").SelectMany(static id => Content.Entity("Levels", id).SelectTokens("components.level['initialCounters','completionCounters']").SelectMany(static counters => counters.Cast<JProperty>()))
            .Where(static counter => counter.Name.StartsWith(Unlock, StringComparison.Ordinal)).Select(static counter => counter.Name[Unlock.Length..]),
    ];

    /// <summary>
    /// The test runner creates a new object for each test, so the list starts empty.
    /// </summary>
    readonly List<string> mistakes = [];
    /// <summary>
    /// The id that Require puts before each message. Open sets it; code that gets its records in
    /// another way has to set it itself.
    /// </summary>
    string record = "";

    JObject Open(string folder, string id)
    {
        record = id;
        return Content.Entity(folder, id);
    }

    [Fact]
    public void Every_chest_has_a_price_and_contains_items()
    {
        foreach (var (id, item) in items.Where(static entry => IsChest(entry.Key)))
        {
            record = id;
            Require(item, Number(item["baseValue"]) > 0, "baseValue has to be above 0");
            Require(item, item["drops"] is JArray { Count: > 0 }, "drops are missing");
            // Missing drops were reported above. The empty array just keeps the loop from failing
            // on null.
            foreach (var drop in item["drops"] ?? new JArray())
            {
                Require(drop["weight"], Number(drop["weight"]) > 0, "has to be above 0");
                RequireAmounts(drop["items"]);
                // The amounts are keyed by item id, so looking up the chest's own id finds it
                // among its drops.
                Require(drop["items"], drop["items"]?[id] is null, "holds itself");
            }
        }
        AssertNoMistakes();
    }

    [Fact]
    public void Experience_levels_are_in_order_and_have_rewards()
    {
        var levels = Open("Progress", "e_experience")["levels"]!;
        // The last part reads the experience of the current level and then moves on to the next.
        // With 0, 100 and 200, the variable last is -1, 0 and 100 in the three rounds.
        for (var (i, last) = (0, -1); i < levels.Count(); last = Number(levels[i++]!["requiredExperience"]))
        {
            Require(levels[i]!["levelNumber"], Number(levels[i]!["levelNumber"]) == i + 1, $"has to be {i + 1}");
            // The first level has to start at 0, and each later one has to need more than the one
            // before; an equal value is a mistake, too.
            Require(levels[i]!["requiredExperience"], i == 0 ? Number(levels[i]!["requiredExperience"]) == 0 : Number(levels[i]!["requiredExperience"]) > last, "has to rise from 0");
            // The first level is where players begin, so it needs no rewards. Chests are refused
            // because those from levels are not opened.
            if (i > 0) RequireAmounts(levels[i]!["rewards"], opens: false);
            // Missing rewards pass here, since the line above has already reported them where they
            // are needed.
            Require(levels[i]!["rewards"], levels[i]!["rewards"] is not { } rewards || rewards.Count() <= 3, "there is room for three");
        }
        AssertNoMistakes();
    }

    [Fact]
    public void Every_day_of_the_login_loop_gives_something()
    {
        var rewards = Open("Progress", "e_login_rewards");
        // The shortest interval allowed is one hour. A missing value counts as 0 and is reported
        // as well.
        Require(rewards["intervalDurationSeconds"], Number(rewards["intervalDurationSeconds"]) >= 3600, "is too short");
        Require(rewards["loginRewardLoop"], rewards["loginRewardLoop"]!.Any(), "is empty");
        // Chests are allowed here, because the login rewards open them when they are collected.
        foreach (var day in rewards["loginRewardLoop"]!) RequireAmounts(day);
        AssertNoMistakes();
    }

    [Fact]
    public void Every_shelf_of_the_shop_can_be_filled()
    {
        var shelves = Open("Progress", "e_shop")["shelves"]!;
        // Two shelves without an id also count as having the same one.
        Require(shelves, shelves.DistinctBy(static shelf => (string?)shelf["id"]).Count() == shelves.Count(), "two have the same id");
        foreach (var shelf in shelves)
        {
            Require(shelf, !string.IsNullOrEmpty((string?)shelf["friendlyName"]), "friendlyName is missing");
            // A shelf may have random offers, fixed ones, or both.
            Require(shelf, shelf["random"] is not null || shelf["fixed"] is not null, "has no offers");
            if (shelf["random"] is { } random) RandomOffers(random);
            foreach (var offer in shelf["fixed"] ?? new JArray())
            {
                Require(offer["item"], items.ContainsKey((string?)offer["item"] ?? ""), "is no item");
                Require(offer["costAmount"], Number(offer["costAmount"]) == 1, "has to be 1, since the shop charges nothing else");
                Require(offer["costCurrency"], IsCurrency(offer["costCurrency"]), "is no currency");
                Require(offer, offer["premium"] is null, "premium offers cost nothing");
            }
        }
        AssertNoMistakes();

        void RandomOffers(JToken random)
        {
            // The field can name several categories, separated by commas, and an item in any one
            // of them is offered.
            var categories = Enum.Parse<ItemCategory>((string)random["categories"]!);
            var offered = items.Values.Where(item => (Category(item) & categories) != 0).ToList();
            Require(random["categories"], offered.Count > 0, "there is no such item");
            foreach (var item in offered) Require(random["categories"], Number(item["baseValue"]) > 0, $"{item["eTID"]} has no baseValue");
            // The shelf's own currency is left out because it needs no unlocking. Every other item
            // in the categories needs a level that unlocks it.
            foreach (var item in offered.Select(static item => (string)item["eTID"]!).Where(item => item != (string?)random["costCurrency"]))
                Require(random["categories"], unlocked.Contains(item), $"no level unlocks {item}, so it is never offered");
            Range("amountPerItemMin", "amountPerItemMax", 1, 10_000);
            Range("minEntries", "maxEntries", 1, 9);
            Range("discountMin", "discountMax", 0, .9);
            // Passing the same name twice checks a single value against its limits.
            Range("discountChance", "discountChance", 0, 1);
            Range("duplicatesMax", "duplicatesMax", 1, 9);
            Range("refreshIntervalSeconds", "refreshIntervalSeconds", 3600, 7 * 86_400);
            Require(random["costCurrency"], IsCurrency(random["costCurrency"]), "is no currency");
            // Paying for new offers is optional, so its price is checked just where a currency is
            // given.
            if (random["refreshCostCurrency"] is not { } currency) return;
            Require(currency, IsCurrency(currency), "is no currency");
            Range("refreshCostAmount", "refreshCostAmount", 1, 1000);

            // A missing field becomes -1, which is below every lower limit used here and is
            // therefore reported.
            void Range(string least, string most, double from, double to) =>
                Require(random, from <= (double)(random[least] ?? -1) && (double)(random[least] ?? -1) <= (double)(random[most] ?? -1) && (double)(random[most] ?? -1) <= to, $"{least} and {most} have to lie between {from} and {to}");
        }
    }

    [Fact]
    public void Every_quest_can_be_completed_and_cannot_lose_its_progress()
    {
        var set = Open("Progress", "e_quests");
        var quests = set["quests"]!;
        // Quests with requirements are not counted, because a new player may not meet them yet and
        // would get too few for a day.
        Require(set["questsPerDay"], quests.Count(static quest => quest["requirements"] is null) >= Number(set["questsPerDay"]), "too few of the quests are open to new players");
        foreach (var quest in quests)
        {
            Require(quest["locKey"], ((string?)quest["locKey"])?.Contains("{numTargets}") == true, "does not say how many");
            Require(quest, Number(quest["weight"]) > 0, "weight has to be above 0");
            Require(quest, quest["targets"] is JArray { Count: > 0 }, "targets are missing");
            Require(quest, quest["rewards"] is JArray { Count: > 0 }, "rewards are missing");
            foreach (var target in quest["targets"] ?? new JArray())
            {
                Require(target, Number(target["weight"]) > 0, "weight has to be above 0");
                // A list of amounts takes precedence. Without one, or with an empty one, min has
                // to be above 0 and max above min: 3 and 4 pass, 3 and 3 do not.
                Require(target, target["amounts"] is JArray { Count: > 0 } amounts ? amounts.All(static amount => (int)amount > 0) : Number(target["min"]) is > 0 and var min && Number(target["max"]) > min, "has no valid amounts");
                var counter = Regex.Replace((string)quest["counter"]!, @"\{\w+\}", (string?)target["target"] ?? "");
                // The placeholder in the counter's name is replaced by the target:
                // "day.letter_used_{letter}" with the target "Q" becomes "day.letter_used_Q". A
                // small "q" would not match DayCounter.
                var match = DayCounter.Match(counter);
                // If the counter is about an item, the name alone is not enough: the item has to
                // exist, too.
                Require(target, match.Success && (!match.Groups["item"].Success || items.ContainsKey(match.Groups["item"].Value)), $"nothing counts up {counter}");
            }
            foreach (var reward in quest["rewards"] ?? new JArray())
            {
                Require(reward, Number(reward["weight"]) > 0, "weight has to be above 0");
                // Rewards of quests have to be items; any other type is reported.
                Require(reward["reward"], (string?)reward["reward"]?["type"] == "Item" && items.ContainsKey((string?)reward["reward"]!["data"] ?? "") && Number(reward["reward"]!["amount"]) > 0, "is no reward");
                Require(reward["reward"], !IsChest((string?)reward["reward"]?["data"]), "nobody opens this chest");
            }
        }
        AssertNoMistakes();
    }

    [Fact]
    public void New_players_start_with_existing_items_and_unlock_nothing()
    {
        var player = Open("", "e_player")["playerSettings"]!;
        foreach (var counter in player["initialItems"]!.Cast<JProperty>())
        {
            const string inventory = "player.inventory.";
            // Counters with other prefixes are not about the inventory and pass.
            Require(counter, !counter.Name.StartsWith(inventory, StringComparison.Ordinal) || items.ContainsKey(counter.Name[inventory.Length..]), "is no item");
            Require(counter, !counter.Name.StartsWith(Unlock, StringComparison.Ordinal), "opens a popup before the game has begun: a level has to do that");
        }
        // Without a resetHour the value counts as 0, which is a valid hour.
        Require(player["resetHour"], Number(player["resetHour"]) is >= 0 and < 24, "is no hour");

        var names = Open("Progress", "e_profile");
        // Each list needs at least four entries, all different.
        foreach (var part in new[] { "names1", "names2", "names3", "icons" }) Require(names, names[part] is JArray { Count: > 3 } all && all.Distinct().Count() == all.Count, $"{part}: too few, or one of them twice");
        AssertNoMistakes();
    }

    /// <summary>Players can tap letters anywhere on a board, so a board only has to contain the letters of a word, not side by side.</summary>
    [Fact]
    public void Each_word_of_the_spellbook_is_on_one_page_and_can_be_spelled_once_the_player_has_the_page()
    {
        // The boards pile up from chapter to chapter, while pages and words remember what was
        // seen, to find repetitions.
        var (boards, pages, words) = (new List<string>(), new HashSet<string>(), new HashSet<string>());
        // The order matters: a word may use the boards of its own chapter and of earlier ones, but
        // not of later ones.
        foreach (var chapter in Content.Ids("Events").Select(static id => Content.Entity("Events", id)["components"]!["event"]!).OrderBy(static chapter => Number(chapter["sortIndex"])))
        {
            boards.AddRange(chapter["levels"]!.Select(static level => BoardOf((string)level["eTID"]!)));
            // Pages can grant further pages, so the search starts with those of the chapter and
            // follows the grants until the queue is empty.
            var open = new Queue<string>(Pages(chapter["startGrants"]));
            while (open.TryDequeue(out var id))
            {
                // A page that was seen before is skipped. This also ends the search if pages grant
                // each other in a circle.
                if (!pages.Add(id)) continue;
                var page = Open("Spellbook", id);
                Require(page["words"], page["words"]!.Count() is > 0 and <= 14, "the two leaves have room for fourteen");
                foreach (var word in page["words"]!)
                {
                    Require(word, words.Add((string)word!), $"{word} stands on another page, too");
                    // One board has to hold all letters of the word, as often as the word needs
                    // them: "apple" needs two P. Letters of the word are made upper case first, to
                    // match those on the boards.
                    Require(word, boards.Exists(board => ((string)word!).GroupBy(char.ToUpperInvariant).All(letter => board.Count(letter.Key.Equals) >= letter.Count())), $"{word} is on no board that is open by then");
                }
                foreach (var next in Pages(page["rewards"])) open.Enqueue(next);
            }
        }
        foreach (var id in Content.Ids("Spellbook"))
        {
            record = id;
            // Whatever the search above never reached can't be obtained by a player. There is no
            // field to point to, so the message names just the record.
            Require(null, pages.Contains(id), "no chapter or page grants this page");
        }
        AssertNoMistakes();
    }

    /// <summary>
    /// No grants at all give an empty sequence, and grants of other types are left out.
    /// </summary>
    static IEnumerable<string> Pages(JToken? grants) => from grant in grants ?? new JArray() where (string?)grant["type"] == "Page" select (string)grant["data"]!;

    /// <summary>The letters that are in view when a level begins.</summary>
    static string BoardOf(string level) => string.Concat(Content.Entity("Levels", level)["components"]!["level"]!["gridLayout"]!.Take(8).SelectMany(static row => row).Select(static cell => (string)cell!));

    // ---- Collecting mistakes ----

    /// <summary>Checks an object that holds amounts by item id.</summary>
    /// <param name="opens">Whether the game opens chests among the items at once. Chests that stay in the inventory are never opened.</param>
    void RequireAmounts(JToken? amounts, bool opens = true)
    {
        Require(amounts, amounts is JObject { Count: > 0 }, "gives nothing");
        // Anything but an object was reported above and has no entries to check.
        foreach (var entry in (amounts as JObject)?.Properties() ?? [])
        {
            Require(entry, items.ContainsKey(entry.Name), "is no item");
            Require(entry, (int)entry.Value > 0, "has to be above 0");
            Require(entry, opens || !IsChest(entry.Name), "nobody opens this chest");
        }
    }

    /// <summary>
    /// A failed rule does not stop the test, so the code after a call still has to cope with the
    /// missing or wrong value.
    /// </summary>
    void Require(JToken? where, bool holds, string what)
    {
        if (!holds) mistakes.Add($"{record}: {where?.Path}: {what}");
    }

    /// <summary>
    /// Each test has to end with this call, since without it the collected mistakes would go
    /// unnoticed.
    /// </summary>
    void AssertNoMistakes() => Assert.True(mistakes.Count == 0, string.Join('\n', mistakes));

    /// <summary>
    /// A missing number becomes 0, so a rule such as "above 0" also finds fields that were left
    /// out.
    /// </summary>
    static int Number(JToken? token) => (int?)token ?? 0;

    static ItemCategory Category(JObject item) => Enum.Parse<ItemCategory>((string?)item["itemCategory"] ?? "None");

    /// <summary>
    /// An id that is missing or unknown is no chest. Rules that need an existing item have to check
    /// that separately.
    /// </summary>
    static bool IsChest(string? id) => items.GetValueOrDefault(id ?? "") is { } item && (string?)item["modelClass"] == "Model.ChestItem";

    static bool IsCurrency(JToken? id) => items.GetValueOrDefault((string?)id ?? "") is { } item && (string?)item["modelClass"] == "Model.CurrencyItem";
}
