using System.Globalization;
using Tallowmere.Ads;
using Tallowmere.App;
using Tallowmere.App.Tutorial;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>The button of a level on the map, with its number, its stars and whether it can be played. It opens the level's info popup.</summary>
public sealed class LevelButtonController : Component
{
    // The states of the button's StateSwitch.
    internal const string Locked = "Locked";
    internal const string Active = "Active";
    internal const string RequirementLocked = "RequirementLocked";

    [Cloned] internal StateSwitch? _switch;

    /// <summary>Writes the level's number, which has its own text object in each state.</summary>
    [Cloned] internal MultiTextController? _levelText;

    /// <summary>Makes the level known to tutorials, which can point at it.</summary>
    [Cloned] internal FocusElement? _focusElement;

    [Cloned] internal SceneObject? _top;

    public SceneObject[] stars = [];
    public Sprite? filledStar, emptyStar;

    /// <summary>The glow of the player's next level.</summary>
    public SceneObject? Glow;

    Level? level;
    AppManager appManager = AppManager.singleton;
    bool locked;

    public Level? Level => level;

    public void SetupFromLevel(Level level, string eventETID, bool locked, AppManager appManager)
    {
        (this.level, this.appManager, this.locked) = (level, appManager, locked);
        level.eventETID = eventETID;
        ChangeFocusId("level_node_" + level.eTID);
        UIUtils.SafeSetActive(_top, true);
        ToggleGlow(false);
        ShowStars(level.GetBestStars());
    }

    /// <summary>Detaches the button from its level, before its tile is reused.</summary>
    public void Release()
    {
        ChangeFocusId(null);
        level = null;
    }

    internal void ShowStars(int earned)
    {
        for (var i = 0; i < stars.Length; i++) stars[i].Get<Picture>()?.Sprite = i < earned ? filledStar : emptyStar;
    }

    public void RefreshState() => RefreshState(locked);

    public void RefreshState(bool locked) => UIUtils.SafeSetState(_switch, locked ? Locked : IsOpen ? Active : RequirementLocked);

    bool IsOpen => this.level is not { Requirements: { } conditions } level || level.CheckLevelPurchased()
        || appManager.RequirementManager.CheckRequirements(conditions.Cost) && appManager.RequirementManager.CheckRequirements(conditions.Unlock);

    /// <summary>Shows the next level as unlocked, or as still locked until the animation on the map reaches it.</summary>
    internal void SetUnlocked(bool isAwake)
    {
        locked = !isAwake;
        RefreshState();
        ToggleGlow(isAwake);
    }

    public void ToggleGlow(bool on) => UIUtils.SafeSetActive(Glow, on);

    public void SafeSetLevelText(int number) => _levelText.OrNull()?.SetText(number.ToString(CultureInfo.InvariantCulture));

    // ---- Playing ----

    public void OnClick()
    {
        if (this.level is not { } level || !appManager.Context.IsValid || appManager.UIManager.PopupsOpen) return;
        if (appManager.UIManager.LevelMenuController is { IsClosing: true }) return;   // a level is starting, and the map is fading out
        appManager.UIManager.OpenPopupPrefab<LevelInfoController>(LevelInfoTemplate.Path, onOpenCallback: sheet => sheet.Setup(level, locked, TryStartLevel));
        if (!level.AdsIneligible) appManager.AdManager.AttemptPrecacheAd(AdManager.AdType.INTERSTITIAL);
    }

    public void TryStartLevel()
    {
        if (level is { eTID: { } id }) appManager.UIManager.LevelMenuController?.StartLevel(id);
    }

    protected override void OnDestroyed() => ChangeFocusId(null);

    void ChangeFocusId(string? id)
    {
        if (_focusElement is not { } element || element.ElementId == id) return;
        var manager = appManager.FocusElementManager;
        if (element.ElementId is { } old) manager.UnRegister(old, element);
        element.ElementId = id;
        if (id is not null) manager.Register(id, element);
    }
}
