using System.Collections;
using System.Numerics;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.Util.Effects;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Elements;

/// <summary>A short text that appears where something happened, and disappears by itself.</summary>
public sealed class BasicFlyoutTextController : Component, IAnimatorStateChangeListener
{
    /// <summary>How much wider than the text its box is.</summary>
    const float Margin = 40;

    /// <summary>How much higher than the text the background is, which has soft edges.</summary>
    const float GroundMargin = 80;

    [Cloned] internal Text? _text;
    [Cloned] internal Transform? _bgRect;
    [Cloned] internal bool _destroyOnComplete;
    Action<BasicFlyoutTextController>? onComplete;
    (LevelMoments Level, Notice Shown)? notice;

    public FlyoutGroup Group { get; private set; }

    /// <summary>Shows the text as a <see cref="Notice"/> above the level's board, instead of in this object.</summary>
    internal void ShowIn(LevelMoments level)
    {
        notice = (level, level.Tell(_text?.Content ?? "", Transform.Position));
        _text?.Enabled = false;
        _bgRect?.Object.Get<Picture>()?.Enabled = false;
    }

    /// <summary>Adds an icon and a sound to the text. Has an effect only in levels.</summary>
    /// <param name="icon">The icon beside the text.</param>
    /// <param name="sound">The id of a sound that is played with the text; null for none.</param>
    internal void SetIcon(string icon, string? sound = null)
    {
        if (notice is var (_, shown)) (shown.Sign, shown.Sound) = (icon, sound);
    }

    /// <summary>Gives the text the icon and sound of the spellbook. In a level, the notice also flies to the spellbook's button.</summary>
    internal void UseSpellbookIcon()
    {
        SetIcon("book", "e_sfx_flip_page");
        if (notice is var (level, shown)) level.FlyToSpellbook(shown);
    }

    public void Setup(string text, Action<BasicFlyoutTextController>? onComplete, FlyoutGroup group)
    {
        UIUtils.SafeSetText(_text, text);
        (this.onComplete, Group) = (onComplete, group);
        StartRoutine(FitToText());
    }

    /// <summary>Resizes the background to the text, and moves the text horizontally until it lies within its parent.</summary>
    IEnumerator FitToText()
    {
        yield return Wait.EndOfFrame;   // the text has its position and size by then
        if (!_text.Exists()) yield break;
        BalanceLines(_text);
        var width = _text.DrawnSize.X + Margin;
        if (_bgRect.Exists()) _bgRect.Size = new(width * 1.2f, _text.DrawnSize.Y + GroundMargin);   // a long text takes several lines
        if (Transform.Parent is not { } around) yield break;
        var half = Vector3.TransformNormal(new(width, 0, 0), Transform.ToWorld).X / 2;   // not measured, because the text's scale is still being animated
        var x = Transform.Position.X;
        Transform.Position += new Vector3(around.GetWorldRect().OffsetToFit(x - half, x + half), 0, 0);
    }

    /// <summary>Narrows a text of several lines so that all lines are about equally long, instead of leaving a single word in the last one.</summary>
    static void BalanceLines(Text text)
    {
        const float slack = 1.15f;   // lines can only break between words
        var (whole, room) = (text.PreferredSize.X, text.Transform.Size);
        if (whole > room.X) text.Transform.Size = room with { X = Math.Min(room.X, whole / MathF.Ceiling(whole / room.X) * slack) };
    }

    public void OnStateEnter(AnimationStateInfo stateInfo, int layerIndex)
    {
        if (stateInfo.Is("Exit")) Complete();
    }

    public void OnStateExit(AnimationStateInfo stateInfo, int layerIndex)
    {
        if (stateInfo.Is("Show")) Complete();
    }

    protected override void OnDestroyed() => onComplete = null;

    void Complete()
    {
        var callback = onComplete;
        onComplete = null;   // both state changes call this method
        callback?.Invoke(this);
        if (_destroyOnComplete) Object.Destroy();
    }
}
