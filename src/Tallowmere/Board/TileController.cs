using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App.Audio;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>Shows one tile of the board: its letter and points, whether it is selected, and its animations.</summary>
public sealed partial class TileController : BaseActionController, ITileView
{
    public enum ColorState { DEFAULT, VALID, INVALID }

    public enum EffectAnimationType { None, ScoreMultiplier, LetterReplacement }

    /// <summary>The notes of a word's letters in semitones above the first: F G A C D F. Further letters repeat the last note.</summary>
    static readonly int[] letterNotes = [0, 2, 4, 7, 9, 12];

    // The settings of a special tile overwrite the public fields.
    public string? actionName;
    public string? dragActionName;
    public bool gravity;
    public bool isSelected;
    public TileObject? tileObject;
    public SceneObject? WildcardHighlight;

    [Cloned] internal bool _isLetter;
    [Cloned] internal Picture? _image, _labelImage, _multiplier;
    [Cloned] internal Text? _text;
    [Cloned] internal SceneObject? _gravityAnimationContainer, _multiplierContainer, _multiplierVFXContainer, _dynamicContainer, _chosen;

    /// <summary>
    /// All pictures of the tile except for its letter. Animations move them, while the tile itself keeps the position on which rules and lines depend.
    /// </summary>
    [Cloned] internal SceneObject? _body;

    /// <summary>Shows the previous look of the tile over the present one.</summary>
    [Cloned] internal LastLook? _lastLook;

    /// <summary>The parent of the multiplier's badge, at the tile's upper left corner. It is moved to the letter layer together with the letter.</summary>
    [Cloned] internal SceneObject? _badgePlace;
    [Cloned] internal SoundEffect? _chosenSound;
    [Cloned] internal Sprite[] _multiplierSprites = [];
    [Cloned] internal LetterImageDictionary? _normalDictionary, _highlightedDictionary;
    [Cloned] internal PrefabListController? _pointImageListController;
    [Cloned] internal float _powerupAnimationDuration = 1;

    TilesetController? tsc;
    GameState? gs;
    LetterImageDictionary? currentLetterImageDictionary;
    ColorState lastColorState;
    Transform? letterLayer;
    Vector3 lastPlace;
    bool isWildcard, isListening;

    string? ITileView.actionName => actionName;
    string? ITileView.dragActionName => dragActionName;
    bool ITileView.gravity => gravity;
    TileObject? ITileView.tileObject => tileObject;

    public bool IsLetter => _isLetter;
    public Text? TextLabel => _text;
    public LetterImageDictionary? CurrentLetterImageDictionary => currentLetterImageDictionary ?? _normalDictionary;

    // ---- Set-up ----

    public void Setup(TilesetController tsc, GameState gs)
    {
        (this.tsc, this.gs) = (tsc, gs);
        if (_multiplierContainer is null) return;
        Events.Subscribe(SystemEventType.OnGridScrolled, OnGridChanged);
        Events.Subscribe(SystemEventType.OnGridSetup, OnGridChanged);
        isListening = true;
    }

    public void addTileObject(TileObject t)
    {
        tileObject = t;
        _text ??= Object.GetBelow<Text>();
        SetCharacter(t.GetCharacter());
        recolor(ColorState.DEFAULT);
    }

    public void SetupFromJSON(string json) => FieldJson.Overwrite(this, json);

    public void SetWildcard(bool wildcard) => isWildcard = wildcard;

    public void ToggleWildcard(bool on)
    {
        if (isWildcard) WildcardHighlight?.SetActive(on);
    }

    /// <summary>Resizes the tile to the cells of the board, and its letter with it.</summary>
    public void Fit(float size)
    {
        if (_text.Exists()) _text.Size *= size / Transform.Size.X;
        if (_badgePlace is not null) _badgePlace.Transform.LocalScale = new(size / DefaultSize);
        Transform.Size = new(size);
    }

    /// <summary>Moves the letter and the badge to a layer in front of all tiles. They keep following the tile.</summary>
    public void ReparentLetter(Transform newParent)
    {
        letterLayer = newParent;
        if (_text is { Object.IsActiveSelf: true }) _text.Transform.SetParent(newParent);
        _badgePlace?.Transform.SetParent(newParent);
        _dynamicContainer?.Transform.SetParent(newParent);
        FitDynamicContainer();
        lastPlace = Transform.LocalPosition;
    }

    public void ToggleVisible(bool visible)
    {
        Object.SetActive(visible);
        if (IsInLetterLayer(_text?.Object)) _text!.Object.SetActive(visible);
        if (IsInLetterLayer(_badgePlace)) _badgePlace!.SetActive(visible);
        _dynamicContainer?.SetActive(visible);
        if (visible) FitDynamicContainer();
    }

    /// <summary>
    /// Resizes <see cref="_dynamicContainer"/> to the tile's size. In the letter layer the container is no child of the tile, so its anchors do not do
    /// that.
    /// </summary>
    void FitDynamicContainer()
    {
        if (IsInLetterLayer(_dynamicContainer)) _dynamicContainer!.Transform.Size = Transform.Size;
    }

    protected override void OnCreated()
    {
        if (_gravityAnimationContainer is not null) originalGravityContainerLocalPosition = _gravityAnimationContainer.Transform.LocalPosition;
        lastPlace = Transform.LocalPosition;
    }

    protected override void OnUpdate()
    {
        var moved = Transform.LocalPosition - lastPlace;
        if (moved == Vector3.Zero) return;
        lastPlace = Transform.LocalPosition;
        if (IsInLetterLayer(_text?.Object)) _text!.Transform.LocalPosition += moved;
        if (IsInLetterLayer(_badgePlace)) _badgePlace!.Transform.LocalPosition += moved;
        if (IsInLetterLayer(_dynamicContainer)) _dynamicContainer!.Transform.LocalPosition += moved;
    }

    protected override void OnDestroyed()
    {
        if (isListening)
        {
            Events.Unsubscribe(SystemEventType.OnGridScrolled, OnGridChanged);
            Events.Unsubscribe(SystemEventType.OnGridSetup, OnGridChanged);
        }
        EndAnimations();
    }

    void OnGridChanged(SystemEvent systemEvent)
    {
        if (systemEvent.Data is GameGridController grid && tileObject is not null)
            _multiplierVFXContainer?.SetActive(grid.GetIsTileVisible(tileObject.X, tileObject.Y));
    }

    static SystemEventManager Events => App.AppManager.singleton.SystemEventManager;

    /// <summary>Whether a part of the tile lies in the letter layer.</summary>
    bool IsInLetterLayer(SceneObject? part) => letterLayer is not null && part.Exists() && part.Transform.Parent == letterLayer;

    // ---- Letter, points and looks ----

    public void SetCharacter(string character)
    {
        if (_text.Exists()) _text.Content = character;
        ShowLetterImage();
        ShowPoints();
    }

    void ShowLetterImage()
    {
        if (_labelImage is null || CurrentLetterImageDictionary is not { } pictures) return;
        _labelImage.Sprite = pictures.GetSprite(tileObject?.GetCharacter());
        _labelImage.Transform.Size = _labelImage.Sprite?.Size ?? Vector2.Zero;
    }

    void ShowPoints()
    {
        if (_pointImageListController is null || tileObject is null || tsc is null) return;
        _pointImageListController.ClearList();
        var points = tileObject.GetCalculatedScore();
        if (tsc.disableTileLetterPoints || points == 1 && tsc.disableOneScoreLetterPoints || CurrentLetterImageDictionary is not { } digits) return;
        var sprites = digits.GetNumberAsSprites(points);
        for (var i = 0; i < sprites.Length; i++)
        {
            var picture = _pointImageListController.GetOrMake<Picture>(i);
            picture.Sprite = sprites[i];
            picture.Object.SetActive(true);
        }
    }

    public void recolor(ColorState state)
    {
        if (tileObject is not { IsLettertile: true } || tsc is null) return;
        try
        {
            lastColorState = state;
            var plain = _multiplierContainer is { IsActiveSelf: true } ? tsc.Multiplied : tsc.Default;
            var look = state switch { ColorState.VALID => tsc.Valid, ColorState.INVALID => tsc.Invalid, _ => plain };
            currentLetterImageDictionary = state == ColorState.DEFAULT ? _normalDictionary : _highlightedDictionary;
            _image!.Sprite = look.Sprite;
            if (_text.Exists()) (_text.Tint, _text.Font) = (look.Color, look.Font);
            ShowLetterImage();
            ShowPoints();
        }
        catch (Exception failure)
        {
            Log<TileController>.Error($"Exception caught trying to recolor {tileObject.GetCharacter()} to {state}\n{failure.Message}");
        }
    }

    public void isValid() => recolor(ColorState.VALID);

    public void isInvalid() => recolor(ColorState.INVALID);

    /// <summary>Updates the tile's look and sound. Called when the tile has joined the selection or left it.</summary>
    public void toggleSelected()
    {
        isSelected = !isSelected;
        recolor(isSelected ? ColorState.INVALID : ColorState.DEFAULT);
        if (isSelected && _chosenSound is not null) _chosenSound._basePitch = AudioManager.NoteToPitch(1, AudioManager.GetSemiToneForIndex(GameState.GetGameState().selected.Count - 1, letterNotes));
        _chosen?.SetActive(isSelected);
    }

    // ---- Analytics ----

    public override string?[]? GetActionSuccessStatsCountParams(Rule rule)
    {
        if (!rule.effect!.statements.Exists(static statement => statement is ParsedObject.Effect { command.method: "toggleSelect" })) return null;
        var genus = "";
        try
        {
            genus = JsonUtils.SerializeAsString(new Dictionary<string, object?>
            {
                ["tile"] = tileObject!.GetCharacter(),
                ["coord"] = FormattableString.Invariant($"[{tileObject.X},{tileObject.Y}]"),
                ["score"] = tileObject.score,
                ["scoreMultiplier"] = tileObject.scoreMultiplier,
                ["selected"] = isSelected,
            });
        }
        catch (Exception failure) { Log<TileController>.Error($"Failed to serialize genus for tile controller succes tracking: {failure.Message}"); }
        return ["", "", "", genus];
    }
}
