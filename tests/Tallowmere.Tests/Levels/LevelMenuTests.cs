/*
 * Plays the map of a chapter in the running game, frame by frame. A test prepares a chapter with
 * Chapter and Win and then calls Open, which closes the map at once, starts the chapter again and
 * by default runs enough frames for its sequences to finish. Progress lives in the counters of the
 * game state, so what a reopened map shows follows from the counters set before. The constructor
 * records sequence events in a shared list; TakeEvents empties it, so that the next check sees
 * just what happened since.
 */
using System.Numerics;
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Levels.Chapters;
using Tallowmere.Levels.Map;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Popups;
using Vessel;
using Vessel.Drawing;
using static Tallowmere.Tests.TestChapter;

namespace Tallowmere.Tests.Levels;

/// <summary>Tests the map of a chapter in the whole game, without services.</summary>
public sealed class LevelMenuTests : ReadyGameTest
{
    readonly List<(SystemEventType, string?)> events = [];

    public LevelMenuTests()
    {
        // Covers the enum values between these two names, so the result depends on their order.
        // The handler reads e.EventType because the handlers share one loop variable, which has
        // moved past the end by the time events arrive. The cast requires the data to be a string
        // or null.
        for (var what = SystemEventType.OnEventStartSequenceInitiated; what <= SystemEventType.OnNodemapSequenceInitiated; what++)
            App.SystemEventManager.Subscribe(what, e => events.Add((e.EventType, (string?)e.Data)));
    }

    LevelMenuController Menu => UI.LevelMenuController!;

    NodeMapGenerator Map => Menu.Object.GetBelow<NodeMapGenerator>()!;

    [Fact]
    public void When_loaded_players_get_unlocks_that_were_added_later_to_new_players_and_to_levels_they_have_won()
    {
        const string shop = "system.e_hud_shop_hud_element_unlocked", settings = "system.e_hud_settings_hud_element_unlocked", coins = "player.inventory.e_item_coin";
        var counters = GameState.GetGameState();
        counters.setCounter(settings, 0);
        counters.setCounter(coins, 0);
        App.RaisePlayerLoaded();
        // Loading restores the unlock of the settings at once, but not the coins. The shop stays
        // at 0 until the star counter of level 103 shows a win.
        Assert.Equal((0, 1, 0), (counters.getCounter(shop), counters.getCounter(settings), counters.getCounter(coins)));
        counters.setCounter("system.stars_e_level_103", 2);
        App.RaisePlayerLoaded();
        Assert.Equal(1, counters.getCounter(shop));
    }

    [Fact]
    public void When_loaded_players_get_unlocks_but_no_items_that_were_added_later_to_the_start_of_a_chapter()
    {
        const string book = "system.e_hud_spellbook_lite_hud_element_unlocked";
        var (counters, chapter) = (GameState.GetGameState(), Chapter(2));
        GameEventManager.AddEvent("chapter", chapter);
        chapter.startGrants = [new() { Type = GrantType.CounterSet, Data = book, Amount = 1 }, new() { Type = GrantType.Item, Data = "e_item_coin", Amount = 5 }];
        // The player may already hold coins, so the later check compares with this amount instead
        // of 0.
        var coins = counters.getCounter("player.inventory.e_item_coin");
        App.RaisePlayerLoaded();
        Assert.Equal(0, counters.getCounter(book));
        // Until this mark is set, the start grants are still to be paid as a whole and loading
        // adds nothing. Afterwards loading adds the counter but not the 5 coins, which a player
        // would otherwise gain again.
        chapter.SetStartGrantsExecuted(true);
        App.RaisePlayerLoaded();
        Assert.Equal((1, coins), (counters.getCounter(book), counters.getCounter("player.inventory.e_item_coin")));
    }

    // ---- Events and celebrations ----

    [Fact]
    public void Start_progress_and_end_of_a_chapter_raise_their_events_and_input_is_blocked_during_the_start()
    {
        var chapter = Chapter(2);
        Open(chapter, frames: 2);
        Assert.True(UI.InputBlocked);
        Frames(300);
        Assert.Equal([(SystemEventType.OnEventStartSequenceInitiated, "chapter"), (SystemEventType.OnEventStartSequenceCompleted, "chapter")], TakeEvents());
        Assert.False(UI.InputBlocked);
        Open(chapter);
        Assert.Empty(TakeEvents());

        Win(chapter, 1);
        Open(chapter);
        Assert.Equal([(SystemEventType.OnNodemapSequenceInitiated, "L1"), (SystemEventType.OnNodemapSequenceComplete, "L1")], TakeEvents());
        // Without a new win the map still begins a sequence for the last level won, but doesn't
        // report its completion again.
        Open(chapter);
        Assert.Equal([(SystemEventType.OnNodemapSequenceInitiated, "L1")], TakeEvents());

        Win(chapter, 2);
        Open(chapter);
        // The sequences of the last level and of the chapter's end overlap: both begin before
        // either is complete.
        Assert.Equal(
        [
            (SystemEventType.OnNodemapSequenceInitiated, "L2"), (SystemEventType.OnEventEndSequenceInitiated, "chapter"),
            (SystemEventType.OnNodemapSequenceComplete, "L2"), (SystemEventType.OnEventEndSequenceCompleted, "chapter"),
        ], TakeEvents());
    }

    [Fact]
    public void After_a_first_win_the_next_level_opens_in_two_seconds_then_unlock_popups_come_one_by_one_then_stories()
    {
        var chapter = Chapter(5);
        Open(chapter);
        TakeEvents();
        Win(chapter, 2);
        foreach (var item in new[] { "bomb", "hint" }) App.SystemEventManager.RaiseEvent(SystemEventType.OnCounterSet, new CounterChangedEvent(new(["system", $"unlock_e_item_{item}"]), 0, 1));
        Open(chapter, frames: 1);
        UI.RunActionQueue();   // as the button does that returns to the map
        var (won, next) = (Map.FindNode(2)!.Button!, Map.FindNode(3)!.Button!);
        // The map opens in the state before the win: the next level is locked and no star of the
        // won level is filled, so that the change can be seen.
        Assert.Equal(("Locked", 0, 1), (next._switch!.State, won.stars.Count(star => star.Get<Picture>()!.Sprite == won.filledStar), UI.OpenAutoPops));

        var seconds = 0f;
        for (; !UI.PopupsOpen; seconds += 1 / 60f) Frames(1);
        Assert.InRange(seconds, 1.9f, 2.1f);
        Assert.Equal(("Active", true, false), (next._switch.State, next.Glow!.IsActive, won.Glow!.IsActive));
        Assert.Equal(2, won.stars.Count(star => star.Get<Picture>()!.Sprite == won.filledStar));

        // Single fails if both popups are open at once. The event list isn't emptied between the
        // rounds, so the check also shows that the sequence isn't complete while a popup is still
        // to come.
        for (var i = 0; i < 2; i++)
        {
            Frames(60);
            Assert.Equal([(SystemEventType.OnNodemapSequenceInitiated, "L2")], events);
            UI.ModalViewport!.Object.GetAllBelow<UnlockItemController>().Single().Close();
        }
        Frames(200);
        Assert.Contains((SystemEventType.OnNodemapSequenceComplete, "L2"), events);
    }

    [Theory]
    [InlineData(2, "every star is yours")]
    [InlineData(3, "2 stars are still waiting for you. Look in “The Old Mill”")]
    public void After_the_last_chapter_a_popup_says_once_how_many_stars_are_missing(int starsInLevel, string expected)
    {
        GameEventManager.Clear();
        var chapter = Chapter(2);
        GameEventManager.AddEvent("chapter", chapter);
        GameEventManager.AddEvent("other", new() { eTID = "other", eventName = "Elsewhere" });
        chapter.eventName = "The Old Mill";
        // A win gives 2 stars, so the two levels bring 4. With 2 stars to earn in each, none is
        // missing; with 3, it is 2 × 3 - 4 = 2.
        foreach (var id in chapter.levelList!) Levelset.GetLevelByName(id)!.Stars = [.. Enumerable.Range(1, starsInLevel).Select(static points => new Level.StarThreshold { Counter = "level.levelScore", Threshold = points })];
        Win(chapter, 2);
        Open(chapter);
        Assert.False(UI.PopupsOpen);

        // So far the other chapter was open, so no popup came. Now it is completed, and taking
        // back the mark of this chapter lets its ending run again.
        GameState.GetGameState().setCounter("system.other_completed_event", 1);
        GameState.GetGameState().setCounter("system.chapter_completed_event", 0);
        Open(chapter);
        Assert.Contains(expected, Scene.Find<SimpleMessageModalController>()!._mainText.Content);
        Scene.Find<SimpleMessageModalController>()!.OnBtn();
        Frames(60);
        Open(chapter);
        Assert.False(UI.PopupsOpen);
    }

    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, false)]   // the game was restarted after the victory, so the counter already includes the coins
    public void The_coins_for_a_chapter_fly_to_their_counter_before_the_book_opens_at_the_next_chapter(bool isHeld, bool isImpatient)
    {
        var (counters, chapter) = (GameState.GetGameState(), GameEventManager.GetEventByETID("e_event_tallowmere")!);
        foreach (var id in chapter.levelList!) counters.setCounter($"system.stars_{id}", 2);
        counters.setCounter(chapter.GetEventLevelCounter(), chapter.levelList.Count);
        counters.setCounter("system.e_hud_chapter_select_hud_element_unlocked", 1);
        App.ScriptableActionManager.DebugSetAllScriptableActions(true);
        chapter.TryExecuteEndGrants();
        // While the prize is held, its coins are still to fly to the counter. After the release
        // nothing is left to fly.
        if (!isHeld) App.Celebrations.ReleasePrize();
        Open(chapter, frames: 90);
        Assert.Equal(isHeld ? 200 : 0, Flying);

        // Starts at 90 because Open has already run that many frames.
        var frames = 90;
        for (; !UI.EventCoordinationController!.IsOpen; frames++)
        {
            if (isImpatient && frames % 10 == 0) Click(new(540, 960));
            Frames(1);
            Assert.InRange(Flying, 0, isHeld ? 200 : 0);
        }
        Assert.Equal(0, Flying);
        // Tapping shortens the wait: the book opens by frame 180 instead of between 215 and 260.
        // The case without flying coins keeps to the longer range.
        Assert.InRange(frames, isImpatient ? 90 : 215, isImpatient ? 180 : 260);
        Frames(180);
        Assert.Equal("The Wet Feet", UI.EventCoordinationController.Content.GetAllBelow<EventPageController>().Single(static page => page.Object.IsActive).EventTitle.Content);
    }

    int Flying => App.CollectibleManager.GetAmount("e_item_coin");

    // ---- Buttons ----

    [Fact]
    public void A_level_with_missing_content_shows_a_popup_and_the_map_stays_open()
    {
        Open(Chapter(3));
        Map.FindNode(1)!.Button!.TryStartLevel();
        Frames(60);
        Assert.Equal((true, true, null), (Menu.IsOpen, UI.PopupsOpen, Scene.FindByTag("GameScreen")));
    }

    [Fact]
    public void A_double_click_opens_the_popup_of_a_level_once_and_presses_no_button_on_it()
    {
        var chapter = Chapter(12);
        Win(chapter, 2);
        Open(chapter);
        Map.ScrollRect!.Position = .175f;   // now the level lies where the button of its popup will be
        Frames(2);
        // Taken before the first tap, so that both taps hit the same point even when a popup
        // covers it by then.
        var place = Map.FindNode(3)!.Button!.Object.PlaceOnScreen();
        for (var i = 0; i < 2; i++) Click(place);
        Frames(60);
        Assert.Single(UI.ModalViewport!.Object.GetAllBelow<LevelInfoController>());
    }

    void Click(Vector2 at) => Scene.Input.Tap(at, () => Frames(1));

    [Fact]
    public void While_the_map_closes_for_a_level_no_other_level_opens()
    {
        // A level of this chapter can really start, while one from Chapter(3) ends in the popup
        // about missing content.
        Open(GameEventManager.GetEventByETID("e_event_tallowmere")!);
        Map.FindNode(1)!.Button!.TryStartLevel();
        Frames(5);
        Assert.True(Menu.IsOpen);   // the map is still fading out
        Map.FindNode(1)!.Button!.OnClick();
        Assert.False(UI.PopupsOpen);
    }

    [Fact]
    public void A_purchased_level_is_open_although_it_has_a_price()
    {
        var chapter = Chapter(2);
        var level = Levelset.GetLevelByName("L1")!;
        level.Requirements = new() { Cost = [new() { CheckAmount = 1 }] };
        Open(chapter);
        var button = Map.FindNode(1)!.Button!;
        Assert.Equal("RequirementLocked", button._switch!.State);
        level.SetLevelPurchased(true);
        Frames(2);   // the button receives the event of the changed counter
        Assert.Equal("Active", button._switch.State);
    }

    /// <summary>
    /// The key acts on what is on top: it closes an open popup, then leaves the map for the
    /// chapters, and there it asks whether to quit. Without the counter for chapter selection the
    /// map has nothing to return to and asks at once.
    /// </summary>
    [Fact]
    public void The_back_key_returns_to_the_chapters_or_asks_whether_to_quit_if_there_is_no_screen_to_return_to()
    {
        Open(Chapter(3));
        AssertAsks();

        GameState.GetGameState().setCounter("system.e_hud_chapter_select_hud_element_unlocked", 1);
        UI.ShowMessagePopup("title", "text", "OK");
        Menu.Refresh();   // as after a level, while a popup is open
        Frames(2);
        Press();
        Frames(60);
        Assert.Equal((false, true), (UI.PopupsOpen, Menu.IsOpen));
        Press();
        Frames(90);
        Assert.Equal((true, false), (UI.EventCoordinationController!.IsOpen, Menu.IsOpen));
        AssertAsks();

        // The first press opens the question and the second closes it without ending the game.
        void AssertAsks()
        {
            Press();
            Assert.NotNull(Scene.Find<ConfirmationModalController>());
            Press();
            Frames(60);
            Assert.Equal((false, false), (UI.PopupsOpen, Scene.IsOver));
        }

        void Press()
        {
            PressEscape();
            Frames(2);
        }
    }

    // ---- Scrolling ----

    [Fact]
    public void Only_visible_rows_have_tiles_and_scrolling_reuses_them()
    {
        var chapter = Chapter(80);
        Open(chapter);
        var view = Map.ScrollRect!;
        // One trip through the map and back creates the tiles that are needed. After that their
        // number has to stay the same, or scrolling would create new ones.
        Scroll(0, 1);
        Scroll(1, 0);
        var warm = Tiles();
        Assert.Equal((0, 19), Map.ShownRows);
        Scroll(0, 1);
        Scroll(1, 0);
        Assert.Equal(warm, Tiles());

        view.Position = 1;   // to the end at once, and back
        Frames(2);
        Assert.Equal(Map.sizeY - 1, Map.ShownRows.Upper);
        view.Position = 0;
        Frames(2);
        Assert.Equal(warm, Tiles());
        AssertRowsAreShown();

        Scene.ScreenSize = new(1080, 4000);
        Frames(2);
        AssertRowsAreShown();
        Assert.InRange(Map.ShownRows.Upper, 36, 40);

        void Scroll(float from, float to)
        {
            for (var i = 0; i <= 300; i++)
            {
                view.Position = float.Lerp(from, to, i / 300f);
                Frames(1);
            }
        }

        int Tiles() => Map.Object.GetAllBelow<NodeMapBaseNodeController>().Count;
    }

    [Fact]
    public void Only_visible_levels_are_registered_for_tutorials()
    {
        Open(Chapter(40));
        var elements = App.FocusElementManager;
        // Kept before scrolling, because the node loses its button when its row leaves the view.
        var first = Map.FindNode(1)!.Button!._focusElement!;
        Assert.True(elements.GetIsRegistered("level_node_L1", first));
        Map.ScrollRect!.Position = 1;
        Frames(2);
        Assert.Null(Map.FindNode(1)!.Button);
        Assert.False(elements.GetIsRegistered("level_node_L1", first));
        var last = Map.FindNode(40)!.Button!._focusElement!;
        Assert.True(elements.GetIsRegistered("level_node_L40", last));
    }

    [Fact]
    public void A_map_at_rest_allocates_nothing()
    {
        Open(Chapter(12));
        // Lets the opening sequence and its animations end first, since they may allocate.
        Frames(600);
        Assert.Equal(0, Garbage.Of(() => Frames(60)));
    }

    /// <summary>
    /// Checks both directions: a cell in a shown row has a tile and one outside has none. Both
    /// limits belong to the shown rows.
    /// </summary>
    void AssertRowsAreShown() => Assert.All(Map.Grid!.Cast<NodeMapGenerator.NodeData>(),
        cell => Assert.Equal(cell.Y >= Map.ShownRows.Lower && cell.Y <= Map.ShownRows.Upper, cell.Tile is not null));

    // ---- Helpers ----

    void Open(GameEvent chapter, int frames = 300)
    {
        Menu.CloseImmediate();
        App.StartGame(chapter, null);
        Frames(frames);
    }

    List<(SystemEventType, string?)> TakeEvents()
    {
        // Copies the entries first, because clearing would empty the returned list too.
        List<(SystemEventType, string?)> all = [.. events];
        events.Clear();
        return all;
    }
}
