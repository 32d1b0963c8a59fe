using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>Says something that the player can do nothing about. It stays until the game takes it away.</summary>
public class AlertController : Popup
{
    [Cloned] internal Text? HeaderLabel, BodyLabel;

    protected override bool OnInit() => true;

    protected override void OnBeforeOpen() => Render();

    /// <summary>Texts that whoever opened it has not given stay those of the template.</summary>
    public void Render()
    {
        if (HeaderLabel is not null && _uiElementParams?.HeaderText is { } header) HeaderLabel.Content = header;
        if (BodyLabel is not null && _uiElementParams?.BodyText is { } body) BodyLabel.Content = body;
    }
}
