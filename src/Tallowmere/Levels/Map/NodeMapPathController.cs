using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using static Tallowmere.Levels.Map.NodeMapGenerator;

namespace Tallowmere.Levels.Map;

/// <summary>A tile of the street, and the level that stands on it.</summary>
public sealed class NodeMapPathController : NodeMapBaseNodeController
{
    /// <summary>The place of a level, with its button.</summary>
    public SceneObject? Node;

    /// <summary>The pieces of the street, named by the corners that they join.</summary>
    public SceneObject? URLL, ULLR, URLR, ULLL;

    /// <summary>The ground under the street.</summary>
    [Cloned] internal Picture? _yard;

    /// <summary>Grows before the end of the street, where the last piece leads to a tile without one.</summary>
    [Cloned] internal SceneObject? _hedge;

    /// <summary>The ground is that of the verges in full light: how dark it is, the tint over the street says.</summary>
    public override void Setup(long seed, GameEvent gameEvent)
    {
        if (_yard is not null && gameEvent.nodeMap?.Colors?.GetValueOrDefault("verge")?.Shades is [.., { ParsedVariations: [var lit, ..] }]) _yard.Tint = lit;
        base.Setup(seed, gameEvent);
    }

    /// <summary>Shows the piece that leads on to the street around it. An "upper" neighbour has the lower row, and lies further down on the screen.</summary>
    public void SetPathDirection(NodeTileState UL, NodeTileState UR, NodeTileState LL, NodeTileState LR)
    {
        HidePath();
        var piece = (GetIsPath(UL), GetIsPath(UR), GetIsPath(LL), GetIsPath(LR)) switch
        {
            (true, _, true, _) => ULLL,
            (_, true, _, true) => URLR,
            (true, _, _, _) => URLL,
            (_, true, _, _) => ULLR,
            _ => null,
        };
        UIUtils.SafeSetActive(piece, true);
        var isAtEnd = piece is null && (GetIsPath(LL) || GetIsPath(LR));
        UIUtils.SafeSetActive(_hedge, isAtEnd);
        if (isAtEnd) _hedge?.Transform.LocalScale = new(GetIsPath(LL) ? 1 : -1, 1, 1);
    }

    public void HidePath()
    {
        UIUtils.SafeSetActive(URLL, false);
        UIUtils.SafeSetActive(ULLR, false);
        UIUtils.SafeSetActive(URLR, false);
        UIUtils.SafeSetActive(ULLL, false);
    }

    public void ToggleNode(bool visible) => UIUtils.SafeSetActive(Node, visible);

    public void ActivateNode() => ToggleNode(true);

    /// <summary>Writes its number onto the level's button.</summary>
    public void SetNumber(int number) => Node?.GetBelow<LevelButtonController>()?.SafeSetLevelText(number);

    protected override void OnStarted() => Node ??= Object.Find("Node");
}
