using SkiaSharp;
using Vessel.Drawing;

namespace Vessel.Tests.Drawing;

public class DyeTests
{
    [Theory]
    [InlineData(1, .5f, 0, 0)]
    [InlineData(.94f, .86f, .82f, 0)]
    [InlineData(1.06f, 1.5f, 1.06f, 0)]   // brighter than the image
    [InlineData(1, 1, 1, 1)]
    [InlineData(.6f, .52f, .72f, .5f)]
    public void A_copy_has_the_colours_of_a_colour_filter(float red, float green, float blue, float paleness)
    {
        using var surface = SKSurface.Create(new SKImageInfo(13, 7));   // no multiple of the pixels that are changed at once
        var colors = new Random(1);
        for (var y = 0; y < 7; y++)
            for (var x = 0; x < 13; x++)
            {
                using var paint = new SKPaint { BlendMode = SKBlendMode.Src, Color = new((uint)colors.NextInt64(1L << 32)) };
                surface.Canvas.DrawRect(x, y, 1, 1, paint);
            }
        using var image = surface.Snapshot();
        using var copy = SKBitmap.FromImage(new Dye(new(red, green, blue), paleness).Copy(image));

        using var painter = new Painter { Tint = new(red, green, blue), Paleness = paleness, Canvas = surface.Canvas };
        using var expected = new SKBitmap(13, 7);
        using var canvas = new SKCanvas(expected);
        canvas.DrawImage(image, 0, 0, new SKSamplingOptions(SKFilterMode.Nearest), painter.Picture());
        for (var y = 0; y < 7; y++)
            for (var x = 0; x < 13; x++)
            {
                var (one, other) = (copy.GetPixel(x, y), expected.GetPixel(x, y));
                Assert.Equal(other.Alpha, one.Alpha);
                var tolerance = 3 + 3 * 255 / Math.Max(1, (int)other.Alpha);   // the components of transparent pixels are stored less exactly
                Assert.InRange(Math.Abs(one.Red - other.Red) + Math.Abs(one.Green - other.Green) + Math.Abs(one.Blue - other.Blue), 0, 3 * tolerance);
            }
    }
}
