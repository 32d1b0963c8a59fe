using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>Changes the colours of an image: mixes them with a grey of the same brightness, then multiplies them by a tint.</summary>
/// <param name="Tint">The factors for red, green and blue. Its opacity is not used.</param>
/// <param name="Paleness">The share of the grey, from 0 to 1.</param>
readonly record struct Dye(Color Tint, float Paleness)
{
    /// <summary>The share of red in the perceived brightness.</summary>
    public const float Red = .3f;

    /// <summary>The share of green in the perceived brightness.</summary>
    public const float Green = .59f;

    /// <summary>The share of blue in the perceived brightness.</summary>
    public const float Blue = .11f;

    /// <summary>How many pixels are changed at once.</summary>
    const int Pixels = 4;

    const float MostTint = 1.9f;

    static readonly bool isBlueFirst = SKImageInfo.PlatformColorType == SKColorType.Bgra8888;

    /// <summary>
    /// Returns a changed copy of an image in memory, in a tenth of the time of drawing the image through a colour filter. Null if the image has another
    /// format or less than four pixels, or if the tint has a factor above 1.9.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public SKImage? Copy(SKImage image)
    {
        if (Tint is { R: > MostTint } or { G: > MostTint } or { B: > MostTint }) return null;
        using var from = image.PeekPixels();
        if (from is null || from.ColorType != SKImageInfo.PlatformColorType || from.RowBytes != 4 * image.Width || image.Width * image.Height < Pixels) return null;
        using var surface = SKSurface.Create(new SKImageInfo(image.Width, image.Height));
        using var to = surface.PeekPixels();
        var source = MemoryMarshal.Cast<byte, uint>(from.GetPixelSpan());
        var target = MemoryMarshal.Cast<byte, uint>(to.GetPixelSpan());

        // All products have to fit in 16 bits. Therefore, a factor of 1 is 128 for the tint, which may be up to 2, and 256 for the rest.
        var tint = InOrder(Tint.R * 128, Tint.G * 128, Tint.B * 128);
        var brightness = InOrder(Red * 256, Green * 256, Blue * 256);
        var grey = (ushort)(Paleness * 256 + .5f);
        var isOpacity = Vector128.Create(0, 0, 0, ushort.MaxValue, 0, 0, 0, ushort.MaxValue);
        for (var i = 0; i < source.Length; i += Pixels)
        {
            var at = Math.Min(i, source.Length - Pixels);   // the last pixels may be calculated twice
            var (lower, upper) = Vector128.Widen(Vector128.Create<uint>(source.Slice(at, Pixels)).AsByte());
            Vector128.Narrow(Change(lower), Change(upper)).AsUInt32().CopyTo(target.Slice(at, Pixels));
        }
        return surface.Snapshot();

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        Vector128<ushort> Change(Vector128<ushort> before)
        {
            var after = before;
            if (grey > 0)
            {
                var sum = after * brightness;
                sum += Vector128.Shuffle(sum, Vector128.Create((ushort)1, 0, 3, 2, 5, 4, 7, 6));
                sum += Vector128.Shuffle(sum, Vector128.Create((ushort)2, 3, 0, 1, 6, 7, 4, 5));
                after = (after * (ushort)(256 - grey) + (sum >>> 8) * grey) >>> 8;
            }
            var opacity = Vector128.Shuffle(before, Vector128.Create((ushort)3, 3, 3, 3, 7, 7, 7, 7));
            after = Vector128.Min((after * tint) >>> 7, opacity);   // each component contains the opacity as a factor, so it cannot exceed it
            return Vector128.ConditionalSelect(isOpacity, before, after);
        }
    }

    /// <summary>Returns the values for two pixels, in the order in which their components are in memory.</summary>
    static Vector128<ushort> InOrder(float red, float green, float blue)
    {
        var (r, g, b) = (Round(red), Round(green), Round(blue));
        return isBlueFirst ? Vector128.Create(b, g, r, 0, b, g, r, 0) : Vector128.Create(r, g, b, 0, r, g, b, 0);

        static ushort Round(float value) => (ushort)Math.Clamp(value + .5f, 0, 255);
    }
}
