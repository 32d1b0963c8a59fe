/*
 * Reads the screen size from the live scene, then disposes the scene, after which each read
 * catches the exception, logs it under its own name and returns 0.
 */
using Quarro.Core.VesselUtil;
using Vessel.Tests;

namespace Quarro.Core.Tests.VesselUtil;

public sealed class ScreenInfoTests : SceneTest
{
    [Fact]
    public void Without_a_scene_the_screen_size_is_zero_and_the_failure_is_logged()
    {
        using var log = new CapturedLog();
        Scene.ScreenSize = new(540, 960);
        Assert.Equal((540, 960), (ScreenInfo.Width, ScreenInfo.Height));
        Scene.Dispose();
        Assert.Equal((0, 0), (ScreenInfo.Width, ScreenInfo.Height));
        Assert.Equal(["ScreenInfo.Width threw an exception.", "ScreenInfo.Height threw an exception."], log.Messages);
    }
}
