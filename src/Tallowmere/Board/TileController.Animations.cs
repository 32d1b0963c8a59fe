using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.Util;
using Tallowmere.Util.Effects;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Board;

/// <summary>The animations of a tile: its falls and removal, nudges, power-ups and hints.</summary>
public sealed partial class TileController
{
    static readonly Vector3 nudge = new(.2f);

    /// <summary>
    /// The direction, in degrees, in which the next new letter hops before it flies to its tile. Shared by all tiles, so that letters hop in different
    /// directions.
    /// </summary>
    static float lastTileDooberAngle;

    readonly List<TempCustomVFXContainer> customVFXContainers = [];
    Tween? dynamicContainerTweener, currentPositionTweener;
    Vector3 originalGravityContainerLocalPosition;
    bool willBeDestroyed;

    /// <summary>The parent of flying effects, which is in front of the whole screen.</summary>
    SceneObject Viewport => App.AppManager.singleton.UIManager.OverlayViewport?.Object ?? Object.Parent!;

    /// <summary>The layer of the level's screen that plays short animations; null for a board without a screen.</summary>
    static LevelMoments? Moments => App.AppManager.singleton.UIManager?.GameScreenController.OrNull()?._moments;

    // ---- Moving and leaving ----

    public void OnTilePositionChanged(Vector3 newPos)
    {
        currentPositionTweener?.Kill();
        var moved = newPos - Transform.LocalPosition;
        Transform.LocalPosition = newPos;
        if (_gravityAnimationContainer is not { } falling) return;
        falling.Transform.LocalPosition -= moved;   // stays where it was seen, and falls from there
        currentPositionTweener = falling.Transform.MoveLocalTo(originalGravityContainerLocalPosition, 1).Ease(Ease.Linear)
            .OnComplete(() => Transform.LocalPosition = newPos);
    }

    public void pop()
    {
        willBeDestroyed = true;
        Removed?.Invoke();
        Transform.ShakeRotation(.2f, 10);
        Transform.ShakePosition(.25f, 10).OnComplete(() =>
        {
            if (_text.Exists()) _text.Object.Destroy();
            _badgePlace?.Destroy();
            _dynamicContainer?.Destroy();
            dynamicContainerTweener?.Complete();
            dynamicContainerTweener = null;
            Object.Destroy();
        });
    }

    /// <summary>Nudges the tile. Called when the rules have accepted an action on it.</summary>
    public void actionSuccess()
    {
        var part = _dynamicContainer is { IsActiveSelf: true } ? _dynamicContainer.Transform : _text.OrNull()?.Transform;
        if (part is not null) dynamicContainerTweener ??= Nudge(part);
        Nudge(Transform).OnComplete(() =>
        {
            dynamicContainerTweener = null;
            if (willBeDestroyed) return;
            Transform.ScaleTo(Vector3.One, .5f);
            part?.ScaleTo(Vector3.One, .5f);
        });
    }

    /// <summary>Stops the nudge at once, because the player's word was refused.</summary>
    public void StopNudge()
    {
        if (willBeDestroyed) return;
        Scene.Tweens.Kill(Transform);
        Transform.LocalScale = Vector3.One;
        dynamicContainerTweener = null;
    }

    public void gameOver((int, bool, bool) parameters) => _multiplierVFXContainer?.SetActive(false);

    static Tween Nudge(Transform item) => item.PunchScale(nudge, .25f, vibrato: 2, elasticity: .1f);

    // ---- Power-ups ----

    /// <summary>Animates the tile's new letter, which flies here from <paramref name="sourceGO"/> and then replaces the old one.</summary>
    public void OnTileReplaced(SceneObject sourceGO)
    {
        if (tsc?.TryGetPFX("tileDoober", out var template) != true)
        {
            Log<TileController>.Error("No 'tileDoober' prefab available for score multiplier");
            SetCharacter(tileObject!.GetCharacter());
            return;
        }
        var effects = Begin();
        var (from, to) = (sourceGO.Transform.Position, Transform.Position);
        var letter = effects.Add(Place(template!, from));
        if (letter.GetBelow<Text>() is { } label) label.Content = tileObject!.GetCharacter();
        letter.Transform.Size = Transform.Size;

        var (sin, cos) = MathF.SinCos(lastTileDooberAngle * MathF.PI / 180);
        lastTileDooberAngle += 50;
        var hop = from + new Vector3(.8f * cos, .8f * sin, 0);
        effects.Add(new Sequence(this))
            .Append(letter.Transform.MoveTo(hop, .35f).OnUpdate(Hill(letter, _powerupAnimationDuration, .2f)))
            .AppendInterval(.25f)
            .Append(letter.Transform.MoveTo(to, _powerupAnimationDuration).Ease(Ease.InOutQuad).OnUpdate(Hill(letter, _powerupAnimationDuration, .5f)))
            .AppendCallback(() =>
            {
                Flash("blast", to, 1);
                letter.SetActive(false);
                SetCharacter(tileObject!.GetCharacter());
            })
            .Join(Nudge(Transform))
            .AppendInterval(.5f)
            .AppendCallback(() => Flash("tileGlowLoop", to, 4))
            .OnComplete(() => End(effects));
    }

    /// <summary>Animates a new score multiplier: a firefly flies here from <paramref name="sourceGO"/>, and the tile then shows the multiplier's badge.</summary>
    public void OnScoreMultiplierAdded(SceneObject sourceGO)
    {
        if (!CheckCanDoPowerupAnimation(EffectAnimationType.ScoreMultiplier))
        {
            Log<TileController>.Error(FormattableString.Invariant($"No sprite available in TileController to represent a score multiplier of {tileObject!.scoreMultiplier}"));
            ShowPoints();
            return;
        }
        if (tsc?.TryGetPFX("firefly", out var template) != true)
        {
            Log<TileController>.Error("No 'firefly' prefab available for score multiplier");
            ShowBadge();
            return;
        }
        Moments?.TiltFlask(sourceGO);
        var effects = Begin();
        var (from, to) = (sourceGO.Transform.Position, Transform.Position);
        var firefly = effects.Add(Place(template!, from));
        var side = SharedRandom.Generator.NextSingle() > .5f ? 1 : -1;
        effects.Add(new Sequence(this))
            .Append(firefly.Transform.CurveTo(to, from + new Vector3(side, 0, 0), from + new Vector3(3 * side, 0, 0), _powerupAnimationDuration).OnUpdate(Heading(firefly)))
            .AppendCallback(() =>
            {
                Flash("blast", to, 1);
                if (firefly.GetBelow<Picture>() is { } body) body.Enabled = false;
                foreach (var particles in firefly.GetAllBelow<Particles>()) particles.Stop();
                Moments?.Multiply(this);
                ShowBadge();
            })
            .Join(Nudge(Transform))
            .AppendInterval(1.5f)
            .OnComplete(() => End(effects));
    }

    public bool CheckCanDoPowerupAnimation(EffectAnimationType type) => type switch
    {
        EffectAnimationType.LetterReplacement => true,
        EffectAnimationType.ScoreMultiplier => BadgeIndex is >= 0 and var index && index < _multiplierSprites.Length,
        _ => false,
    };

    int BadgeIndex => (int)(tileObject!.scoreMultiplier - 2);

    void ShowBadge()
    {
        _multiplierContainer?.SetActive(true);
        if (_multiplier is not null) _multiplier.Sprite = _multiplierSprites[BadgeIndex];
        recolor(lastColorState);
    }

    // ---- Hints and effects that rules ask for ----

    /// <summary>
    /// Lights the tile up as a letter of a hint, whose place in the word is <paramref name="index"/>, from 0. If there is a source, a light flies here
    /// from it first.
    /// </summary>
    public void sparkle(int index, SceneObject? sourceGO)
    {
        if (tsc?.TryGetPFX("hintFX", out var template) != true) return;
        var hint = index == 0 ? Moments?.BeginHint() : Moments?.Hint;
        var effects = Begin();
        var hasSource = sourceGO.Exists();
        var sequence = effects.Add(new Sequence(this)).AppendInterval(index * (hasSource ? 1.03f : .33f));
        if (hasSource && tsc.TryGetPFX("fairyTrail", out var trailTemplate))
        {
            var (from, to) = (sourceGO!.Transform.Position, Transform.Position);
            var trail = effects.Add(Place(trailTemplate, from));
            trail.SetActive(false);
            var way = new Vector2(to.X - from.X, to.Y - from.Y);
            var aside = (way == Vector2.Zero ? way : Vector2.Normalize(way) * 2).Rotate(index % 2 == 0 ? 50 : -50);
            sequence.AppendCallback(() => trail.SetActive(true))
                .Append(trail.Transform.CurveTo(to, from + new Vector3(aside, 0), to, .7f));
        }
        sequence.AppendCallback(() =>
        {
            if (hint is { IsEnding: true }) return;   // a word was spelled, or another hint was asked for meanwhile
            App.AppManager.singleton.AudioManager.PlaySFX("e_sfx_hint_ping");
            var light = template!.Clone(Object).Transform;
            light.Size = Transform.Size;
            light.Position = Transform.Position;
            hint?.Add(this, light.Object);
        });
        if (hasSource) sequence.AppendInterval(2);
        sequence.OnComplete(() => End(effects));
    }

    public void PlayTileVFX(string prefabId)
    {
        if (tsc?.spawnPFX(prefabId, Object)?.GetBelow<Particles>() is { AtEnd: ParticleEnd.Nothing } particles) particles.AtEnd = ParticleEnd.Destroy;
    }

    // ---- Shared parts ----

    TempCustomVFXContainer Begin()
    {
        var effects = new TempCustomVFXContainer();
        customVFXContainers.Add(effects);
        return effects;
    }

    void End(TempCustomVFXContainer effects)
    {
        if (customVFXContainers.Remove(effects)) effects.Kill();
    }

    void EndAnimations()
    {
        foreach (var effects in customVFXContainers) effects.Kill();
        customVFXContainers.Clear();
        currentPositionTweener?.Kill();
    }

    SceneObject Place(SceneObject template, Vector3 world)
    {
        var copy = template.Clone(Viewport);
        copy.Transform.Position = world;
        return copy;
    }

    void Flash(string effect, Vector3 world, float seconds)
    {
        if (tsc!.TryGetPFX(effect, out var template)) Place(template, world).Destroy(afterSeconds: seconds);
    }

    /// <summary>Returns a callback that enlarges a flying object until halfway and then shrinks it, as if it came towards the player.</summary>
    static Action Hill(SceneObject flying, float seconds, float height)
    {
        var elapsed = 0f;
        return () =>
        {
            elapsed += Scene.Current.Clock.Delta;
            var size = 1 + height * MathF.Sin(Math.Min(1, elapsed / seconds) * MathF.PI);
            flying.Transform.LocalScale = new(size, size, 1);
        };
    }

    /// <summary>Returns a callback that turns a flying object in the direction of its flight.</summary>
    static Action Heading(SceneObject flying)
    {
        var before = flying.Transform.Position;
        return () =>
        {
            var way = flying.Transform.Position - before;
            before = flying.Transform.Position;
            if (way != Vector3.Zero) flying.Transform.LocalAngle = MathF.Atan2(way.Y, way.X) * 180 / MathF.PI - 90;
        };
    }
}
