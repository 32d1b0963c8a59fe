using System.Collections;
using System.Numerics;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.Util.Effects;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Elements;

/// <summary>A short text that comes up where something happened, and goes again by itself.</summary>
public sealed class BasicFlyoutTextController : Component, IAnimatorStateChangeListener
{
    const float Margin = 40, GroundMargin = 80;   // the ground is soft at its edges

    [Cloned] internal Text? _text;
    [Cloned] internal Transform? _bgRect;
    [Cloned] internal bool _destroyOnComplete;
    Action<BasicFlyoutTextController>? onComplete;
    (LevelMoments Level, Notice Shown)? notice;

    public FlyoutGroup Group { get; private set; }

    /// <summary>Lets a level show the text in its sky, instead of here.</summary>
    internal void ShowIn(LevelMoments level)
    {
        notice = (level, level.Tell(_text?.Content ?? "", Transform.Position));
        _text?.Enabled = false;
        _bgRect?.Object.Get<Picture>()?.Enabled = false;
    }

    /// <summary>Says what the text is about. Only levels show that.</summary>
    /// <param name="icon">The icon beside the text.</param>
    /// <param name="sound">A sound that is heard with it.</param>
    internal void About(string icon, string? sound = null)
    {
        if (notice is var (_, shown)) (shown.Sign, shown.Sound) = (icon, sound);
    }

    /// <summary>Says that the text is about something new in the spellbook. In a level it flies there.</summary>
    internal void AboutSpellbook()
    {
        About("book", "e_sfx_flip_page");
        if (notice is var (level, shown)) level.LeadToBook(shown);
    }

    public void Setup(string text, Action<BasicFlyoutTextController>? onComplete, FlyoutGroup group)
    {
        UIUtils.SafeSetText(_text, text);
        (this.onComplete, Group) = (onComplete, group);
        StartRoutine(Fit());
    }

    /// <summary>Gives the ground the text's size, and moves into the parent sideways.</summary>
    IEnumerator Fit()
    {
        yield return Wait.EndOfFrame;   // by then it is where it belongs
        if (!_text.Exists()) yield break;
        EvenOut(_text);
        var width = _text.DrawnSize.X + Margin;
        if (_bgRect.Exists()) _bgRect.Size = new(width * 1.2f, _text.DrawnSize.Y + GroundMargin);   // a long text takes several lines
        if (Transform.Parent is not { } around) yield break;
        var half = Vector3.TransformNormal(new(width, 0, 0), Transform.ToWorld).X / 2;   // the text itself is still growing
        var x = Transform.Position.X;
        Transform.Position += new Vector3(around.GetWorldRect().WayInside(x - half, x + half), 0, 0);
    }

    /// <summary>Gives a text that takes several lines about as much in each, instead of a single word in the last.</summary>
    static void EvenOut(Text text)
    {
        const float slack = 1.15f;   // lines end between words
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
        var tell = onComplete;
        onComplete = null;   // it leaves one state and enters the other
        tell?.Invoke(this);
        if (_destroyOnComplete) Object.Destroy();
    }
}
