using System.Globalization;
using Quarro.Ads.Engine.Desktop;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.UI;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Ads;

/// <summary>
/// Shows the ad of a shop. The shopkeeper says its text, and a candle burns down beside them. When it has burned out, the player has earned the
/// reward.
/// </summary>
public sealed class ShopAdView : AdView
{
    /// <summary>The whole ad, which fades in and out. Null in a banner, like all parts that only a full screen has.</summary>
    [Cloned] internal CanvasGroup? _all;
    [Cloned] internal Picture _wall = null!;
    /// <summary>The shop's best product, which is shown on the counter.</summary>
    [Cloned] internal Picture _pride = null!;
    [Cloned] internal Picture? _title;
    [Cloned] internal Speaker? _keeper;
    [Cloned] internal Text? _name;
    [Cloned] internal Text _line = null!;
    /// <summary>The goods on the shelves.</summary>
    [Cloned] internal SceneObject? _goods;
    /// <summary>The sign with the text about the reward.</summary>
    [Cloned] internal SceneObject? _reward;
    /// <summary>The face of the close button before the reward is earned.</summary>
    [Cloned] internal SceneObject? _waits;
    /// <summary>The face of the close button after the reward is earned.</summary>
    [Cloned] internal SceneObject? _earned;
    [Cloned] internal SceneObject _steam = null!;
    [Cloned] internal Text? _rewardText;
    [Cloned] internal Text? _secondsText;
    /// <summary>The candle, which sinks into its holder as it burns.</summary>
    [Cloned] internal Transform? _wax;
    [Cloned] internal SceneObject? _flame;
    [Cloned] internal SceneObject? _smoke;

    float seconds;
    float spoken;   // the seconds since the shopkeeper began to speak
    int shownSeconds;

    protected override void OnEnabled()
    {
        _all?.Alpha = 0;
        _all?.FadeTo(1, Theme.Usual).InRealTime();
    }

    public override void Present(string record, float seconds, bool pays)
    {
        var ad = JsonUtils.DeserializeFromString<AdData>(record)!;
        var (top, low) = (Color.Hex(ad.TopColor ?? "#3a1f3a"), Color.Hex(ad.LowColor ?? "#6b3636"));
        this.seconds = seconds;
        _wall.Sprite = _title is null ? ShopArt.Strip(top, low) : Rooms.Wall(top, low);
        (_line.Content, _pride.Sprite) = (ad.Line, Wares.Find(ad.Pride));
        _steam.SetActive(ad.Steams);
        if (_name is not null) _name.Content = ad.Shop;
        if (_title is null) return;

        _title.Sprite = ShopArt.Title(ad.Shop);
        _keeper!.SetCharacter(ad.Keeper);
        for (var i = 0; i < _goods!.Transform.ChildCount; i++)
        {
            var ware = _goods.Transform.Child(i).Object;
            ware.SetActive(i < ad.Goods.Length);
            if (i < ad.Goods.Length) ware.Get<Picture>()!.Sprite = Wares.Find(ad.Goods[i]);
        }
        _reward!.SetActive(pays);
        if (pays) _rewardText!.Content = RewardText("");
        ShowSecondsLeft(seconds);
    }

    /// <summary>Returns the text about the reward. Ads that were opened in the developers' menu have no offer, so they get a general text.</summary>
    static string RewardText(string state)
    {
        var (app, texts) = (AppManager.singleton, AppManager.singleton.LocalizationManager);
        if (!texts.HasData) return "";
        var offer = app.AdManager.RewardedContext?.Name is { } name ? $"ad_reward_{name}{state}" : "";
        return texts.Localize(texts.Data![LocPackage.Default].Loc!.ContainsKey(offer) ? offer : "ad_reward" + state);
    }

    public override void ShowSecondsLeft(float secondsLeft)
    {
        var wax = secondsLeft / seconds * ShopArt.CandleHeight;
        _wax!.AnchoredPosition = new(0, wax - ShopArt.CandleHeight);
        _secondsText!.Tint = _secondsText.Tint.WithAlpha(Math.Clamp((wax - 60) / 50, 0, 1));   // the number fades out with the last of the wax, on which it is shown
        var whole = (int)MathF.Ceiling(secondsLeft);
        if (whole == shownSeconds) return;
        shownSeconds = whole;
        _secondsText.Content = whole > 0 ? whole.ToString(CultureInfo.InvariantCulture) : "";
        if (whole > 0) return;

        _flame!.SetActive(false);
        _smoke!.SetActive(true);
        _waits!.SetActive(false);
        _earned!.SetActive(true);
        _rewardText!.Content = RewardText("_earned");
    }

    public override void Close()
    {
        if (_all is null) base.Close();
        else _all.FadeTo(0, Theme.Usual * .66f).InRealTime().OnComplete(base.Close);
    }

    /// <summary>Animates the shopkeeper as speaking for as long as it takes to read the text.</summary>
    protected override void OnUpdate()
    {
        spoken += Scene.Clock.UnscaledDelta;
        if (_keeper is not null) _keeper.Speaks = spoken < Speaker.SecondsFor(_line.Content);
    }
}
