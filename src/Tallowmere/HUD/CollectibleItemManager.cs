using System.Numerics;
using Tallowmere.App;
using Tallowmere.Levels.Play;
using Tallowmere.Progress.Items;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Lets what was won fly to where it is counted.</summary>
public class CollectibleItemManager : BaseManager
{
    /// <summary>A spark for each entry pops out of a place, and flies to its counter.</summary>
    /// <param name="items">The entries.</param>
    /// <param name="fromWorldPosition">The place.</param>
    /// <param name="delay">Seconds until they pop.</param>
    /// <param name="fansOut">Whether they spread to both sides.</param>
    public virtual void PopItems(IReadOnlyList<ItemAmount> items, Vector3 fromWorldPosition, float delay, bool fansOut)
    {
        if (_appManager is not { InGameManager.Screen: GameScreenController screen, UIManager.OverlayViewport: { } sky }) return;
        if (items is not [{ Item: { } item }, ..] || screen.GetFlyTarget(item) is not { } counter) return;

        var to = counter.Position;
        foreach (var _ in items)
        {
            var spark = Content.Template("Prefabs/Effects/Firefly")!.Clone(sky.Object);
            spark.Transform.Position = fromWorldPosition;
            spark.Transform.LocalScale = new(.6f);
            var aside = fromWorldPosition + new Vector3((Chance.Generator.NextSingle() - .5f) * (fansOut ? 4 : 1), 1.5f, 0);
            spark.Transform.CurveTo(to, aside, to - Vector3.UnitY * 2, .65f).Ease(Ease.InQuad).After(delay).OnComplete(() => spark.Destroy());
        }
    }

    /// <summary>Scatters the items before they fly.</summary>
    public void PopItemsRandom(IReadOnlyList<ItemAmount> items, Vector3 fromWorldPosition, float delay) => PopItems(items, fromWorldPosition, delay, fansOut: true);
}
