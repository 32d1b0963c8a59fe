/*
 * Passes the assembly that contains Sprite to Rehearsal.Compile, where an exception fails the
 * test.
 */
using Vessel.Drawing;

namespace Vessel.Tests;

public class RehearsalTests
{
    [Fact]
    public async Task All_of_the_engine_can_be_compiled_beforehand() => await Rehearsal.Compile(typeof(Sprite).Assembly);
}
