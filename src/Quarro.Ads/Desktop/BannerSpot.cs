/*
 * Puts a shop's ad into a strip that the game positions, and reports to the game what became of
 * it. Show waits for the slot's delay through AdHouse.After, then creates the view or reuses the
 * one it has. Place may come before or after that, because both end in Arrange. Hide keeps the
 * view for the next Show, while Destroy is final.
 */
using System.Numerics;
using Vessel;
using Vessel.Drawing;
using static Quarro.Ads.Engine.Desktop.DesktopAdLibrary;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>A strip beside the game that one shop has to itself.</summary>
sealed class BannerSpot(AdHouse house, string slot) : Numbered
{
    AdView? view;
    (int X, int Y, int Width, int Height)? frame;
    bool isOver, isWanted;

    public void Place(int x, int y, int width, int height)
    {
        frame = (x, y, width, height);
        Arrange();
    }

    public void Show()
    {
        isWanted = true;
        house.After(slot, () =>
        {
            // Hide or Destroy may have been called during the delay.
            if (isOver || !isWanted) return;
            if (!view.Exists())
            {
                view = AdHouse.Is(slot, "_fails") || AdHouse.Is(slot, "_nofill") ? null : house.PutUp(AdView.Banner, 0, pays: false);
                view?.Pressed += () => Tell("Clicked");
                view?.Transform.MoveToBack();   // below what covers the screen
            }
            view?.Object.SetActive(true);
            Arrange();
            Tell(view is null ? "FailedToDisplay" : "Displayed");
        });
    }

    public void Hide()
    {
        isWanted = false;
        view.OrNull()?.Object.SetActive(false);
    }

    public void Destroy()
    {
        isOver = true;
        view.OrNull()?.Object.Destroy();
    }

    /// <summary>Fits the strip into its frame: pixels of the screen from the upper left, units of the sheet from its middle.</summary>
    void Arrange()
    {
        if (!view.Exists() || frame is not { } at || Camera.Showing(view.Object) is not { } camera) return;
        var unit = Camera.CanvasUnits / camera.PixelsPerUnit;
        var (screen, size) = (house.Scene.ScreenSize, view.Transform.Size);
        // On a screen of 1920 by 1080, a frame at (0, 980) of 1920 by 100 gives x = 0 + 960 - 960
        // = 0 and y = 540 - 980 - 50 = -490 pixels, the middle of the lower edge.
        view.Transform.AnchoredPosition = new Vector2(at.X + at.Width / 2f - screen.X / 2, screen.Y / 2 - at.Y - at.Height / 2f) * unit;
        // The smaller ratio fits both sides without distorting the ad.
        view.Transform.LocalScale = new(Math.Min(at.Width * unit / size.X, at.Height * unit / size.Y));
    }

    void Tell(string what) => house.Answer($"OnBannerAd{what}", FormattableString.Invariant($"{hashCode()}"));
}
