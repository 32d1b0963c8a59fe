/*
 * Starts tweens and sequences on plain objects, lets a known time pass and checks positions,
 * scales and the order of callbacks. Thing makes the object, Pass divides a time evenly among
 * frames, and callbacks write to a log that belongs to the test instance and so starts empty.
 * Tests that wait for an end let more than the full time pass, since the sum of the frames may be
 * rounded.
 */
using System.Numerics;
using Vessel.Motion;

namespace Vessel.Tests.Motion;

public class TweenTests : SceneTest
{
    readonly List<string> log = [];

    Transform Thing(string name = "thing") => Scene.Create(name).Transform;

    void Pass(float seconds, int frames = 10) => Frames(frames, seconds / frames);

    [Fact]
    public void A_tween_starts_in_the_next_frame_from_the_position_at_that_time()
    {
        var thing = Thing();
        thing.MoveLocalTo(new(10, 0, 0), 1).Ease(Ease.Linear).OnStart(() => log.Add("start")).OnComplete(() => log.Add("end"));
        thing.LocalPosition = new(4, 0, 0);
        Assert.Empty(log);
        Pass(.5f);
        // Half of the way from 4 to 10. A tween that had taken its start when it was created would
        // be at 5.
        Assert.Equal(7, thing.LocalPosition.X, 1e-3);
        Pass(.6f);
        Assert.Equal((10, "start end"), (thing.LocalPosition.X, string.Join(' ', log)));
    }

    [Fact]
    public void Of_two_movements_the_newer_one_wins_and_both_complete()
    {
        var thing = Thing();
        thing.MoveTo(new(1, 0, 0), 1).OnComplete(() => log.Add("old"));
        thing.MoveLocalTo(new(0, 1, 0), .5f).OnComplete(() => log.Add("new"));
        Pass(1.1f);
        Assert.Equal(new Vector3(0, 1, 0), thing.Position);
        Assert.Equal(["new", "old"], log);
    }

    [Fact]
    public void An_object_can_shake_while_it_moves_and_keeps_its_size_after_repeated_punches()
    {
        var thing = Thing();
        thing.MoveLocalTo(new(100, 0, 0), 1).Ease(Ease.Linear);
        thing.ShakePosition(.5f, 10);
        Pass(.25f);
        // The movement alone would be at 25, and the shake may add up to 10 either way. Y is moved
        // by the shake alone.
        Assert.InRange(thing.LocalPosition.X, 15, 35);
        Assert.NotEqual(0, thing.LocalPosition.Y);
        for (var i = 0; i < 5; i++)
        {
            // Each punch begins .13 seconds after the one before, while that still runs. If it
            // took the scale of that moment for the normal one, the size would be wrong at the
            // end.
            thing.PunchScale(new(.5f), .5f);
            Pass(.13f, frames: 3);
        }
        Pass(1);
        Assert.Equal((new Vector3(100, 0, 0), Vector3.One), (thing.LocalPosition, thing.LocalScale));
    }

    [Fact]
    public void Paths_lead_through_their_points_at_an_even_speed()
    {
        var (thing, parent) = (Thing(), Thing("parent"));
        thing.SetParent(parent);
        // Makes world and local positions differ, since the path is given in world positions.
        parent.LocalScale = new(2);
        thing.PassThrough([Vector3.Zero, new(1, 0, 0), new(10, 0, 0)], 1).Ease(Ease.Linear);
        Pass(.5f);
        // Half the time covers half the length, 5 of 10. With equal time for each section, the
        // object would only be at the middle point, 1.
        Assert.Equal(5, thing.Position.X, .1);
        Pass(.6f);
        Assert.Equal(new Vector3(10, 0, 0), thing.Position);
        thing.CurveTo(Vector3.Zero, new(10, 9, 0), new(0, 9, 0), 1);
        Pass(.3f);
        Assert.InRange(thing.Position.Y, 3, 7);
        Pass(.8f);
        Assert.Equal(Vector3.Zero, thing.Position);
    }

    [Fact]
    public void A_sequence_waits_for_delayed_parts_and_continues_after_a_callback_that_throws()
    {
        var thing = Thing();
        // The move begins after .8 seconds and ends at 1. The last delay is that of the whole
        // sequence, so the callback is due at 1.5: not within the first 1.4 seconds, but within
        // 1.7.
        new Sequence().Append(thing.ScaleTo(new(2), .2f)).Join(thing.MoveTo(Vector3.One, .2f).After(.8f).OnStart(() => throw new InvalidOperationException("on purpose")))
            .AppendCallback(() => log.Add("called")).After(.5f);
        Pass(1.4f, frames: 14);
        Assert.Empty(log);
        Pass(.3f, frames: 3);
        Assert.Equal((Vector3.One, "called"), (thing.Position, string.Join(' ', log)));
    }

    [Fact]
    public void A_sequence_continues_when_the_object_of_one_of_its_parts_is_destroyed()
    {
        var (gone, stays) = (Thing("gone"), Thing("stays"));
        var running = stays.ScaleTo(new(3), .2f).OnComplete(() => log.Add("scaled"));
        Pass(.1f);
        new Sequence().Append(gone.MoveTo(Vector3.One, .5f).OnComplete(() => log.Add("never"))).Join(running)
            .AppendInterval(.5f).AppendCallback(() => log.Add("called")).Append(stays.MoveTo(Vector3.One, .5f)).OnComplete(() => log.Add("over"));
        gone.Object.DestroyNow();
        // The part of the destroyed object does not complete but keeps its time, so the callback
        // is due at .5 + .5 = 1 second and the end at 1.5. If its time were dropped too, "called"
        // would already be in the log here.
        Pass(.9f, frames: 90);
        Assert.Equal(["scaled"], log);
        Pass(.7f, frames: 70);
        Assert.Equal(["scaled", "called", "over"], log);
        Assert.Equal((new Vector3(3), Vector3.One), (stays.LocalScale, stays.Position));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_sequence_stops_its_parts_when_its_owner_is_destroyed(bool isCompleted)
    {
        var (owner, thing) = (Thing("owner"), Thing());
        var part = thing.MoveLocalTo(new(10, 0, 0), 1).Ease(Ease.Linear).OnComplete(() => log.Add("never"));
        var sequence = new Sequence(owner).Append(part);
        Pass(.5f);
        owner.Object.DestroyNow();
        // Completing a sequence whose owner is gone must not complete the part, so "never" stays
        // out of the log.
        if (isCompleted) sequence.Complete();
        Pass(.1f, frames: 1);
        Assert.False(part.IsRunning);

        thing.LocalPosition = Vector3.Zero;   // where the next tween starts, and not where the part stopped
        thing.MoveLocalTo(new(10, 0, 0), 1).Ease(Ease.Linear);
        Pass(.5f);
        // From 5, where the part stopped, it would be at 7.5 by now.
        Assert.Equal(5, thing.LocalPosition.X, 1e-3);
        Assert.Empty(log);
    }

    [Fact]
    public void All_tweens_of_an_object_can_be_completed_or_killed()
    {
        var thing = Thing();
        thing.MoveLocalTo(new(5, 0, 0), 9).OnComplete(() => log.Add("moved"));
        new Sequence().AppendInterval(9).Append(thing.ScaleTo(new(2), 9)).AppendCallback(() => log.Add("sequence"));
        Pass(.1f);
        Assert.True(Scene.Tweens.IsRunning(thing));
        // Also completes the scaling, which would begin only after 9 seconds. The callback of the
        // sequence is not called by this.
        Scene.Tweens.Complete(thing);
        Assert.Equal((5, 2, "moved"), (thing.LocalPosition.X, thing.LocalScale.X, string.Join(' ', log)));

        thing.MoveLocalTo(Vector3.Zero, 1).OnComplete(() => log.Add("again"));
        Scene.Tweens.Kill(thing);
        Pass(2);
        Assert.Equal((5, false), (thing.LocalPosition.X, Scene.Tweens.IsRunning(thing)));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(10)]
    public void After_shakes_and_punches_an_object_is_as_before(int vibrato)
    {
        var thing = Thing();
        thing.LocalPosition = new(3, 4, 5);
        thing.ShakePosition(.5f, 10, vibrato);
        thing.ShakeRotation(.5f, -10, vibrato);
        thing.PunchScale(new(.4f), .5f, vibrato);
        Pass(.2f, 8);
        // Must hold for a vibrato of 0 too, which may neither prevent the movement nor leave a
        // remainder at the end.
        Assert.NotEqual(new Vector3(3, 4, 5), thing.LocalPosition);
        Assert.NotEqual(Vector3.One, thing.LocalScale);
        Pass(.5f);
        Assert.Equal((new Vector3(3, 4, 5), Quaternion.Identity, Vector3.One), (thing.LocalPosition, thing.LocalRotation, thing.LocalScale));
    }

    [Fact]
    public void Later_ignores_the_time_scale_and_running_tweens_allocate_nothing()
    {
        Scene.Clock.Scale = 0;
        Tweens.Later(null, .5f, () => log.Add("called"));
        Pass(.6f);
        Assert.Equal(["called"], log);

        Scene.Clock.Scale = 1;
        var thing = Thing();
        thing.MoveTo(Vector3.One, 100);
        thing.PunchScale(Vector3.One, 100);
        // The first hundred frames take the allocations of the start, so that only the steady run
        // is measured.
        Frames(100);
        Assert.Equal(0, Garbage.Of(() => Frames(100)));
    }
}
