/*
 * Divides the width of its object into equal slots, and scales, positions and colours one button
 * per call. The count must be the same for all buttons of a row, or their slots would not line up.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play;

/// <summary>Sets the positions and colours of the power-ups' buttons below the board. More than three buttons are smaller.</summary>
public sealed class PowerupRow : Component
{
    const float WidestPitch = 190, Gap = 20, ButtonWidth = 152;

    static readonly Sprite[] faces =
    [
        Art.Round(Theme.Violet, Theme.VioletLow),
        Art.Round(Theme.Lagoon, Theme.LagoonLow),
        Art.Round(Color.Hex("#f08a7a"), Color.Hex("#b04456")),
        Art.Round(Theme.GoldTop, Color.Hex("#e08a2c")),
        Art.Round(Color.Hex("#f08a5a"), Color.Hex("#a9402f")),
    ];

    public void Place(PowerupActionButtonController button, int index, int count)
    {
        var pitch = Math.Min(WidestPitch, Transform.Size.X / Math.Max(1, count));
        // The gap shrinks along with the pitch. In a width of 600, four buttons have a pitch of
        // 150 and a gap of about 15.8, so their scale is about .88.
        var size = Math.Min(1, (pitch - Gap * pitch / WidestPitch) / ButtonWidth);
        button.Transform.LocalScale = new(size, size, 1);
        button.Transform.AnchoredPosition = new((index + .5f) * pitch - Transform.Size.X / 2, 0);
        // The faces repeat from the sixth button on.
        button.Face = faces[index % faces.Length];
    }
}
