using System.Globalization;
using System.Numerics;
using System.Text;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Setters that ignore missing parts of a screen, and formatting of durations, months and colours.</summary>
public static class UIUtils
{
    static readonly StringBuilder formatBuilder = new();

    // ---- Parts that may be missing ----

    public static void SafeSetState(StateSwitch? stateSwitch, string state)
    {
        if (stateSwitch.Exists()) stateSwitch.State = state;
    }

    public static void SafeSetText(Text? label, string? text)
    {
        if (label.Exists()) label.Content = text ?? "";
    }

    /// <summary>Shows a text in several labels, or hides the labels if the text is empty or not to be visible.</summary>
    public static void SafeSetText(Text?[]? labels, string? text, bool visible = true)
    {
        var isShown = visible && !string.IsNullOrEmpty(text);
        foreach (var label in labels ?? [])
        {
            SafeSetActive(label, isShown);
            if (isShown) SafeSetText(label, text);
        }
    }

    public static void SafeSetActive(SceneObject? go, bool on)
    {
        if (go.Exists()) go.SetActive(on);
    }

    public static void SafeSetActive(SceneObject?[]? gos, bool on)
    {
        foreach (var go in gos ?? []) SafeSetActive(go, on);
    }

    public static void SafeSetActive(Component? mb, bool on) => SafeSetActive(mb.OrNull()?.Object, on);

    public static void SafeSetActive(Component?[]? mbs, bool on)
    {
        foreach (var mb in mbs ?? []) SafeSetActive(mb, on);
    }

    /// <summary>Enables or disables the component, not its object. Ignores null.</summary>
    public static void SafeSetEnabled(Component? go, bool on)
    {
        if (go.Exists()) go.Enabled = on;
    }

    /// <inheritdoc cref="SafeSetEnabled(Component?, bool)"/>
    public static void SafeSetEnabled(Component?[]? gos, bool on)
    {
        foreach (var go in gos ?? []) SafeSetEnabled(go, on);
    }

    public static void SafeSetAlpha(CanvasGroup? cg, float alpha)
    {
        if (cg.Exists()) cg.Alpha = alpha;
    }

    public static void SafeSetInteractable(CanvasGroup? cg, bool interact)
    {
        if (cg.Exists()) cg.Interactable = interact;
    }

    // ---- Objects ----

    /// <summary>Makes an object a child of another, and resets its scale to 1 and its local depth to 0.</summary>
    public static void Reparent(SceneObject? child, SceneObject? parent, bool keepWorldPos = false)
    {
        if (!child.Exists() || !parent.Exists())
        {
            EngineLog.Error($"Cannot move {child?.Name ?? "nothing"} below {parent?.Name ?? "nothing"}.");
            return;
        }

        child.SetActive(false);
        child.Transform.SetParent(parent.Transform, keepWorldPos);
        child.SetActive(true);
        child.Transform.LocalScale = Vector3.One;
        child.Transform.LocalPosition = child.Transform.LocalPosition with { Z = 0 };
    }

    /// <summary>Returns the path of names from the root down to the object, separated by slashes; empty for null.</summary>
    public static string GetHierarchyString(Transform? t) =>
        t is null ? "" : t.Parent is null ? t.Object.Name : GetHierarchyString(t.Parent) + "/" + t.Object.Name;

    /// <summary>Moves and resizes a rectangle so that it covers the same part of the screen as another.</summary>
    public static void SizeAndPositionRect(Transform rectTransform, Transform targetRect)
    {
        if (Camera.Main is not { } camera) return;

        targetRect.GetScreenRect(camera, out var screen);
        var low = rectTransform.ToLocal(camera.ScreenToWorld(new(screen.Min, 0)));
        var high = rectTransform.ToLocal(camera.ScreenToWorld(new(screen.MaxX, screen.MaxY, 0)));
        var middle = (low + high) / 2;
        rectTransform.LocalPosition = new(middle.X, middle.Y, rectTransform.LocalPosition.Z);
        rectTransform.SetSize(high.X - low.X, high.Y - low.Y);
    }

    /// <summary>Resizes <paramref name="to"/> to the size of <paramref name="from"/>.</summary>
    public static void MatchRectTransforms(SceneObject from, SceneObject to) => to.Transform.SetSize(from.Transform.Size);

    // ---- Texts ----

    /// <summary>
    /// Formats a duration with at most <paramref name="partLimit"/> units, as in "1d 1h". Units that are 0 are left out; days are written even if the
    /// limit is 0.
    /// </summary>
    public static string SecondsAsFormattedString(long seconds, int partLimit)
    {
        formatBuilder.Clear();
        var parts = 0;
        var (days, rest) = Math.DivRem(seconds, 86400);
        if (days >= 1) Write(days, 'd');
        ReadOnlySpan<(long, char)> smaller = [(rest / 3600, 'h'), (rest / 60 % 60, 'm'), (rest % 60, 's')];
        foreach (var (number, letter) in smaller)
            if (parts < partLimit && number >= 1) Write(number, letter);
        return formatBuilder.ToString();

        void Write(long number, char letter)
        {
            if (parts++ > 0) formatBuilder.Append(' ');
            formatBuilder.Append(number).Append(letter);
        }
    }

    /// <summary>Returns the name of a month, from 1 to 12, in the player's language.</summary>
    public static string GetAbbreviatedMonthName(int month) => CultureInfo.CurrentCulture.DateTimeFormat.GetAbbreviatedMonthName(month);

    /// <inheritdoc cref="GetAbbreviatedMonthName"/>
    public static string GetMonthName(int month) => CultureInfo.CurrentCulture.DateTimeFormat.GetMonthName(month);

    /// <summary>Parses a hexadecimal colour. Logs a warning and returns white if the text is invalid.</summary>
    public static Color ColorFromHex(string? hex)
    {
        if (Color.TryParse(hex, out var color)) return color;

        EngineLog.Warning("Could not parse color value from hex: " + hex);
        return Color.White;
    }
}
