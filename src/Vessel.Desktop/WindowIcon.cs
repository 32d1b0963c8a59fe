using SDL;
using SkiaSharp;
using Vessel.Drawing;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>Paints the icon of a window in all sizes that desktops use.</summary>
static unsafe class WindowIcon
{
    static readonly int[] sizes = [16, 24, 32, 48, 64, 128, 256];

    /// <summary>Paints an icon in each size. Callable from any thread.</summary>
    public static SKBitmap[] Paint(Sprite icon) => Array.ConvertAll(sizes, size =>
    {
        var bitmap = new SKBitmap(new SKImageInfo(size, size, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        using var surface = SKSurface.Create(new SKImageInfo(size, size));
        icon.PaintOn(surface.Canvas, new(0, 0, size, size));
        using var picture = surface.Snapshot();
        picture.ReadPixels(bitmap.Info, bitmap.GetPixels(), bitmap.RowBytes, 0, 0);
        return bitmap;
    });

    /// <summary>Sets the icon of a window from its bitmaps, one for each size, and disposes them.</summary>
    public static void Set(SDL_Window* window, SKBitmap[] pictures)
    {
        SDL_Surface* icon = null;
        foreach (var picture in pictures)
        {
            var surface = SDL_CreateSurfaceFrom(picture.Width, picture.Height, SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888, picture.GetPixels(), picture.RowBytes);
            if (icon is null) icon = surface;
            else
            {
                SDL_AddSurfaceAlternateImage(icon, surface);
                SDL_DestroySurface(surface);   // the icon holds it now
            }
        }
        SDL_SetWindowIcon(window, icon);
        SDL_DestroySurface(icon);
        foreach (var picture in pictures) picture.Dispose();
    }
}
