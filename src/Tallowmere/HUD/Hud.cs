using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>
/// The head-up display around the screens: the counters, the player's portrait, and the buttons that open other screens. Content determines
/// the elements and their positions. They form groups, one at each edge of the window, and each open screen decides which groups are visible.
/// </summary>
public class Hud : UIElement
{
    public const int AllHudVisibilityOptions = (int)WholeHud;

    /// <summary>The id of the record that lists the elements.</summary>
    internal const string Model = "e_hud";

    [Cloned] internal Animator? _animator;
    [Cloned] internal Transform? _topLeftAnchor, _topRightAnchor, _leftMiddleAnchor, _rightMiddleAnchor, _bottomMiddleAnchor;
    [Cloned] internal HudCounters? _hudCounters;
    readonly List<SceneObject> hudObjects = [];

    public Animator? Animator => _animator.OrNull() ?? (_animator = Object.Get<Animator>());

    // ---- Start and shutdown ----

    protected override bool OnInit()
    {
        Unsubscribe();
        _appManager.PlayerLoaded += Setup;
        _appManager.AppReloadStart += OnAppRestart;
        _appManager.SystemEventManager.Subscribe(SystemEventType.OnNodemapSequenceInitiated, Refresh);
        _appManager.SystemEventManager.Subscribe(SystemEventType.OnGrantExecuted, Refresh);
        Object.SetActive(true);
        return true;
    }

    void Unsubscribe()
    {
        _appManager.PlayerLoaded -= Setup;
        _appManager.AppReloadStart -= OnAppRestart;
        _appManager.SystemEventManager.Unsubscribe(SystemEventType.OnNodemapSequenceInitiated, Refresh);
        _appManager.SystemEventManager.Unsubscribe(SystemEventType.OnGrantExecuted, Refresh);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Unsubscribe();
    }

    /// <summary>Creates all elements after a player was loaded. Runs once after each start or restart.</summary>
    public void Setup()
    {
        _appManager.PlayerLoaded -= Setup;
        _hudCounters?.Init(_appManager);
        if (ModelDatabase.TryGetModel<HudData>(Model, out var model))
        {
            foreach (var button in model.Buttons)
                if (TemplateOf(button) is { } template) CreateHudButton(template, button.HudElement!, button);
            foreach (var counter in model.ItemCounters)
                if (ModelDatabase.TryGetModel<Item>(counter.Item, out var item) && TemplateOf(counter) is { } template) CreateHudCounter(template, counter.HudElement!, counter, item);
        }
        Refresh();
    }

    /// <summary>Destroys all elements immediately, because the game restarts in the same frame and would initialise those that still exist.</summary>
    public void OnAppRestart()
    {
        foreach (var item in hudObjects)
        {
            if (!item.Exists()) continue;
            if (item.GetBelow<HudCounter>() is { } counter) _hudCounters?.RemoveCounter(counter);
            item.DestroyNow();
        }
        hudObjects.Clear();
    }

    /// <summary>Shows the buttons that the player has unlocked, and hides the others.</summary>
    public void Refresh()
    {
        foreach (var item in hudObjects)
        {
            if (item.GetBelow<HudElement>() is { } element) item.SetActive(element.GetVisibility());
            item.GetBelow<HudCounter>()?.UpdateShopAccess();
        }
    }

    public void Refresh(SystemEvent systemEvent) => Refresh();

    // ---- Elements. In a template, the counter or button may be a descendant of the root. ----

    public SceneObject? CreateHudButton(SceneObject template, string id, HudButtonData data) => CreatePositionedHudObject(template, id, data);

    public SceneObject? CreateHudCounter(SceneObject template, string id, HudCounterData data, Item item)
    {
        var made = CreatePositionedHudObject(template, id, data);
        if (made?.GetBelow<HudCounter>() is { } counter) _hudCounters?.AddCounter(counter);
        return made;
    }

    public SceneObject? CreatePositionedHudObject(SceneObject template, string id, PositionedHudData data)
    {
        if (GetHudAnchor(data.HudPosition) is not { } anchor) return null;

        var made = template.Clone(anchor.Object);
        made.Broadcast(nameof(HudCounter.SetupFromJSON), data.Json);
        foreach (var part in made.GetAllBelow<UIElement>()) part.Init(_appManager);
        made.GetBelow<HudCounter>()?.Init(_appManager);
        var element = made.GetBelow<HudElement>();
        element?._id = id;
        made.SetActive(element?.GetVisibility() ?? true);
        hudObjects.Add(made);
        made.GetBelow<FocusElement>()?.Open();
        return made;
    }

    public Transform? GetHudAnchor(HudPosition position)
    {
        switch (position)
        {
            case HudPosition.TopLeft: return _topLeftAnchor;
            case HudPosition.TopRight: return _topRightAnchor;
            case HudPosition.LeftMiddle: return _leftMiddleAnchor;
            case HudPosition.RightMiddle: return _rightMiddleAnchor;
            case HudPosition.BottomMiddle: return _bottomMiddleAnchor;
            default:
                Log<Hud>.Error("Unknown hud anchor: {0}", position);
                return null;
        }
    }

    SceneObject? TemplateOf(PositionedHudData data) =>
        data.HudElement is { } id && _appManager.AssetManager.TryGetOriginalPrefab(id, out var template) ? template : null;

    // ---- Destinations of flying items ----

    public HudCounter? GetCounter(string? id) => _hudCounters?.GetCounter(id);

    public Transform GetItemDestination(Item item)
    {
        if (GetCounter(item.Name) is not { } counter) return Transform;
        counter.HintFlyTo();
        return counter.FlyTarget;
    }

    // ---- Visibility ----

    /// <summary>Shows the groups in <paramref name="options"/>, and hides the others.</summary>
    public virtual void SetHudVisibility(HudVisibilityOptions options)
    {
        SetTopVisible((options & HudVisibilityOptions.Top) != 0);
        SetLeftVisible((options & HudVisibilityOptions.Left) != 0);
        SetRightVisible((options & HudVisibilityOptions.Right) != 0);
        SetBottomVisible((options & HudVisibilityOptions.Bottom) != 0);
    }

    public void SetTopVisible(bool isVisible) => SetAnimatorBool("HUDTopVisible", isVisible);

    public void SetLeftVisible(bool isVisible) => SetAnimatorBool("HUDLeftVisible", isVisible);

    public void SetRightVisible(bool isVisible) => SetAnimatorBool("HUDRightVisible", isVisible);

    public void SetBottomVisible(bool isVisible) => SetAnimatorBool("HUDBottomVisible", isVisible);

    public void SetAnimatorBool(string key, bool value)
    {
        if (Animator is { IsOn: true } animator) animator.SetBool(key, value);
    }
}
