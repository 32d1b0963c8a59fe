namespace Vessel.Tests;

public sealed class SceneEndTests : SceneTest
{
    static readonly TimeSpan frame = TimeSpan.FromMilliseconds(10), limit = TimeSpan.FromSeconds(2);

    [Theory]
    [InlineData(5, 6)]      // one more frame than the work takes, since its end is posted
    [InlineData(1000, 200)] // stops waiting at the limit of two seconds
    public void Finish_runs_frames_until_the_last_work_is_done_or_the_time_limit_is_reached(int framesOfWork, int framesStepped)
    {
        var frames = 0;
        Scene.FinishesBeforeEnd = async () =>
        {
            for (var i = 0; i < framesOfWork; i++) await Task.Yield();   // continues in the next frame
        };

        Scene.Finish(limit, () => { frames++; return frame; });

        Assert.InRange(frames, framesStepped - 1, framesStepped);
    }

    [Fact]
    public void Finish_runs_no_frame_if_the_last_work_fails_at_once_or_there_is_none()
    {
        Scene.Finish(limit, NoFrame);
        Scene.FinishesBeforeEnd = static () => throw new InvalidOperationException("No way to the services");
        Scene.Finish(limit, NoFrame);

        static TimeSpan NoFrame() => throw new InvalidOperationException("There was nothing to wait for");
    }
}
