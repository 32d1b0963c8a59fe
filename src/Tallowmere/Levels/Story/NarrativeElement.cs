using Tallowmere.App;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Story;

/// <summary>One side of a story: whoever stands there, and what they say.</summary>
public sealed class NarrativeElement : UIElement
{
    const float ComingSeconds = 1, GoingSeconds = .5f;

    public Text? Text;
    public Picture? TextBoxSprite;

    /// <summary>Where the face of whoever speaks is.</summary>
    public Transform CharacterAnchor = null!;

    NarrativeElementParameters? parameters;
    Tween? move;
    bool initialized;

    /// <summary>Whoever stands here now.</summary>
    public SceneObject? Character { get; private set; }

    /// <summary>Whether nobody is there, or about to leave.</summary>
    public bool Hidden { get; private set; }

    /// <summary>The line that is shown, or was last.</summary>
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

    /// <summary>Of two moves the later one counts, and what was to follow the earlier one does not.</summary>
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
