using System.Numerics;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>The ribbon above the board. It shows the selected letters, or what the level is about while none are selected.</summary>
public sealed class WordRibbon : Component
{
    const float ShakeSeconds = .32f, ShakeWidth = 8;

    /// <summary>The delay before a refused word falls, in seconds.</summary>
    const float FallsAfter = .2f;
    const float FallSeconds = .18f;
    /// <summary>How far a refused word falls, in units.</summary>
    const float FallDepth = 26;

    [Cloned] internal Text _goal = null!, _word = null!, _worth = null!;

    /// <summary>Shows a refused word while it falls.</summary>
    [Cloned] internal Text _refused = null!;

    bool counts;
    Tween? worthTween;

    /// <summary>The objects that show the word and its points.</summary>
    public Transform WordPlace => _word.Transform;

    public Transform WorthPlace => _worth.Transform;

    public void Setup(Level level)
    {
        ShowGoal(level.levelName ?? "");
        _worth.Transform.LocalScale = Vector3.Zero;
        _refused.Object.SetActive(false);
        counts = false;
    }

    /// <summary>Replaces the text that is shown while no letters are selected. An urgent text is darker.</summary>
    internal void ShowGoal(string text, bool isUrgent = false) =>
        (_goal.Content, _goal.Tint) = (text, (isUrgent ? Theme.LitBrown : Theme.FaintBrown).WithAlpha(_goal.Tint.A));

    /// <summary>Colours the word by whether it is valid, was counted before or is not a word yet. Only a valid word shows its points.</summary>
    public void Show(bool isWord, bool hasCounted)
    {
        _word.Tint = isWord ? Theme.InkBrown : hasCounted ? Theme.FaintBrown.WithAlpha(.55f) : Theme.FaintBrown;
        var isEmpty = _word.Content.Length == 0;
        _goal.Object.SetActive(isEmpty);
        if (!isEmpty) _refused.Object.SetActive(false);
        if (isWord != counts) ShowWorth(isWord, isEmpty);
    }

    /// <summary>Fades in the level's text again, after an accepted word has left the ribbon.</summary>
    public void ShowGoalAgain() => FadeInGoal(after: .2f);

    /// <summary>Shakes the ribbon, and lets the refused word fall out of it.</summary>
    public void Refuse()
    {
        ShakeSideways(Transform);
        var falling = _refused.Transform;
        Scene.Tweens.Kill(_refused);
        Scene.Tweens.Kill(falling);
        (_refused.Content, _refused.Tint, falling.AnchoredPosition) = (_word.Content, Theme.FaintBrown, _word.Transform.AnchoredPosition);
        _refused.Object.SetActive(true);
        falling.MoveLocalTo(falling.LocalPosition - new Vector3(0, FallDepth, 0), FallSeconds).Ease(Ease.InQuad).After(FallsAfter);
        _refused.FadeTo(0, FallSeconds).Ease(Ease.InQuad).After(FallsAfter);
        FadeInGoal(after: .3f);
    }

    /// <summary>Shakes an object sideways, twice.</summary>
    internal static void ShakeSideways(Transform item) =>
        item.SwingPosition(ShakeSeconds, static share => new(ShakeWidth * MathF.Sin(share * 2 * MathF.Tau) * (1 - .4f * share), 0, 0));

    void FadeInGoal(float after)
    {
        Scene.Tweens.Kill(_goal);
        _goal.Tint = _goal.Tint.WithAlpha(0);
        _goal.FadeTo(1, Theme.Usual).After(after);
    }

    /// <summary>
    /// Animates the points: they grow when the letters become a word, and shrink when another letter spoils it. If the ribbon is empty, they disappear at
    /// once.
    /// </summary>
    void ShowWorth(bool isWord, bool isEmpty)
    {
        counts = isWord;
        worthTween?.Kill();
        var chip = _worth.Transform;
        chip.LocalScale = isWord ? new(.6f) : isEmpty ? Vector3.Zero : chip.LocalScale;
        if (isWord) worthTween = chip.ScaleTo(Vector3.One, Theme.Quick).Ease(Ease.OutBack);
        else if (!isEmpty) worthTween = chip.ScaleTo(Vector3.Zero, .08f).Ease(Ease.Linear);
    }
}
