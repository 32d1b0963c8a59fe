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

/// <summary>
/// Shows the amount of an item that the player has, as a number and optionally as a bar. The number counts up to a higher amount, and changes to a lower
/// one at once.
/// </summary>
[JsonObject(MemberSerialization.OptIn)]
public class HudCounter : Component
{
    const float ShortestStep = .05f;

    /// <summary>The id of the item.</summary>
    [Cloned, JsonProperty("item")] internal string? _Id;

    /// <summary>The name of a level's counter that is shown instead of the item while a level is played; null for none.</summary>
    [Cloned] internal string? _levelCounter;

    public Text? TextCount;

    /// <summary>A bar that shows the share of the maximum.</summary>
    [Cloned] internal Picture? _imageProgress;

    /// <summary>A bar that shows the share of the maximum, and can be replaced by <see cref="_fillMax"/>.</summary>
    [Cloned] internal Picture? _fillSlider;

    /// <summary>A bar that shows the rest, up to the maximum.</summary>
    [Cloned] internal Picture? _antiFillSlider;

    /// <summary>The part that is scaled for a moment at each step, if <see cref="_bounceOnChange"/> is set; null for the whole counter.</summary>
    [Cloned] internal Transform? _bounceTransform;
    [Cloned] internal bool _bounceOnChange;
    [Cloned] internal float _bounceStrength = .05f;

    [Cloned] internal Transform? _flyTarget;
    [Cloned] internal bool _hasMax;

    /// <summary>Whether the text is "count/maximum".</summary>
    [Cloned] internal bool _showTextMax;

    /// <summary>Whether <see cref="_fillMax"/> replaces the bars when the maximum is reached.</summary>
    [Cloned] internal bool _showMax;
    [Cloned] internal SceneObject? _fillMax;

    /// <summary>The template of the popup that a press opens.</summary>
    [Cloned] internal SceneObject? _dialogPrefab;

    /// <summary>The plus sign for buying more, which is visible once the player has unlocked the shop.</summary>
    [Cloned] internal SceneObject? _plus;

    /// <summary>Whether <see cref="HudCounters"/> does not update this counter.</summary>
    public bool BlockUpdate;

    int count = -1;
    int maxCount = -1;
    int goal;   // the number up to which the counter is counting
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

    // ---- Initialisation ----

    public void Init(AppManager appManager)
    {
        (_isInitialized, _appManager) = (true, appManager);
        OnInit();
    }

    /// <summary>Sets the properties from the JSON of the counter's record.</summary>
    public void SetupFromJSON(string json) => JsonUtils.PopulateObject(json, this);

    protected virtual void OnInit() { }

    protected override void OnDestroyed() => bounceTween?.Kill();

    // ---- Count ----

    /// <summary>Makes the next count appear at once instead of counting up.</summary>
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

    /// <summary>Counts up to a number within about a second, in one step for each unit, but in 20 steps at most.</summary>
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

    /// <param name="count">The amount.</param>
    /// <param name="maxCount">The largest possible amount; 0 leaves the bars empty.</param>
    /// <param name="step">The seconds in which the bars move to their new values; NaN to set them at once.</param>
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

    // ---- Animation and input ----

    /// <summary>Called before an item flies to this counter.</summary>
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

    /// <summary>Opens the shop, if the player has unlocked it and no popup is open.</summary>
    public void OnShopTap()
    {
        if (_dialogPrefab is null || !_isInitialized || !_appManager.IsValid || _appManager.UIManager.PopupsOpen) return;
        if (IsShopUnlocked) _appManager.UIManager.OpenPopupPrefab<Popup>(_dialogPrefab);
    }

    /// <summary>Shows the plus sign and enables the button once the player has unlocked the shop.</summary>
    public void UpdateShopAccess()
    {
        if (!_plus.Exists()) return;
        _plus.SetActive(IsShopUnlocked);
        Object.Get<UIButton>()?.Enabled = IsShopUnlocked;
    }

    static bool IsShopUnlocked => HudElement.IsEarned(ShopHUDIcon.Id);
}
