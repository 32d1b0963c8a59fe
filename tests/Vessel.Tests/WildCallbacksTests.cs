/*
 * Runs thousands of short random histories on eight objects and checks them after each step. Begin
 * seeds the generator and builds a random forest; the test then either runs a frame or calls
 * Change, which applies a random entry of the table to random objects. Wild components call Change
 * again from their callbacks, so changes also happen in the middle of others. All of this draws
 * from one shared generator, so the number of a history is enough to repeat it.
 */
namespace Vessel.Tests;

/// <summary>Changes a tree of objects at random, also in callbacks of other changes, and checks that the state of each object remains consistent.</summary>
public sealed class WildCallbacksTests : SceneTest
{
    const int Histories = 5000, Changes = 12, DeepestCall = 5;

    static Random chance = new(0);
    static SceneObject[] things = [];
    /// <summary>
    /// The number of calls of Change that are now running inside each other. It keeps callbacks
    /// from setting off changes without end.
    /// </summary>
    static int depth;

    /// <summary>
    /// Destroyed objects stay in the array, so several entries are also applied to them on purpose
    /// of the draw. A new parent must not be the object itself or lie below it, or the tree would
    /// contain a cycle.
    /// </summary>
    static readonly Action<SceneObject, SceneObject>[] changes =
    [
        static (one, _) => one.SetActive(!one.IsActiveSelf),
        static (one, other) => { if (!other.IsDestroyed && !IsBelow(other, one)) one.Transform.SetParent(other.Transform); },
        static (one, _) => one.Transform.SetParent(null),
        static (one, _) => one.Transform.MoveToFront(),
        static (one, _) => one.Transform.MoveToBack(),
        static (one, _) => { if (!one.IsDestroyed) one.Add<Wild>(); },
        static (one, _) => { if (one.Get<Wild>() is { } wild) wild.Enabled = !wild.Enabled; },
        static (one, _) => one.Get<Wild>()?.Destroy(),
        static (one, _) => { if (chance.Next(3) == 0) one.DestroyNow(); },
    ];

    sealed class Wild : Component
    {
        protected override void OnCreated() => MaybeChange();
        protected override void OnEnabled() => MaybeChange();
        protected override void OnStarted() => MaybeChange();
        protected override void OnUpdate() => MaybeChange();
        protected override void OnDisabled() => MaybeChange();
        protected override void OnDestroyed() => MaybeChange();

        static void MaybeChange()
        {
            // At the greatest depth no number is drawn, as the first condition already fails.
            // Another order would change the course of each history.
            if (depth < DeepestCall && chance.Next(7) == 0) Change();
        }
    }

    [Fact]
    public void Objects_and_components_are_active_only_while_they_are_in_the_scene_and_enabled()
    {
        for (var history = 0; history < Histories; history++)
        {
            Begin(history);
            for (var i = 0; i < Changes; i++)
            {
                if (chance.Next(2) == 0) Frames(1);
                else Change();
                foreach (var thing in things) Assert.True(IsConsistent(thing), $"{thing} in history {history} after change {i}");
            }
            // Destroying can set off changes too, so the check afterwards makes sure that no root
            // is carried over into the next history.
            foreach (var thing in things) thing.DestroyNow();
            Assert.Empty(Scene.Roots);
        }
    }

    void Begin(int seed)
    {
        chance = new(seed);
        things = [.. Enumerable.Range(0, 8).Select(static number => new SceneObject($"thing {number}"))];
        // A parent is chosen only among things with a lower index, so no cycle can arise.
        for (var i = 1; i < things.Length; i++)
            if (chance.Next(2) == 0) things[i].Transform.SetParent(things[chance.Next(i)].Transform);
        foreach (var thing in things) thing.Add<Wild>();
        foreach (var thing in things)
            if (thing.Parent is null) Scene.Add(thing);
    }

    static void Change()
    {
        depth++;
        changes[chance.Next(changes.Length)](things[chance.Next(things.Length)], things[chance.Next(things.Length)]);
        depth--;
    }

    /// <summary>
    /// Compares a thing only with its direct parent. As each thing is checked, the rule holds along
    /// the whole branch. An object without a parent belongs to the scene only if it is one of the
    /// roots, and a child of a destroyed parent just has to be inactive.
    /// </summary>
    bool IsConsistent(SceneObject thing)
    {
        if (thing.IsDestroyed) return thing is { IsActive: false, Scene: null, Components.Count: 0 } && !Scene.Roots.Contains(thing);
        if (thing.Parent is { IsDestroyed: true }) return !thing.IsActive;
        return thing.Scene == (thing.Parent is { } parent ? parent.Scene : Scene.Roots.Contains(thing) ? Scene : null)
            && thing.IsActive == (thing is { IsActiveSelf: true, Scene: not null } && thing.Parent is not { IsActive: false })
            && thing.Components.All(component => component.IsOn == (component.Enabled && thing.IsActive));
    }

    /// <summary>
    /// Climbs from the thing to the root. A thing counts as below itself.
    /// </summary>
    static bool IsBelow(SceneObject? thing, SceneObject other)
    {
        while (thing is not null && thing != other) thing = thing.Parent;
        return thing is not null;
    }
}
