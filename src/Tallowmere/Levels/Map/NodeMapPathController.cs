using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using static Tallowmere.Levels.Map.NodeMapGenerator;

namespace Tallowmere.Levels.Map;

/// <summary>A tile of the street, with the button of a level if there is one.</summary>
public sealed class NodeMapPathController : NodeMapBaseNodeController
{
    /// <summary>The platform of a level, with its button. Hidden on tiles without a level.</summary>
    public SceneObject? Node;

    // The pieces of the street, named by the two corners that they join: URLL leads from the upper right to the lower left corner.
    public SceneObject? URLL;
    public SceneObject? ULLR;
    public SceneObject? URLR;
    public SceneObject? ULLL;

    /// <summary>The ground under the street.</summary>
    [Cloned] internal Picture? _yard;

    /// <summary>The hedge that closes the lower end of the street, on the tile below the first piece.</summary>
    [Cloned] internal SceneObject? _hedge;

    /// <summary>Tints the ground like a verge at full brightness. The tinted layer over the street then darkens it.</summary>
    public override void Setup(long seed, GameEvent gameEvent)
    {
        if (_yard is not null && gameEvent.nodeMap?.Colors?.GetValueOrDefault("verge")?.Shades is [.., { ParsedVariations: [var lit, ..] }]) _yard.Tint = lit;
        base.Setup(seed, gameEvent);
    }

    /// <summary>
    /// Shows the piece that connects the neighbouring tiles of the street. "Upper" neighbours (UL, UR) are in the previous row, which is lower on the
    /// screen.
    /// </summary>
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

    /// <summary>Writes the level's number onto its button.</summary>
    public void SetNumber(int number) => Node?.GetBelow<LevelButtonController>()?.SafeSetLevelText(number);

    protected override void OnStarted() => Node ??= Object.Find("Node");
}
