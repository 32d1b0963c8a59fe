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
/// A shop pays for a candle's length of attention. Its keeper says what there is to say; the candle burns down beside them, and when it is
/// out, whoever stayed is paid.
/// </summary>
public sealed class ShopAdView : AdView
{
    [Cloned] internal CanvasGroup? _all;
    [Cloned] internal Picture _wall = null!, _pride = null!;
    [Cloned] internal Picture? _title;
    [Cloned] internal Speaker? _keeper;
    [Cloned] internal Text? _name;
    [Cloned] internal Text _line = null!;
    [Cloned] internal SceneObject? _goods, _reward, _waits, _earned;
    [Cloned] internal SceneObject _steam = null!;
    [Cloned] internal Text? _rewardText, _secondsText;
    [Cloned] internal Transform? _wax;
    [Cloned] internal SceneObject? _flame, _smoke;

    float seconds, spoken;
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
        _keeper!.Become(ad.Keeper);
        for (var i = 0; i < _goods!.Transform.ChildCount; i++)
        {
            var ware = _goods.Transform.Child(i).Object;
            ware.SetActive(i < ad.Goods.Length);
            if (i < ad.Goods.Length) ware.Get<Picture>()!.Sprite = Wares.Find(ad.Goods[i]);
        }
        _reward!.SetActive(pays);
        if (pays) _rewardText!.Content = RewardText("");
        Burn(seconds);
    }

    /// <summary>What one gets for it; the engine's own menu offers nothing in particular.</summary>
    static string RewardText(string state)
    {
        var (app, texts) = (AppManager.singleton, AppManager.singleton.LocalizationManager);
        if (!texts.HasData) return "";
        var offer = app.AdManager.RewardedContext?.Name is { } name ? $"ad_reward_{name}{state}" : "";
        return texts.Localize(texts.Data![LocPackage.Default].Loc!.ContainsKey(offer) ? offer : "ad_reward" + state);
    }

    public override void Burn(float secondsLeft)
    {
        var wax = secondsLeft / seconds * ShopArt.CandleHeight;
        _wax!.AnchoredPosition = new(0, wax - ShopArt.CandleHeight);
        _secondsText!.Tint = _secondsText.Tint.WithAlpha(Math.Clamp((wax - 60) / 50, 0, 1));   // it melts with the last of the wax, on which it stands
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

    public override void Leave()
    {
        if (_all is null) base.Leave();
        else _all.FadeTo(0, Theme.Usual * .66f).InRealTime().OnComplete(base.Leave);
    }

    /// <summary>Speaks for as long as the line takes to read, then listens.</summary>
    protected override void OnUpdate()
    {
        spoken += Scene.Clock.UnscaledDelta;
        if (_keeper is not null) _keeper.Speaks = spoken < Speaker.SecondsFor(_line.Content);
    }
}
