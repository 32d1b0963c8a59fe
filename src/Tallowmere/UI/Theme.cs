using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI;

/// <summary>The colours, fonts, sizes and durations that all screens of the game share.</summary>
public static class Theme
{
    // ---- Night: violet dusk, ink and glass ----
    public static readonly Color Ink = Color.Hex("#150c28");
    public static readonly Color Night = Color.Hex("#241537");
    public static readonly Color Shadow = Color.Hex("#0a0414");
    public static readonly Color GlassTop = Color.Hex("#4a2d6b");
    public static readonly Color GlassLow = Color.Hex("#2c1a47");
    public static readonly Color Well = Color.Hex("#160c28");

    // ---- Light: candles, gold and parchment ----
    public static readonly Color Candle = Color.Hex("#ffae3b");
    public static readonly Color Gold = Color.Hex("#ffc857");
    public static readonly Color GoldTop = Color.Hex("#ffe08a");
    public static readonly Color GoldLow = Color.Hex("#f39a2e");
    public static readonly Color GoldEdge = Color.Hex("#a9560f");
    public static readonly Color Rim = Color.Hex("#e7b765");
    public static readonly Color Parchment = Color.Hex("#fff7e2");
    public static readonly Color ParchmentLow = Color.Hex("#efd9aa");
    public static readonly Color ParchmentEdge = Color.Hex("#a97c4a");

    // ---- Accents ----
    public static readonly Color Sage = Color.Hex("#5fb98c");
    public static readonly Color SageLow = Color.Hex("#2f8163");
    public static readonly Color Lagoon = Color.Hex("#4fb6a8");
    public static readonly Color LagoonLow = Color.Hex("#1f6f6c");
    public static readonly Color Violet = Color.Hex("#8f6ad6");
    public static readonly Color VioletLow = Color.Hex("#4b2f8f");
    public static readonly Color EmberTop = Color.Hex("#f49a78");
    public static readonly Color Ember = Color.Hex("#e2694a");
    public static readonly Color EmberDeep = Color.Hex("#b93f2b");
    public static readonly Color EmberLow = Color.Hex("#9c3426");
    public static readonly Color Dim = Color.Hex("#6c5a80");
    public static readonly Color DimLow = Color.Hex("#3d3052");

    // ---- Text ----
    public static readonly Color InkBrown = Color.Hex("#3b2314");
    public static readonly Color LitBrown = Color.Hex("#5a2508");
    public static readonly Color FaintBrown = Color.Hex("#8d6a43");
    public static readonly Color Cream = Color.Hex("#fff0cf");
    public static readonly Color FaintCream = Color.Hex("#c9b6d6");

    /// <summary>The colour of error messages.</summary>
    public static readonly Color Trouble = Color.Hex("#b03a2a");

    /// <summary>The font of titles, words and letters; null when it is missing from the content.</summary>
    public static Font? Serif => Content.Font("Fonts/Fraunces");

    /// <summary>The font of all other texts; null when it is missing from the content.</summary>
    public static Font? Sans => Content.Font("Fonts/Nunito");

    // ---- Type sizes ----
    public const float Title = 84, Heading = 60, Body = 42, Label = 36, Small = 28;

    // ---- Radii ----
    public const float TileRadius = 26, CardRadius = 34, PanelRadius = 48, ButtonRadius = 50, FieldRadius = 30;

    // ---- Durations in seconds ----
    public const float Quick = .12f, Usual = .25f, Slow = .5f;
}
