using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.UI.Tooltips;

/// <summary>The base of tooltips: small boxes that explain something. Instances are pooled, and are positioned again each time they are enabled.</summary>
public abstract class BaseTooltipController : Component
{
    [Cloned] internal Transform? _mainContainer, _arrow;
    [Cloned] internal Text? _title, _description;
    (Vector2 Container, Vector2 Arrow) initialPositions;   // the positions of both when the box fits into its parent

    public TooltipType TooltipType { get; private set; }

    public void SetType(TooltipType type) => TooltipType = type;

    public virtual void Setup(TooltipSettings settings)
    {
        Show(_title, settings.HeaderText);
        Show(_description, settings.BodyText);
        UIUtils.SafeSetActive(_arrow?.Object, settings.ShowCaret);
    }

    protected override void OnCreated() => initialPositions = (_mainContainer?.AnchoredPosition ?? default, _arrow?.AnchoredPosition ?? default);

    protected override void OnEnabled()
    {
        Scene.Tweens.Kill(Transform);
        Transform.LocalScale = Vector3.One;
        LayoutPart.Rebuild(Object);
        AdjustPosition();
        Transform.LocalScale = new(.85f);
        Transform.ScaleTo(Vector3.One, Theme.Usual).Ease(Ease.OutBack);
    }

    /// <summary>Moves the box horizontally until it lies within its parent. The caret keeps its position.</summary>
    protected void AdjustPosition()
    {
        if (!_mainContainer.Exists() || !_arrow.Exists() || Transform.Parent is not { } around) return;
        (_mainContainer.AnchoredPosition, _arrow.AnchoredPosition) = initialPositions;
        var tip = _arrow.Position;
        var box = _mainContainer.GetWorldRect();
        _mainContainer.Position += new Vector3(around.GetWorldRect().OffsetToFit(box.X, box.MaxX), 0, 0);
        _arrow.Position = tip;
    }

    static void Show(Text? label, string? text)
    {
        UIUtils.SafeSetActive(label, !string.IsNullOrEmpty(text));
        UIUtils.SafeSetText(label, text);
    }
}

/// <summary>A tooltip of the tutorial, which stays open until the tutorial's script closes it.</summary>
public class ScriptableTooltipController : BaseTooltipController;
