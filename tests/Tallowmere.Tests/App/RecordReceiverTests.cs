/*
 * Checks three small classes apart from the rest of the game: a reminder that reads its time from
 * text, a background that is changed by JSON, and an introduction that opens a level when clicked.
 * The first two get by with plain objects. The last needs a template, the UI layers and an
 * initialized UI manager before the introduction can be opened.
 */
using Tallowmere.App.Notifications;
using Tallowmere.App.Tutorial;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.App;

/// <summary>Tests small classes that take their settings from records.</summary>
public class RecordReceiverTests : GameTest
{
    [Fact]
    public void The_time_of_a_reminder_is_read_from_its_text()
    {
        var reminder = new KairoNotification { Title = "Soot", Text = "misses you", UniqueCategory = "cat" };
        Assert.Equal(DateTime.MinValue, reminder.DateTimeVal);
        reminder.DateTime = "2027-10-31 18:30";
        Assert.Equal(new(2027, 10, 31, 18, 30, 0), reminder.DateTimeVal);
        reminder.DateTime = "tonight";
        // A time that cannot be read gives the same value as a missing one and does not throw.
        Assert.Equal(DateTime.MinValue, reminder.DateTimeVal);
        Assert.Equal("tonight:cat:Soot:misses you", reminder.ToString());

        var same = new KairoNotification { Title = "Soot", Text = "misses you", DateTime = "tonight" };
        // The second reminder has no category and is still equal, so the category does not count
        // for equality.
        Assert.Equal(reminder, same);
        Assert.Equal(reminder.GetHashCode(), same.GetHashCode());
        same.DateTime = null;
        // Equality goes by the text of the time: "tonight" and null both read as
        // DateTime.MinValue, yet the reminders differ.
        Assert.NotEqual(reminder, same);
    }

    [Fact]
    public void A_background_keeps_its_picture_if_the_new_one_does_not_exist()
    {
        var background = Scene.Create("Background");
        var picture = background.Add<Picture>();
        var controller = background.Add<BackgroundController>();
        controller.ModifyFromJSON("""{"image": "Icons/star", "priority": 3}""");
        Assert.Equal((Vessel.Content.Sprite("Icons/star"), 3), (picture.Sprite, controller.priority));
        // Only the image is given here. As it does not exist, the sprite set before must stay
        // instead of being cleared.
        controller.ModifyFromJSON("""{"image": "Icons/nowhere"}""");
        Assert.Same(Vessel.Content.Sprite("Icons/star"), picture.Sprite);
    }

    /// <summary>
    /// Makes the header from the parameters visible to the test, as the field it comes from is not
    /// public.
    /// </summary>
    sealed class LevelDialog : Dialog
    {
        protected override bool OnInit() => true;
        public string? Header => _uiElementParams?.HeaderText;
    }

    [Fact]
    public void Clicking_the_introduction_opens_its_level()
    {
        Templates.AddFrom(typeof(UIManager).Assembly);
        // The introduction knows its level only by this prefab name, so the template has to be
        // registered before the click.
        Templates.Add("Prefabs/TestLevel", static () =>
        {
            var screen = new SceneObject("Level");
            screen.Add<CanvasGroup>();
            screen.Add<LevelDialog>();
            return screen;
        });
        App.UIManager = App.RegisterManager(UILayers.Make());
        Scene.Add(App.UIManager.Object);
        App.UIManager.Initialize(App);
        var introduction = new SceneObject("Introduction", App.UIManager.ScreenViewport!.Object).Add<FTUEController>();
        introduction.Object.Add<CanvasGroup>();
        var isLevelOpen = false;
        // The callback notes whether the level is already open at the moment it is called, which
        // could not be told afterwards.
        introduction.Init(new() { levelPrefab = "Prefabs/TestLevel" }, "seen", () => isLevelOpen = Scene.Find<LevelDialog>() is { IsOpen: true }, new() { HeaderText = "Hello" });
        introduction.Init(App);
        introduction.Open(null);

        introduction.OnClick();
        // One click has to raise the counter "seen" once, open the level before the callback runs
        // and hand the header on to it.
        Assert.Equal((1, true, "Hello"), (Player.Counters["seen"], isLevelOpen, Scene.Find<LevelDialog>()!.Header));
    }
}
