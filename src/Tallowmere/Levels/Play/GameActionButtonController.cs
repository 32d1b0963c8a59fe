/*
 * Links a button to the rules: a click submits actionName with this object as the caller, and
 * OnUpdate polls whether the selection is a valid word. Only when that answer changes does it
 * restyle the button, by tint or by sprite, and exchange its click sound. Subclasses hook in
 * through OnStart and OnClick.
 */
using System.Globalization;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>A button that submits a user action, and shows whether the selected letters are a valid word.</summary>
public class GameActionButtonController : Component
{
    public enum recolorType { TINT, SWAP, NONE }

    /// <summary>The user action that a click submits.</summary>
    public string actionName = "";
    public recolorType type = recolorType.NONE;
    public string invalidColorHex = "", validColorHex = "";
    public Sprite? validSprite, invalidSprite;
    public string validSfxId = "", invalidSfxId = "";

    protected UIButton? button { get; private set; }
    /// <summary>
    /// The validity that the button last displayed; null at first, so that the first update applies
    /// a style either way.
    /// </summary>
    bool? shown;

    protected override void OnCreated()
    {
        button = Object.Get<UIButton>();
        OnStart();
    }

    /// <summary>
    /// Runs after the button has been looked up, so overrides can use it, though it may be null.
    /// </summary>
    protected virtual void OnStart() { }

    protected override void OnUpdate()
    {
        var isValid = GameState.GetGameState().getValid();
        // With NONE the sounds are not exchanged either.
        if (type == recolorType.NONE || isValid == shown) return;
        shown = isValid;
        if (type == recolorType.TINT) Recolor(isValid ? validColorHex : invalidColorHex);
        else if (Object.Get<Picture>() is { } picture) picture.Sprite = isValid ? validSprite : invalidSprite;
        if (button is not null) button.SfxEtid = isValid ? validSfxId : invalidSfxId;
    }

    /// <summary>
    /// Takes six hex digits, with or without "#": "#FF8000" gives 1, 128/255 (about 0.5) and 0.
    /// Other lengths throw, so TINT needs both colour fields filled in.
    /// </summary>
    void Recolor(string hex)
    {
        var digits = hex.Replace("#", "");
        if (digits.Length != 6) throw new ArgumentException("Hex Color definition must be 6 characters");
        var color = new Color(Part(0), Part(2), Part(4));
        if (button is not null) button.Looks = button.Looks with { Normal = color, Pressed = color, Highlighted = color };

        float Part(int at) => int.Parse(digits.AsSpan(at, 2), NumberStyles.HexNumber, CultureInfo.InvariantCulture) / 255f;
    }

    public virtual void OnClick()
    {
        AppManager.data.countCall(StatsCommon.UI, "gameaction_click", Object.Name, actionName);
        AppManager.singleton.InGameManager.submitAction(actionName, Object);
    }

    /// <summary>Shakes the button. Called when the action was not possible.</summary>
    public void actionFailed()
    {
        EngineLog.Warning($"actionFailed {actionName}");
        // The button is disabled while it shakes, so further failures in that time do not start a
        // second shake.
        if (button is null || !button.Interactable) return;
        button.Interactable = false;
        Transform.ShakeRotation(.5f, 5);
        Transform.ShakeScale(.5f, .5f).OnComplete(() => button.Interactable = true);
    }
}
