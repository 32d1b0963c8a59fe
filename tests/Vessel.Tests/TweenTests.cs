/*
 * Checks tweens, sequences and delayed calls by letting scene time pass and comparing the values
 * reached with a log of callbacks. Thing makes an object to animate, and Pass spreads a duration
 * over frames. A tween only takes effect in these frames, so a test can still change the object
 * between creating the tween and the first step.
 */
using System.Numerics;
using Vessel.Motion;

namespace Vessel.Tests;

public class TweenTests : SceneTest
{
    readonly List<string> log = [];

    Transform Thing(string name = "thing") => Scene.Create(name).Transform;

    /// <summary>
    /// Frames takes the length of one frame, so the total is divided by their number.
    /// </summary>
    void Pass(float seconds, int frames = 10) => Frames(frames, seconds / frames);

    [Fact]
    public void A_tween_starts_with_the_next_step_from_where_things_are_then()
    {
        var thing = Thing();
        thing.MoveLocalTo(new(10, 0, 0), 1).Ease(Ease.Linear).OnStart(() => log.Add("start")).OnComplete(() => log.Add("end"));
        thing.LocalPosition = new(4, 0, 0);
        Assert.Empty(log);
        // The start value is read at the first step, after the position was set to 4. Half way
        // that gives 4 + (10 - 4) / 2 = 7; reading it at creation would give 5.
        Pass(.5f);
        Assert.Equal(7, thing.LocalPosition.X, 1e-3);
        Pass(.6f);
        Assert.Equal((10, "start end"), (thing.LocalPosition.X, string.Join(' ', log)));
    }

    [Fact]
    public void The_newer_of_two_slides_wins_and_both_end()
    {
        var thing = Thing();
        thing.MoveTo(new(1, 0, 0), 1).OnComplete(() => log.Add("old"));
        thing.MoveTo(new(0, 1, 0), 1).OnComplete(() => log.Add("new"));
        Pass(1.1f);
        Assert.Equal(new Vector3(0, 1, 0), thing.Position);
        Assert.Equal(["old", "new"], log);
    }

    [Fact]
    public void A_sequence_goes_on_without_a_part_that_is_gone()
    {
        var (gone, stays) = (Thing("gone"), Thing("stays"));
        // Runs for half of its time on its own before it is joined to the sequence, where it has
        // to finish just once.
        var running = stays.ScaleTo(new(3), .2f).OnComplete(() => log.Add("scaled"));
        Pass(.1f);
        new Sequence().Append(gone.MoveTo(Vector3.One, .5f).OnComplete(() => log.Add("never"))).Join(running)
            .AppendInterval(.5f).AppendCallback(() => log.Add("called")).Append(stays.MoveTo(Vector3.One, .5f)).OnComplete(() => log.Add("over"));
        gone.Object.DestroyNow();
        // The destroyed part still takes its .5 seconds, so with the interval the callback is due
        // at 1.0 and must be missing at .9. The last move then ends at 1.5, within the 1.6 that
        // pass in all.
        Pass(.9f, frames: 90);
        Assert.Equal(["scaled"], log);
        Pass(.7f, frames: 70);
        Assert.Equal(["scaled", "called", "over"], log);
        Assert.Equal((new Vector3(3), Vector3.One), (stays.LocalScale, stays.Position));
    }

    [Fact]
    public void What_moves_a_thing_can_be_completed_or_killed()
    {
        var thing = Thing();
        thing.MoveLocalTo(new(5, 0, 0), 9).OnComplete(() => log.Add("moved"));
        new Sequence().AppendInterval(9).Append(thing.ScaleTo(new(2), 9)).AppendCallback(() => log.Add("sequence"));
        Pass(.1f);
        Assert.True(Scene.Tweens.IsRunning(thing));
        // Both running animations jump to their ends, even the scaling that waits behind an
        // interval of 9 seconds. The callback of the tween is called, but not the one inside the
        // sequence.
        Scene.Tweens.Complete(thing);
        Assert.Equal((5, 2, "moved"), (thing.LocalPosition.X, thing.LocalScale.X, string.Join(' ', log)));

        thing.MoveLocalTo(Vector3.Zero, 1).OnComplete(() => log.Add("again"));
        // Unlike completing, killing leaves the thing where it is, at 5 and not at the target.
        Scene.Tweens.Kill(thing);
        Pass(2);
        Assert.Equal((5, false), (thing.LocalPosition.X, Scene.Tweens.IsRunning(thing)));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(10)]
    public void Shakes_and_punches_come_home(int vibrato)
    {
        var thing = Thing();
        thing.LocalPosition = new(3, 4, 5);
        thing.ShakePosition(.5f, 10, vibrato);
        thing.ShakeRotation(.5f, -10, vibrato);
        thing.PunchScale(new(.4f), .5f, vibrato);
        // Stops at .2 of .5 seconds, where position and scale must be displaced. The later
        // comparison is exact, so the end has to restore the stored values without a remainder.
        Pass(.2f, 8);
        Assert.NotEqual(new Vector3(3, 4, 5), thing.LocalPosition);
        Assert.NotEqual(Vector3.One, thing.LocalScale);
        Pass(.5f);
        Assert.Equal((new Vector3(3, 4, 5), Quaternion.Identity, Vector3.One), (thing.LocalPosition, thing.LocalRotation, thing.LocalScale));
    }

    [Fact]
    public void A_later_call_heeds_no_time_scale_and_running_costs_nothing()
    {
        // With a scale of 0 scene time stands still, yet the delayed call arrives after .5
        // unscaled seconds. It belongs to no object, hence the null.
        Scene.Clock.Scale = 0;
        Tweens.Later(null, .5f, () => log.Add("called"));
        Pass(.6f);
        Assert.Equal(["called"], log);

        Scene.Clock.Scale = 1;
        var thing = Thing();
        thing.MoveTo(Vector3.One, 100);
        thing.PunchScale(Vector3.One, 100);
        // Lets allocations for the start and the first steps happen before measuring, since the
        // following 100 frames must not allocate a single byte on this thread.
        Frames(100);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Frames(100);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }
}
