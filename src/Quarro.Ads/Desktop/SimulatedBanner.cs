using System.Numerics;
using Vessel;
using Vessel.Drawing;
using static Quarro.Ads.Engine.Desktop.DesktopAdLibrary;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>A banner: a strip beside the game that shows one ad.</summary>
sealed class SimulatedBanner(SimulatedAdNetwork network, string slot) : Numbered
{
    AdView? view;
    (int X, int Y, int Width, int Height)? frame;
    bool isDestroyed;
    bool shouldBeVisible;

    public void Place(int x, int y, int width, int height)
    {
        frame = (x, y, width, height);
        Arrange();
    }

    public void Show()
    {
        shouldBeVisible = true;
        network.After(slot, () =>
        {
            if (isDestroyed || !shouldBeVisible) return;
            if (!view.Exists())
            {
                view = SimulatedAdNetwork.Simulates(slot, "_fails") || SimulatedAdNetwork.Simulates(slot, "_nofill") ? null : network.Display(AdView.Banner, 0, pays: false);
                view?.Pressed += () => SendEvent("Clicked");
                view?.Transform.MoveToBack();   // behind full-screen ads
            }
            view?.Object.SetActive(true);
            Arrange();
            SendEvent(view is null ? "FailedToDisplay" : "Displayed");
        });
    }

    public void Hide()
    {
        shouldBeVisible = false;
        view.OrNull()?.Object.SetActive(false);
    }

    public void Destroy()
    {
        isDestroyed = true;
        view.OrNull()?.Object.Destroy();
    }

    /// <summary>
    /// Fits the banner into its frame. The frame is in pixels from the upper left corner of the screen, the banner's position in canvas units from the
    /// centre.
    /// </summary>
    void Arrange()
    {
        if (!view.Exists() || frame is not { } at || Camera.Showing(view.Object) is not { } camera) return;
        var unit = Camera.CanvasUnits / camera.PixelsPerUnit;
        var (screen, size) = (network.Scene.ScreenSize, view.Transform.Size);
        view.Transform.AnchoredPosition = new Vector2(at.X + at.Width / 2f - screen.X / 2, screen.Y / 2 - at.Y - at.Height / 2f) * unit;
        view.Transform.LocalScale = new(Math.Min(at.Width * unit / size.X, at.Height * unit / size.Y));
    }

    void SendEvent(string what) => network.QueueMessage($"OnBannerAd{what}", FormattableString.Invariant($"{hashCode()}"));
}
