/*
 * Checks the life of scene objects and components: callbacks, destruction, cloning, messages and
 * rectangles. Small components defined between the tests either record their callbacks in a static
 * list or hold references that cloning has to redirect. A typical test builds a tree, adds it to
 * the scene, steps it with Frames and compares the recorded calls as one sequence. Order matters
 * in these comparisons, so a change in when a callback runs shows up even if it still runs once.
 */
using System.Numerics;

namespace Vessel.Tests;

public class SceneObjectTests : SceneTest
{
    /// <summary>
    /// Static, because the nested components write to it without knowing the test. xUnit makes a
    /// new instance of the class for every test and runs the tests of a class one after another, so
    /// clearing it in the constructor is enough.
    /// </summary>
    static readonly List<string> calls = [];

    public SceneObjectTests() => calls.Clear();

    class CallRecorder : Component
    {
        /// <summary>
        /// While it is empty, entries begin with the dot, as in ".created".
        /// </summary>
        public string Name = "";
        void Say(string what) => calls.Add($"{Name}.{what}");
        protected override void OnCreated() => Say("created");
        protected override void OnEnabled() => Say("enabled");
        protected override void OnStarted() => Say("started");
        protected override void OnUpdate() => Say("update");
        protected override void OnDisabled() => Say("disabled");
        protected override void OnDestroyed() => Say("destroyed");
    }

    class Link : Component
    {
        public Link? Friend;
        public List<Link> Friends = [];
        public SceneObject? Thing;
        public int Number;
        /// <summary>
        /// The attribute makes the difference between the two private fields: a clone of (3, 4) has
        /// (3, 0).
        /// </summary>
        [Cloned] int kept;
        int own;
        public (int Kept, int Own) Secrets { get => (kept, own); set => (kept, own) = value; }
        /// <summary>
        /// Private and called only by its name, through Broadcast.
        /// </summary>
        void Raise(int by) => Number += by;
    }

    [Fact]
    public void Callbacks_run_in_order_from_creation_to_destruction()
    {
        var parent = new SceneObject("parent");
        parent.Add<CallRecorder>(w => w.Name = "a");
        new SceneObject("child", parent).Add<CallRecorder>(w => w.Name = "b");
        Assert.Empty(calls);   // outside a scene nothing runs

        Scene.Add(parent);
        Frames(1);
        // Deactivating and activating again repeats "disabled" and "enabled" but not "started",
        // which comes once in the life of a component.
        parent.SetActive(false);
        parent.SetActive(true);
        // Destruction waits for the end of the frame, so both recorders still get an update in the
        // next one. After that the child is destroyed before its parent.
        parent.Destroy();
        Assert.True(parent.Exists());   // until the end of the frame
        Frames(1);

        Assert.False(parent.Exists());
        Assert.Equal(
            "a.created a.enabled b.created b.enabled a.started b.started a.update b.update a.disabled b.disabled a.enabled b.enabled " +
            "a.update b.update a.disabled b.disabled b.destroyed a.destroyed", string.Join(' ', calls));
    }

    [Fact]
    public void An_object_that_was_added_to_another_scene_survives_the_end_of_its_first_one()
    {
        var thing = Scene.Create("thing");
        thing.Add<CallRecorder>();
        using var other = new Scene();
        other.Add(thing);
        // The first scene must no longer own the object, or disposing it would add "disabled" and
        // "destroyed". The move itself accounts for the second pair of "disabled" and "enabled",
        // without another "created".
        Scene.Dispose();
        Assert.Equal((false, true), (thing.IsDestroyed, thing.IsActive));
        Assert.Equal([".created", ".enabled", ".disabled", ".enabled"], calls);
    }

    [Fact]
    public void Objects_below_a_destroyed_one_are_no_longer_found()
    {
        var screen = Scene.Create("screen");
        var grid = new SceneObject("grid", screen) { Tag = "Grid" };
        Assert.Same(grid, Scene.FindByTag("Grid"));

        screen.Destroy();
        // The search leaves the grid out as soon as its parent is marked, although the grid itself
        // exists until the frame ends.
        Assert.Null(Scene.FindByTag("Grid"));
        Assert.True(grid.Transform.Exists());
        Frames(1);
        Assert.False(grid.Transform.Exists());
    }

    [Fact]
    public void References_to_parts_of_the_original_become_references_to_parts_of_the_clone()
    {
        var outside = Scene.Create("outside").Add<Link>();
        var original = new SceneObject("original");
        var child = new SceneObject("child", original);
        var (a, b) = (original.Add<Link>(), child.Add<Link>());
        (a.Friend, a.Friends, a.Thing, a.Secrets) = (b, [b, outside], child, (3, 4));

        // References within the cloned tree are redirected, so b becomes the Link of the copied
        // child. The component outside the tree has no copy and stays the same in both lists.
        var copy = original.Clone().Get<Link>()!;

        Assert.Same(copy.Object.Find("child")!.Get<Link>(), copy.Friend);
        Assert.Equal([copy.Friend!, outside], copy.Friends);
        Assert.NotSame(a.Friends, copy.Friends);
        Assert.Same(copy.Friend!.Object, copy.Thing);
        Assert.Equal((3, 0), copy.Secrets);
    }

    /// <summary>
    /// A collection with a field of its own: a clone has to redirect both the elements and Leader,
    /// and keep the type.
    /// </summary>
    sealed class Crowd : List<Link>
    {
        public Link? Leader;
    }

    class Holder : Component
    {
        public (Link One, string Name) Pair;
        public KeyValuePair<string, Link>? Maybe;
        public Link[,] Table = new Link[0, 0];
        public HashSet<Link> Set = [];
        public Queue<Link> Queue = [];
        public Stack<Link> Stack = [];
        public Crowd Crowd = [];
        public Dictionary<string, (Link, int)> Names = [];
        public SortedDictionary<string, Link> Sorted = [];
        public PriorityQueue<Link, int> Urgent = new();
        public IReadOnlyList<Link> Fixed = [], Wrapped = [];
        public (Action? Call, int Number) Order;
        public List<Action> Calls = [];
    }

    [Fact]
    public void A_clone_has_its_own_references_in_structs_and_collections_of_every_kind()
    {
        var outside = Scene.Create("outside").Add<Link>();
        var original = new SceneObject("original");
        // The holder refers to a, which is cloned with it, and to outside, which is not. Each
        // collection therefore shows whether the one is replaced and the other kept.
        var (a, holder) = (original.Add<Link>(), original.Add<Holder>());
        (holder.Pair, holder.Maybe, holder.Table) = ((a, "a"), new("a", a), new[,] { { outside, outside, a }, { a, outside, outside } });
        (holder.Set, holder.Queue, holder.Stack) = ([a, outside], new([a, outside]), new([a, outside]));
        (holder.Crowd, holder.Names) = (new() { a, outside }, new(StringComparer.OrdinalIgnoreCase) { ["A"] = (a, 1) });
        holder.Crowd.Leader = a;
        (holder.Order, holder.Calls) = ((a.Destroy, 1), [a.Destroy]);
        (holder.Sorted, holder.Fixed, holder.Wrapped) = (new(StringComparer.OrdinalIgnoreCase) { ["b"] = a, ["A"] = outside }, [a, outside], new List<Link> { a, outside }.AsReadOnly());
        holder.Urgent.EnqueueRange([(outside, 2), (a, 1)]);

        var copy = original.Clone();
        var (b, own) = (copy.Get<Link>()!, copy.Get<Holder>()!);

        Assert.Equal(((b, "a"), new("a", b)), (own.Pair, own.Maybe!.Value));
        Assert.Equal(new[,] { { outside, outside, b }, { b, outside, outside } }, own.Table);
        Assert.True(own.Set.SetEquals([b, outside]) && own.Set.Contains(b));
        Assert.Equal([b, outside], own.Queue);
        Assert.Equal([outside, b], own.Stack);   // in the order in which they are popped
        Assert.Equal([b, outside], own.Crowd);
        Assert.Same(b, own.Crowd.Leader);
        // The key was stored as "A", so finding it as "a" proves that the clone kept the comparer
        // that ignores case. The sorted dictionary is tested likewise with "B".
        Assert.Equal((b, 1), own.Names["a"]);
        Assert.Equal([outside, b], own.Sorted.Values);
        Assert.Same(b, own.Sorted["B"]);
        // The copy comes out first although it was queued second, since its priority 1 is lower
        // than 2. Priorities must thus be cloned with the elements.
        Assert.Equal((b, outside), (own.Urgent.Dequeue(), own.Urgent.Dequeue()));
        Assert.Equal([b, outside], own.Fixed);
        Assert.Equal([b, outside], own.Wrapped);
        // Cloning must not redirect the references of the original.
        Assert.Equal([a, outside], holder.Queue);
        Assert.Equal((null, 1), own.Order);   // delegates are left out, because they would call the original
        Assert.Empty(own.Calls);
    }

    [Fact]
    public void Messages_call_private_methods_of_the_objects_below_and_skip_components_without_them()
    {
        var top = Scene.Create("top");
        top.Add<CallRecorder>();
        var link = new SceneObject("child", top).Add<Link>();
        // The recorder on top has no method Raise and is passed over, while the Link below
        // receives 5. An unknown name reaches nobody and throws nothing.
        top.Broadcast("Raise", 5);
        top.Broadcast("Unknown", 5);
        Assert.Equal(5, link.Number);

        top.Broadcast(nameof(Component.Destroy));   // methods of the engine cannot be called by messages
        Assert.True(link.Exists());
    }

    class Listener : Component
    {
        public readonly List<object?> Heard = [];
        void Plain() => Heard.Add("plain");
        void Text(string? text) => Heard.Add(text);
        void Wide(long number) => Heard.Add(number);
        void Pair((bool, float) pair) => Heard.Add(pair);
        void Reference(in int number) => Heard.Add(number);
        bool Answer(int number) { Heard.Add(number); return true; }
    }

    [Fact]
    public void Messages_reach_methods_with_any_parameter()
    {
        var top = Scene.Create("top");
        var listener = top.Add<Listener>();
        // The whole series is sent twice to the same listener, and the second round must give the
        // same results as the first.
        for (var time = 0; time < 2; time++)
            foreach (var (method, value) in new (string, object?)[] { ("Plain", "ignored"), ("Text", "a"), ("Text", null), ("Wide", 3), ("Wide", null), ("Pair", (true, .5f)), ("Reference", 2), ("Answer", 4) }) top.Send(method, value);
        // The value for Plain is dropped, as the method takes none. The int 3 is widened to a
        // long, and null becomes 0 where the parameter is a value type, but stays null for a
        // string.
        object?[] once = ["plain", "a", null, 3L, 0L, (true, .5f), 2, 4];
        Assert.Equal([.. once, .. once], listener.Heard);
    }

    /// <summary>
    /// Changes the tree or its own object in the middle of a callback: a root instance destroys
    /// itself on creation, and one below a parent detaches its object when it is disabled.
    /// </summary>
    class Leaver : Component
    {
        protected override void OnCreated()
        {
            if (Object.Parent is null) Destroy();
        }
        protected override void OnDisabled() => Transform.SetParent(null);
        void Say(string _) => Destroy();
    }

    [Fact]
    public void Callbacks_reach_all_components_although_some_remove_themselves_meanwhile()
    {
        var top = new SceneObject("top");
        top.Add<Leaver>();
        top.Add<CallRecorder>(w => w.Name = "a");
        var child = new SceneObject("child", top);
        child.Add<Leaver>();
        new SceneObject("last", top).Add<CallRecorder>(w => w.Name = "b");
        // The Leaver on top goes away during its creation, before the recorder next to it has had
        // its turn. A loop that lost its place would skip "a".
        Scene.Add(top);
        // The child moves to the root while the deactivation passes through the children of top.
        // The object after it must still be reached, which "b.disabled" shows.
        top.SetActive(false);
        Assert.Null(child.Parent);
        Assert.Equal("a.created a.enabled b.created b.enabled a.disabled b.disabled", string.Join(' ', calls));

        child.Add<CallRecorder>();
        // Drops what adding the recorder has logged, so that only the message remains.
        calls.Clear();
        // Both components have a method Say. The Leaver comes first and destroys itself in it, yet
        // the recorder must hear the message too.
        child.Send("Say", "heard");
        Assert.Equal([".heard"], calls);
    }

    class Stepper : Component
    {
        protected override void OnStarted() => calls.Add("started");
        protected override void OnFixedStep()
        {
            calls.Add("step");
            // The count is 2 only after the first "started" and "step", so exactly one more
            // Stepper is added and not an endless chain.
            if (calls.Count == 2) Object.Add<Stepper>();
        }
    }

    [Fact]
    public void A_component_that_is_added_in_a_fixed_step_starts_before_its_own_first_one()
    {
        Scene.Create("first").Add<Stepper>();
        // Two and a half steps give two fixed steps in one frame, with a margin against rounding.
        // The first component steps in both, the added one starts and steps once, which makes five
        // entries.
        Frames(1, seconds: 2.5 * Clock.FixedStep);
        Assert.Equal(["started", "step", "started", "step", "step"], calls);
    }

    [Fact]
    public void A_rectangle_follows_its_parents_and_keeps_its_place_under_a_new_one()
    {
        var canvas = Scene.Create("canvas");
        canvas.Transform.Size = new(1000, 500);
        var bar = new SceneObject("bar", canvas);
        (bar.Transform.AnchorMin, bar.Transform.AnchorMax, bar.Transform.Pivot) = (new(0, 1), new(1, 1), new(.5f, 1));
        // The anchors span the full width at the upper edge, and SizeDelta is added to that span:
        // 1000 - 20 = 980 wide and 0 + 50 = 50 high. The pivot lies on the upper edge, 250 above
        // the centre of the canvas.
        bar.Transform.SizeDelta = new(-20, 50);
        Assert.Equal((new Vector2(980, 50), new Vector3(0, 250, 0)), (bar.Transform.Size, bar.Transform.LocalPosition));

        canvas.Transform.Size = new(600, 300);
        Assert.Equal((new Vector2(580, 50), new Vector3(0, 150, 0)), (bar.Transform.Size, bar.Transform.Position));

        var other = Scene.Create("other");
        (other.Transform.LocalPosition, other.Transform.LocalScale, other.Transform.LocalAngle) = (new(10, 20, 0), new(2, 2, 1), 90);
        // The bar keeps its place in the world, so its local values must make up for the new
        // parent: a scale of 2 above it requires .5 here, and its world rotation stays zero
        // despite the 90 degrees.
        bar.Transform.SetParent(other.Transform);
        Assert.Equal(0, Vector3.Distance(new(0, 150, 0), bar.Transform.Position), 1e-3);
        Assert.Equal(0, bar.Transform.Rotation.Z, 1e-5);
        Assert.Equal(.5, bar.Transform.LocalScale.X, 1e-5);
    }
}
