using System.Collections;
using System.Globalization;
using Newtonsoft.Json;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Shows how much of an item the player has, as a number and perhaps as a bar. What is gained runs up; what is spent is gone at once.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class HudCounter : Component
{
    const float ShortestStep = .05f;

    /// <summary>The item that is counted.</summary>
    [Cloned, JsonProperty("item")] internal string? _Id;

    /// <summary>A counter of the level, to be shown instead while one is played.</summary>
    [Cloned] internal string? _levelCounter;

    public Text? TextCount;

    /// <summary>These fill as the count nears its maximum; the last one empties.</summary>
    [Cloned] internal Picture? _imageProgress, _fillSlider, _antiFillSlider;

    /// <summary>What swells with each step, if <see cref="_bounceOnChange"/>; the whole counter unless it is set.</summary>
    [Cloned] internal Transform? _bounceTransform;
    [Cloned] internal bool _bounceOnChange;
    [Cloned] internal float _bounceStrength = .05f;

    [Cloned] internal Transform? _flyTarget;
    [Cloned] internal bool _hasMax;

    /// <summary>Whether the text is "count/maximum".</summary>
    [Cloned] internal bool _showTextMax;

    /// <summary>Whether <see cref="_fillMax"/> takes the place of the bars when the maximum is reached.</summary>
    [Cloned] internal bool _showMax;
    [Cloned] internal SceneObject? _fillMax;

    /// <summary>The template of the popup that a press opens.</summary>
    [Cloned] internal SceneObject? _dialogPrefab;

    /// <summary>Says that there is more to be had. It is seen once the player knows the shop.</summary>
    [Cloned] internal SceneObject? _plus;

    /// <summary>Whether it stays as it is.</summary>
    public bool BlockUpdate;

    int count = -1, maxCount = -1, goal;
    bool isFirstTime = true;
    Tween? bounceTween;
    Routine? roll;
    float rollTimer;

    protected AppManager _appManager = AppManager.singleton;

    protected bool _isInitialized { get; private set; }

    public string? Id => _Id;

    public string? LevelCounter => _levelCounter;

    public bool HasMax => _hasMax;

    public Transform FlyTarget => _flyTarget.OrNull() ?? Transform;

    // ---- Life ----

    public void Init(AppManager appManager)
    {
        (_isInitialized, _appManager) = (true, appManager);
        OnInit();
    }

    /// <summary>Takes its settings from the record from which it is made.</summary>
    public void SetupFromJSON(string json) => JsonUtils.PopulateObject(json, this);

    protected virtual void OnInit() { }

    protected override void OnDestroyed() => bounceTween?.Kill();

    // ---- What it shows ----

    /// <summary>The next count is shown as it is.</summary>
    public void ResetFirstTime() => isFirstTime = true;

    public void SetCount(int newCount)
    {
        if (newCount == (roll is { IsRunning: true } ? goal : count)) return;
        roll?.Stop();
        if (newCount > count && !isFirstTime && IsOn)
        {
            goal = newCount;
            roll = StartRoutine(RollTo(newCount));
            return;
        }
        (count, isFirstTime) = (newCount, false);
        UpdateTextAndProgress(newCount, maxCount, float.NaN);
    }

    public void SetMaxCount(int newMaxCount)
    {
        maxCount = newMaxCount;
        UpdateTextAndProgress(count, newMaxCount, float.NaN);
    }

    /// <summary>Takes about a second, in as many steps as there are to count, but not more than one can follow.</summary>
    IEnumerator RollTo(int newCount)
    {
        var (from, way) = (count, Math.Max(newCount - (double)count, 1));
        var step = (float)Math.Max(1 / way, ShortestStep);
        var wait = Wait.Seconds(step);
        while (rollTimer < 1)
        {
            rollTimer += step;
            count = rollTimer < 1 ? from + (int)(way * rollTimer) : newCount;
            UpdateTextAndProgress(count, maxCount, step);
            if (_bounceOnChange) DoBounce();
            yield return wait;
        }
        (rollTimer, count) = (0, newCount);
        UpdateTextAndProgress(newCount, maxCount, float.NaN);
    }

    /// <param name="count">How much there is.</param>
    /// <param name="maxCount">How much there can be.</param>
    /// <param name="step">Seconds in which the bars get there; not a number for at once.</param>
    protected virtual void UpdateTextAndProgress(int count, int maxCount, float step)
    {
        SetText(count, maxCount, step);
        var fill = maxCount == 0 ? 0 : Math.Clamp(count / (float)maxCount, 0, 1);
        Fill(_imageProgress, fill, step);
        Fill(_fillSlider, fill, step);
        Fill(_antiFillSlider, 1 - fill, step);
        if (!_showMax || !_fillMax.Exists()) return;
        _fillMax.SetActive(fill == 1);
        UIUtils.SafeSetActive(_fillSlider, fill != 1);
        UIUtils.SafeSetActive(_antiFillSlider, fill != 1);
    }

    protected virtual void SetText(int count, int maxCount, float step)
    {
        if (TextCount.Exists()) TextCount.Content = FormatText(count, maxCount, step);
    }

    protected virtual string FormatText(int count, int maxCount, float step) =>
        _showTextMax ? FormattableString.Invariant($"{count:N0}/{maxCount:N0}") : count.ToString("N0", CultureInfo.InvariantCulture);

    static void Fill(Picture? bar, float amount, float seconds)
    {
        if (!bar.Exists()) return;
        if (float.IsFinite(seconds) && bar.IsOn)
        {
            bar.FillTo(amount, seconds).Ease(Ease.Linear);
            return;
        }
        bar.Object.Scene?.Tweens.Kill(bar);
        bar.FillAmount = amount;
    }

    // ---- What happens to it ----

    /// <summary>Called before an item flies here.</summary>
    public virtual void HintFlyTo() { }

    public void DoBounce()
    {
        var (animator, swelling) = (Object.Get<Animator>(), _bounceTransform.OrNull() ?? Transform);
        if (animator is not null) animator.Enabled = false;
        bounceTween?.Kill();
        swelling.LocalScale = System.Numerics.Vector3.One;
        bounceTween = swelling.PunchScale(new(_bounceStrength), .1f).OnComplete(() =>
        {
            if (animator.Exists()) animator.Enabled = true;
        });
    }

    /// <summary>Leads to the shop.</summary>
    public void OnShopTap()
    {
        if (_dialogPrefab is null || !_isInitialized || !_appManager.IsValid || _appManager.UIManager.PopupsOpen) return;
        if (KnowsShop) _appManager.UIManager.OpenPopupPrefab<Popup>(_dialogPrefab);
    }

    /// <summary>Before the player knows the shop, there is nothing to press.</summary>
    public void ShowWayToShop()
    {
        if (!_plus.Exists()) return;
        _plus.SetActive(KnowsShop);
        Object.Get<UIButton>()?.Enabled = KnowsShop;
    }

    static bool KnowsShop => HudElement.IsEarned(ShopHUDIcon.Id);
}
