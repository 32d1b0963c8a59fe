using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>A message with one button.</summary>
public class SimpleMessageModalController : Popup
{
    [Cloned] internal Text _title = null!, _mainText = null!;
    [Cloned] internal MultiTextController _btnText = null!;
    [Cloned] internal SceneObject bottomPane = null!;
    Action? onPress;

    protected override bool OnInit() => true;

    /// <summary>Opens the popup with these texts, which are not localised. The callback is called once.</summary>
    public void Open(string title, string mainText, UIStack stack, string buttonText, Action? onPress)
    {
        (_title.Content, _mainText.Content, _btnText.Text, this.onPress) = (title, mainText, buttonText, onPress);
        Open(null, stack: stack);
    }

    public void OnBtn()
    {
        var press = onPress;
        onPress = null;
        press?.Invoke();
        Close();
    }

    public void disableBottom() => bottomPane.SetActive(false);
}
