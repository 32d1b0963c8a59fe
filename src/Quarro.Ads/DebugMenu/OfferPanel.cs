using System.Collections;
using SkiaSharp;
using Vessel.Drawing;
using Vessel.Net;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>A panel for ads that can have an offer image, with which a game invites players to watch the ad.</summary>
public abstract class OfferPanel : AdSlotPanel
{
    public Button? precacheButton;
    public Button? dismissHudButton;

    /// <summary>Displays the offer image.</summary>
    public Picture? brandedHud;

    protected override Button?[] Buttons => [createButton, precacheButton, showButton, disposeButton];

    protected override void OnEnabled()
    {
        base.OnEnabled();
        DismissBrandedHUD();
    }

    public void DismissBrandedHUD() => SetBrandedInteractable(hud: false, dismiss: false);

    public void SetBrandedInteractable(bool hud, bool dismiss) => SetBranded(brandedHud, dismissHudButton, hud, dismiss);

    protected static void SetBranded(Picture? image, Button? button, bool hud, bool dismiss)
    {
        image?.Enabled = hud;
        button?.Interactable = dismiss;
    }

    /// <summary>
    /// Reports that an ad has loaded, and displays its offer image if it has one. Returns false when the event does not belong to this panel.
    /// </summary>
    protected bool ReportLoaded(object? sender, Func<string?, string?> imageOf)
    {
        if (!Object.IsActive || !DoesSlotNameMatch(sender)) return false;
        Report($"{GetType().Name}: HandleAdLoaded", "Ad loaded.");
        if (imageOf(SlotName) is { Length: > 0 } url) StartRoutine(createDismissableOfferImagePopUp(url));
        return true;
    }

    IEnumerator createDismissableOfferImagePopUp(string url) => ShowOfferImage(url, brandedHud, dismissHudButton);

    /// <summary>Downloads an image and displays it, with a button that hides it.</summary>
    protected static IEnumerator ShowOfferImage(string url, Picture? image, Button? button)
    {
        using var request = new HttpRequest(url, "GET") { Download = new() };
        request.Send();
        while (!request.IsDone) yield return null;
        if ((request.Error ?? (request.ResponseCode >= 400 ? $"{request.ResponseCode}" : null)) is { } error)
        {
            var text = $"Retrieve Image URL {url}. Error: {error}";
            Report(text, text);
        }
        else if (SKImage.FromEncodedData(request.Download.Data) is { } picture)
        {
            image?.Sprite = Sprite.From(picture);
            SetBranded(image, button, hud: true, dismiss: true);
        }
    }
}
