namespace Tallowmere.Tests.App;

public sealed class SteadyFrameTests : StartTest
{
    [Fact]
    public void While_nothing_happens_no_manager_leaves_garbage()
    {
        Begin();
        Until(() => !App.IsLoading);
        Frames(600);   // what loading has set off is over
        Assert.True(App.IsValid);
        Assert.Equal(0, Garbage.Of(() => Frames(60)));
    }

    void Frames(int count)
    {
        for (var i = 0; i < count; i++) Frame();
    }
}
