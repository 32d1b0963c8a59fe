using Tallowmere.App;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Story;

/// <summary>The left or right side of the story screen: a character and their speech box.</summary>
public sealed class NarrativeElement : UIElement
{
    const float ComingSeconds = 1, GoingSeconds = .5f;

    public Text? Text;
    public Picture? TextBoxSprite;

    /// <summary>The position of the character's face.</summary>
    public Transform CharacterAnchor = null!;

    NarrativeElementParameters? parameters;
    Tween? move;
    bool initialized;

    /// <summary>The character's object; null if there is none.</summary>
    public SceneObject? Character { get; private set; }

    /// <summary>Whether the character is off the screen, or on the way there.</summary>
    public bool Hidden { get; private set; }

    /// <summary>The line that is shown, or the last one that was.</summary>
    public NarrativeElementParameters? Parameters => parameters;

    public bool IsMoving => move is { IsRunning: true };

    public new bool IsInitialized() => initialized;

    NarrativeController _nc => UI.NarrativeController!;

    bool IsLeft => this == _nc.LeftNarrativeElement;

    protected override bool OnInit() => Hidden = true;

    protected override void OnAfterClose()
    {
        base.OnAfterClose();
        Hidden = true;
    }

    public void Init(NarrativeElementParameters parameters, AppManager appManager)
    {
        Init(appManager, _parent);
        Transform.Position = (IsLeft ? _nc.BottomLeftAnchor : _nc.BottomRightAnchor).Position;
        UpdateParameters(parameters, updateCharacter: true, updateText: true);
    }

    public void UpdateParameters(NarrativeElementParameters parameters, bool updateCharacter, bool updateText)
    {
        this.parameters = parameters;
        var speaker = _nc.GetCharacter(parameters.CharacterId);
        if (parameters.DisableScrim) _nc.Scrim?.Hide();
        else _nc.Scrim?.Show();
        if (updateCharacter) UpdateCharacter(speaker?.PrefabPath ?? "");
        if (updateText) UpdateText(speaker?.TextSpritePath ?? "");
        if (updateText && speaker is not null) _appManager.AudioManager.PlaySFX("e_sfx_voice", speaker.VoicePitch);
    }

    void UpdateCharacter(string prefabPath)
    {
        initialized = true;
        Character = Content.Template(prefabPath)?.Clone(CharacterAnchor.Object);
        if (Character is not null) Character.Transform.Position = CharacterAnchor.Position;
    }

    public void UpdateText(string textSpritePath)
    {
        if (Text is null || TextBoxSprite is null) return;
        var key = parameters?.LocKey ?? "";
        Text.Content = _appManager.LocalizationManager.Localize(key, LocPackage.Narrative);
        TextBoxSprite.Sprite = Sprite.At(textSpritePath);
    }

    public Tween Show()
    {
        Hidden = false;
        return Move(IsLeft ? _nc.TopLeftAnchor : _nc.TopRightAnchor, ComingSeconds);
    }

    public Tween Hide()
    {
        Hidden = true;
        return Move(IsLeft ? _nc.BottomLeftAnchor : _nc.BottomRightAnchor, GoingSeconds);
    }

    /// <summary>Moves the character and the speech box. Stops an earlier move, whose completion callback is then never called.</summary>
    Tween Move(Transform anchor, float seconds)
    {
        move?.Kill();
        return move = Transform.MoveTo(anchor.Position, seconds).Ease(Ease.InOutSine);
    }

    public void DestroyCharacter()
    {
        Character.OrNull()?.Destroy();
        (Character, initialized) = (null, false);
    }
}
