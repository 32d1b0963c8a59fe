using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.App.Tutorial;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Levels.Chapters;

/// <summary>The button of a chapter's page, which opens the chapter or buys it.</summary>
public sealed class EventButtonController : Component
{
    public ItemIconLabel? CostButtonLabel;
    public StateSwitch? StateSwitch;
    public FocusElement? FocusElement;

    GameEvent? gameEvent;
    AppManager app = AppManager.singleton;
    IReadOnlyList<RequirementData>? requirements;
    Action? callback;
    EventPageState state;

    /// <summary>Shows the button for a chapter in a state.</summary>
    /// <param name="app">The application.</param>
    /// <param name="gameEvent">The chapter.</param>
    /// <param name="state">The state of the chapter, which decides what a press does.</param>
    /// <param name="requirements">The price of the chapter; null unless it is for sale.</param>
    /// <param name="callback">Called when the player has bought the chapter.</param>
    public void SetupButton(AppManager app, GameEvent gameEvent, EventPageState state, IReadOnlyList<RequirementData>? requirements, Action? callback)
    {
        this.app = app;
        this.gameEvent = gameEvent;
        this.state = state;
        this.requirements = requirements;
        this.callback = callback;
        if (state == EventPageState.CanAfford && requirements is [var price, ..] && ItemExtensions.TryParse(price.CheckSubject, out var item))
            CostButtonLabel.OrNull()?.Setup(item, price.CheckAmount);
        if (FocusElement is { ElementId: { } id } element) app.FocusElementManager.Register(id, element);
        UIUtils.SafeSetState(StateSwitch, state.ToString());
    }

    public void OnClick()
    {
        if (state == EventPageState.CanAfford && requirements is not null) Buy();
        else if (state == EventPageState.Active) Enter();
    }

    void Buy()
    {
        if (!app.RequirementManager.CheckRequirements(requirements))   // the player may have spent the money in the shop, which can be opened from this screen
        {
            app.UIManager.ShowCannotAfford(Object);
            return;
        }
        state = EventPageState.Inactive;   // until the callback sets the new state, so that nobody pays twice
        app.RequirementManager.ConsumeRequirements(requirements);
        gameEvent!.SetEventPurchased(true);
        callback?.Invoke();
    }

    void Enter()
    {
        var ui = app.UIManager;
        ui.LevelMenuController!.SetupFromEvent(gameEvent!);
        ui.TransitionBothScreens(ui.LevelMenuController, ui.EventCoordinationController, UIManager.AnchorPositions.RIGHT);
        AppManager.data.countCall(StatsCommon.UI, "event_open", gameEvent!.eTID);
    }

    /// <summary>Unregisters the button, so that tutorials no longer point at it.</summary>
    public void CleanUpFocusElements()
    {
        if (FocusElement is { ElementId: { } id } element) app.FocusElementManager.UnRegister(id, element);
    }

    protected override void OnDestroyed() => CleanUpFocusElements();
}
