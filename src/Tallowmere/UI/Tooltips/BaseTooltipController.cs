using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.UI.Tooltips;

/// <summary>A small box that explains something. It is used again and again, and begins anew each time it is switched on.</summary>
public abstract class BaseTooltipController : Component
{
    [Cloned] internal Transform? _mainContainer, _arrow;
    [Cloned] internal Text? _title, _description;
    (Vector2 Container, Vector2 Arrow) home;   // where both are when nothing is in the way

    public TooltipType TooltipType { get; private set; }

    public void SetType(TooltipType type) => TooltipType = type;

    public virtual void Setup(TooltipSettings settings)
    {
        Show(_title, settings.HeaderText);
        Show(_description, settings.BodyText);
        UIUtils.SafeSetActive(_arrow?.Object, settings.ShowCaret);
    }

    protected override void OnCreated() => home = (_mainContainer?.AnchoredPosition ?? default, _arrow?.AnchoredPosition ?? default);

    protected override void OnEnabled()
    {
        Scene.Tweens.Kill(Transform);
        Transform.LocalScale = Vector3.One;
        LayoutPart.Rebuild(Object);
        AdjustPosition();
        Transform.LocalScale = new(.85f);
        Transform.ScaleTo(Vector3.One, Theme.Usual).Ease(Ease.OutBack);
    }

    /// <summary>Moves the box into its parent sideways. The caret still points at the same place.</summary>
    protected void AdjustPosition()
    {
        if (!_mainContainer.Exists() || !_arrow.Exists() || Transform.Parent is not { } around) return;
        (_mainContainer.AnchoredPosition, _arrow.AnchoredPosition) = home;
        var tip = _arrow.Position;
        var box = _mainContainer.GetWorldRect();
        _mainContainer.Position += new Vector3(around.GetWorldRect().WayInside(box.X, box.MaxX), 0, 0);
        _arrow.Position = tip;
    }

    static void Show(Text? label, string? text)
    {
        UIUtils.SafeSetActive(label, !string.IsNullOrEmpty(text));
        UIUtils.SafeSetText(label, text);
    }
}

/// <summary>Says what the tutorial wants to say, until its script closes it.</summary>
public class ScriptableTooltipController : BaseTooltipController;
