using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>A message without buttons, for problems that the player cannot solve. It stays open until the game closes it.</summary>
public class AlertController : Popup
{
    [Cloned] internal Text? HeaderLabel, BodyLabel;

    protected override bool OnInit() => true;

    protected override void OnBeforeOpen() => Render();

    /// <summary>Shows the texts with which the popup was opened. Missing ones keep the template's text.</summary>
    public void Render()
    {
        if (HeaderLabel is not null && _uiElementParams?.HeaderText is { } header) HeaderLabel.Content = header;
        if (BodyLabel is not null && _uiElementParams?.BodyText is { } body) BodyLabel.Content = body;
    }
}
