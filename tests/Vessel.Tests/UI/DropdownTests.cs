/*
 * Operates a dropdown with simulated touches and checks its choice, label and recorded events.
 * Make builds a face with a hidden list and one row. The tests then tap at heights worked out from
 * the 50 unit rows, and let 20 frames pass after opening the list before they tap in it.
 */
using Vessel.Drawing;
using Vessel.UI;

namespace Vessel.Tests.UI;

public class DropdownTests : ControlTest
{
    /// <summary>Creates a dropdown whose list opens below it, with rows of 50 units and room for four.</summary>
    Dropdown Make(float y)
    {
        var face = Box(Sheet, 0, y, 300, 60);
        // The face is 60 units high, so with its pivot at the top the list begins at the lower
        // edge of the face, 30 units below its middle.
        var list = Box(face, 0, -30, 300, 200);
        list.Transform.Pivot = new(.5f, 1);
        var rows = Box(list, 0, 0, 300, 0, isVisible: false);
        (rows.Transform.AnchorMin, rows.Transform.AnchorMax, rows.Transform.Pivot) = (new(.5f, 1), new(.5f, 1), new(.5f, 1));
        rows.Add<VerticalLayout>().FitsHeight = true;
        var row = Box(rows, 0, 0, 300, 50);
        row.Add<Toggle>();
        Box(row, 0, 0, 0, 0, isVisible: false).Add<Text>();
        list.SetActive(false);
        return face.Add<Dropdown>(d =>
        {
            (d.List, d.Label) = (list, Box(face, 0, 0, 0, 0, isVisible: false).Add<Text>());
            d.Options.AddRange(["red", "green", "blue"]);
            d.Changed.Bind(Recorder, nameof(EventRecorder.Record));
        });
    }

    [Fact]
    public void A_press_opens_the_list_and_a_press_on_an_option_chooses_it()
    {
        var dropdown = Make(0);
        Frames(1);
        Assert.Equal("red", dropdown.Label!.Content);

        Tap(0, 0);
        Frames(20);
        Assert.True(dropdown.IsOpen);
        // 75 units below the top of the list is the middle of the second row, which has index 1.
        Tap(0, -30 - 75);
        Assert.Equal((false, 1, "green"), (dropdown.IsOpen, dropdown.Value, dropdown.Label.Content));

        Tap(0, 0);
        Frames(20);
        Tap(0, -30 - 175);   // below the list, which is only as high as its three options
        Assert.Equal((false, 1), (dropdown.IsOpen, dropdown.Value));
        Assert.Equal(["1"], Recorder.Events);
        Assert.Null(Scene.FindByName("Open list"));
    }

    [Fact]
    public void At_the_bottom_of_the_screen_the_list_opens_upwards()
    {
        var dropdown = Make(-920);
        Tap(0, -920);
        Frames(20);
        // Opened upwards, the list ends at the upper edge of the face. 25 units above that is the
        // middle of its lowest row, still the last option.
        Tap(0, -920 + 30 + 25);
        Assert.Equal("blue", dropdown.Chosen);
    }

    [Fact]
    public void SetQuietly_clears_the_choice_without_an_event()
    {
        var dropdown = Make(0);
        // "violet" is not an option, so IndexOf returns -1, the value for no choice.
        dropdown.SetQuietly(dropdown.Options.IndexOf("violet"));
        Assert.Equal((-1, "", ""), (dropdown.Value, dropdown.Chosen, dropdown.Label!.Content));
        Assert.Empty(Recorder.Events);

        dropdown.Open();
        dropdown.Object.SetActive(false);
        Assert.False(dropdown.IsOpen);
        Assert.Empty(Scene.Input.KeyTakers);
    }
}
