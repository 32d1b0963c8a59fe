/*
 * Runs animators with small layers over frames of known length and checks states, positions,
 * events and allocations. Make puts an animator on a new object, parameters or Play change its
 * state, and Frames lets time pass. The layer in bar serves the tests that follow states; its
 * Noting writes each entry and exit to the static log, which the constructor clears before each
 * test.
 */
using Vessel.Motion;

namespace Vessel.Tests.Motion;

public class AnimatorTests : SceneTest
{
    static readonly List<string> log = [];

    /// <summary>
    /// An animator starts in the first state. An exit with a parameter is taken when that holds,
    /// one without when the state has run its length: Show lasts half a second and then goes on to
    /// Showing. Y is an offset, so 200 puts a bar made at 1000 at 1200.
    /// </summary>
    static readonly AnimationLayer bar = new(
        new("Hidden") { Tracks = [new(Animated.Y, new(new CurveKey(0, 200)))], Exits = [new("Show", "Visible")] },
        new("Show") { Seconds = .5f, Blend = 0, Tracks = [new(Animated.Y, new(new(0, 200), new(.5f, 0)))], Exits = [new("Hide", "!Visible"), new("Showing")] },
        new("Showing") { Exits = [new("Hide", "!Visible")] },
        new("Hide") { Blend = .2f, Tracks = [new(Animated.Y, new(new(0, 0), new(.5f, 200, Ease.InCubic)))], Exits = [new("Hidden")] })
    {
        FromAnywhere = [new("Show", "Again")],
        Behaviours = [new Noting()],
    };

    sealed class Noting : AnimationBehaviour
    {
        public override void OnStateEnter(Animator animator, AnimationStateInfo state, int layer) => log.Add($"+{state.Name}");
        public override void OnStateExit(Animator animator, AnimationStateInfo state, int layer) => log.Add($"-{state.Name}");
    }

    sealed class Listener : Component
    {
        public int Steps;
        void Step(int by) => Steps += by;
    }

    public AnimatorTests() => log.Clear();

    Animator Make(params AnimationLayer[] layers)
    {
        var item = Scene.Create("bar");
        item.Transform.AnchoredPosition = new(0, 1000);
        return item.Add<Animator>(a => a.Layers = layers);
    }

    [Fact]
    public void Boolean_parameters_change_the_state_and_behaviours_are_notified()
    {
        var animator = Make(bar);
        float Height() => animator.Transform.AnchoredPosition.Y;
        Assert.Equal(1200, Height());   // before anything is drawn
        animator.SetBool("Visible", true);
        // This frame enters Show but takes nothing from its length. The next two add .25 of its .5
        // seconds, which is halfway from 1200 to 1000.
        Frames(1, .1);
        Frames(2, .125);
        Assert.Equal(1100, Height(), 1);
        Frames(3, .125);
        Assert.Equal(1000, Height());
        animator.SetBool("Visible", false);
        Frames(1, .25);
        Assert.Equal(1000, Height());
        Frames(4, .25);
        Assert.Equal(1200, Height());
        Assert.Equal("+Hidden -Hidden +Show -Show +Showing -Showing +Hide -Hide +Hidden", string.Join(' ', log));
    }

    [Fact]
    public void A_trigger_works_once_and_a_state_can_be_played_from_any_point_of_its_length()
    {
        var animator = Make(bar);
        animator.SetBool("Visible", true);
        Frames(3, .5);
        Assert.True(animator.StateOf()!.Value.Is("Showing"));
        animator.SetTrigger("Again");
        Frames(1);
        Assert.Equal((true, false), (animator.StateOf()!.Value.Is("Show"), animator.GetBool("Again")));
        animator.Play("Show", share: .5f);
        Assert.Equal(.5f, animator.StateOf()!.Value.Share);
        animator.Play(0, share: .25f);
        Assert.Equal(("Show", .25f), (animator.StateOf()!.Value.Name, animator.StateOf()!.Value.Share));
        animator.Object.SetActive(false);
        animator.Object.SetActive(true);
        // Visible was true before, so with the old parameters this frame would lead on to Show.
        // Switching the object off resets them along with the state.
        Frames(1);
        Assert.Equal("Hidden", animator.StateOf()!.Value.Name);
    }

    [Fact]
    public void Events_are_raised_once_per_loop_and_clones_run_independently()
    {
        var original = Make(new AnimationLayer(new AnimationState("Walk") { Seconds = 1, Loops = true, Events = [new(0, "Step", 1), new(.5f, "Step", 10)] }));
        original.Object.Add<Listener>();
        Frames(1, .25);
        var copy = original.Object.Clone();
        Frames(8, .25);
        // The original passes 0, 1 and 2 seconds for 1 step each and .5 and 1.5 for 10 each, which
        // makes 23. The clone takes over the count of 1, but walks from the beginning.
        Assert.Equal((23, 1 + 23), (original.Object.Get<Listener>()!.Steps, copy.Get<Listener>()!.Steps));
    }

    [Fact]
    public void A_running_animation_allocates_nothing()
    {
        Make(new AnimationLayer(new AnimationState("Breathe") { Loops = true, Tracks = [new(Animated.ScaleX, new(new(0, 1), new(1, 1.1f), new(2, 1)))], Exits = [new("Breathe", "Never")] }));
        Frames(100);
        Assert.Equal(0, Garbage.Of(() => Frames(100)));
    }

    [Fact]
    public void Curves_pass_through_their_points_and_stay_at_their_ends()
    {
        var curve = new Curve(new(0, 0), new(1, 10), new(2, 0, Ease.InQuad));
        // The ease belongs to the key at which a section ends: at 1.5, InQuad has covered .25 of
        // the way from 10 to 0, which gives 7.5.
        Assert.Equal([0, 5, 10, 7.5f, 0, 0], new[] { -1f, .5f, 1, 1.5f, 2, 9 }.Select(curve.At));
        Assert.Equal(0, new Curve().At(1));
    }
}
