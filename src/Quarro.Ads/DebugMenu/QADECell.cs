using Vessel;
using Vessel.Drawing;

namespace Quarro.Ads.Engine.DebugMenu;

public delegate void QADECellDelegate(QADECell cell);

/// <summary>A row in a list, which the user can select.</summary>
public sealed class QADECell : Component
{
    /// <summary>The vertical position of the first row in a list.</summary>
    internal const float Top = -4;

    const float Gap = 4;

    public event QADECellDelegate? OnCellSelected;

    /// <summary>The menu entry that the row represents, for example the name of a slot.</summary>
    public string id = "";

    public Text primaryLabel = null!;
    public Picture? embellishmentImage;

    public void OnCellSelectionButtonPushed() => OnCellSelected?.Invoke(this);

    /// <summary>Adds a row below the others in a list.</summary>
    /// <param name="template">The object to clone, with a <see cref="QADECell"/>.</param>
    /// <param name="list">The parent of the rows.</param>
    /// <param name="y">The vertical position of the row. It is changed to that of the next one.</param>
    /// <param name="id">The value of <see cref="id"/>.</param>
    /// <param name="text">The label of the row.</param>
    /// <param name="selected">Called when the user selects the row.</param>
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
