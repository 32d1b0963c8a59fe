namespace Vessel.Tests;

public sealed class SceneEndTests : SceneTest
{
    static readonly TimeSpan frame = TimeSpan.FromMilliseconds(10), limit = TimeSpan.FromSeconds(2);

    [Theory]
    [InlineData(5, 6)]      // one more frame than the work takes, since its end is posted
    [InlineData(1000, 200)] // given up after two seconds
    public void The_scene_is_stepped_until_its_last_work_is_done(int framesOfWork, int framesStepped)
    {
        var frames = 0;
        Scene.FinishesBeforeEnd = async () =>
        {
            for (var i = 0; i < framesOfWork; i++) await Task.Yield();   // goes on in the next frame
        };

        Scene.Finish(limit, () => { frames++; return frame; });

        Assert.InRange(frames, framesStepped - 1, framesStepped);
    }

    [Fact]
    public void Work_that_fails_or_does_not_exist_holds_up_nothing()
    {
        Scene.Finish(limit, NoFrame);
        Scene.FinishesBeforeEnd = static () => throw new InvalidOperationException("No way to the services");
        Scene.Finish(limit, NoFrame);

        static TimeSpan NoFrame() => throw new InvalidOperationException("There was nothing to wait for");
    }
}
