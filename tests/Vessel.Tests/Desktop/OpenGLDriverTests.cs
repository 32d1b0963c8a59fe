using Vessel.Desktop;

namespace Vessel.Tests.Desktop;

public class OpenGLDriverTests
{
    [Theory]
    [InlineData("llvmpipe (LLVM 15.0.6, 256 bits)", false)]
    [InlineData("softpipe", false)]
    [InlineData("Google SwiftShader", false)]
    [InlineData("ANGLE (Microsoft, Microsoft Basic Render Driver Direct3D11)", false)]
    [InlineData("GDI Generic", false)]
    [InlineData("AMD Radeon Graphics (radeonsi, navi21, LLVM 17.0.6)", true)]
    [InlineData("Mesa Intel(R) UHD Graphics 620", true)]
    [InlineData("", true)]   // unknown
    public void Drivers_that_draw_with_the_processor_are_found_by_their_names(string name, bool hasCard) => Assert.Equal(hasCard, OpenGLDriver.HasCard(name));
}
