using Vessel.Drawing;

namespace Vessel.Tests;

public class PrecompilerTests
{
    [Fact]
    public async Task All_methods_of_the_engine_can_be_compiled_in_advance() => await Precompiler.Compile(typeof(Sprite).Assembly);
}
