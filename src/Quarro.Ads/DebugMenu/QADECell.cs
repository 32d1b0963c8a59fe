using Vessel;
using Vessel.Drawing;

namespace Quarro.Ads.Engine.DebugMenu;

public delegate void QADECellDelegate(QADECell cell);

/// <summary>A row of a list that can be chosen.</summary>
public sealed class QADECell : Component
{
    /// <summary>Where the first row of a list begins.</summary>
    internal const float Top = -4;

    const float Gap = 4;

    public event QADECellDelegate? OnCellSelected;

    /// <summary>What it stands for.</summary>
    public string id = "";

    public Text primaryLabel = null!;
    public Picture? embellishmentImage;

    public void OnCellSelectionButtonPushed() => OnCellSelected?.Invoke(this);

    /// <summary>Puts a row below those that a list has already.</summary>
    /// <param name="template">An object with a cell.</param>
    /// <param name="list">What the rows hang on.</param>
    /// <param name="y">Where the next row begins; it moves on.</param>
    /// <param name="id">What the row stands for.</param>
    /// <param name="text">What it says.</param>
    /// <param name="selected">Who is told when it is chosen.</param>
    internal static QADECell Add(SceneObject template, Transform list, ref float y, string id, string text, QADECellDelegate selected)
    {
        var row = template.Clone(list.Object);
        var place = row.Transform;
        (place.LocalScale, place.OffsetMin, place.OffsetMax) = (new(1), new(0, -69.9f), new(-8, -5.9f));
        place.AnchoredPosition = new(0, y);
        y -= place.Size.Y + Gap;
        var cell = row.Get<QADECell>()!;
        (cell.id, cell.primaryLabel.Content) = (id, text);
        cell.OnCellSelected += selected;
        row.SetActive(true);
        return cell;
    }
}
