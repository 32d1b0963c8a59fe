using System.Collections;
using SkiaSharp;
using Vessel.Drawing;
using Vessel.Net;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>A panel for ads that may bring a picture with which the game offers them.</summary>
public abstract class OfferPanel : AdSlotPanel
{
    public Button? precacheButton, dismissHudButton;

    /// <summary>Shows that picture.</summary>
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

    /// <summary>Says that an ad has loaded, and shows its picture if it has one.</summary>
    protected bool TellLoaded(object? sender, Func<string?, string?> imageOf)
    {
        if (!Object.IsActive || !DoesSlotNameMatch(sender)) return false;
        Tell($"{GetType().Name}: HandleAdLoaded", "Ad loaded.");
        if (imageOf(SlotName) is { Length: > 0 } url) StartRoutine(createDismissableOfferImagePopUp(url));
        return true;
    }

    IEnumerator createDismissableOfferImagePopUp(string url) => ShowOfferImage(url, brandedHud, dismissHudButton);

    /// <summary>Fetches a picture and puts it up, with a button that takes it down.</summary>
    protected static IEnumerator ShowOfferImage(string url, Picture? image, Button? button)
    {
        using var request = new HttpRequest(url, "GET") { Download = new() };
        request.Send();
        while (!request.IsDone) yield return null;
        if ((request.Error ?? (request.ResponseCode >= 400 ? $"{request.ResponseCode}" : null)) is { } error)
        {
            var text = $"Retrieve Image URL {url}. Error: {error}";
            Tell(text, text);
        }
        else if (SKImage.FromEncodedData(request.Download.Data) is { } picture)
        {
            image?.Sprite = Sprite.From(picture);
            SetBranded(image, button, hud: true, dismiss: true);
        }
    }
}
