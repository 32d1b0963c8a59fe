/*
 * Lays out a group's shown children one after another, along Y if `vertical` is set and along X
 * otherwise. The inherited `Fit` takes the group's size from `PreferredSize`; `Arrange` then
 * divides the room that the rectangle really has. Both work in along/across terms, which `Along`,
 * `Across` and `Make` convert from and to X and Y.
 */
using System.Numerics;

namespace Vessel.UI;

/// <summary>Places children in a row or in a column.</summary>
public abstract class LineLayout(bool vertical) : LayoutGroup
{
    /// <summary>Whether children are as wide as the column, or as high as the row.</summary>
    public bool FillsAcross;

    public override Vector2 PreferredSize
    {
        get
        {
            float along = 0, across = 0;
            var children = Shown;
            foreach (var child in children)
            {
                var size = SizeOf(child);
                along += Along(size);
                across = Math.Max(across, Across(size));
            }
            // Without the `Max`, an empty line would subtract one spacing.
            along += Along(Spacing) * Math.Max(0, children.Count - 1);
            return Make(along, across) + Padding.Total;
        }
    }

    internal override void Arrange()
    {
        // `Shown` refills a single list per group, so reading it again inside the loops below
        // would break their enumeration.
        var children = Shown;
        if (children.Count == 0) return;
        var box = Transform.Rect;
        var inner = box.Size - Padding.Total;
        var corner = box.Min + new Vector2(Padding.Left, Padding.Bottom);

        float used = Along(Spacing) * (children.Count - 1), stretch = 0;
        foreach (var child in children) { used += Along(SizeOf(child)); stretch += StretchOf(child); }
        var left = Along(inner) - used;
        // Stretching children use up the spare room, so they start at 0. Otherwise alignment
        // shifts the whole line; if it overflows by 40, centering starts it at -20.
        var at = stretch > 0 && left > 0 ? 0 : left * (vertical ? 1 - Alignment.Y : Alignment.X);
        foreach (var child in children)
        {
            var size = SizeOf(child);
            // With 60 left over, stretches of 1 and 2 add 20 and 40.
            var along = Along(size) + (stretch > 0 && left > 0 ? left * StretchOf(child) / stretch : 0);
            var across = FillsAcross ? Across(inner) : Across(size);
            var aside = (Across(inner) - across) * (vertical ? Alignment.X : Alignment.Y);
            // `at` runs down from the top, but `Place` wants the lower left corner: in a height of
            // 100, a first child 30 high gets Y 70.
            var place = vertical ? new Vector2(aside, inner.Y - at - along) : new(at, aside);
            Place(child, corner + place, Make(along, across));
            at += along + Along(Spacing);
        }
    }

    float Along(Vector2 v) => vertical ? v.Y : v.X;
    float Across(Vector2 v) => vertical ? v.X : v.Y;
    Vector2 Make(float along, float across) => vertical ? new(across, along) : new(along, across);
}

/// <summary>Places children side by side, from left to right.</summary>
public sealed class HorizontalLayout() : LineLayout(vertical: false);

/// <summary>Places children one below the other, from top to bottom.</summary>
public sealed class VerticalLayout() : LineLayout(vertical: true);
