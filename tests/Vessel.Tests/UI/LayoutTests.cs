using System.Numerics;
using Vessel.UI;

namespace Vessel.Tests.UI;

public sealed class LayoutTests : ControlTest
{
    [Fact]
    public void A_size_that_nobody_can_tell_is_asked_for_once()
    {
        var column = Box(Sheet, 0, 0, 100, 100);
        column.Add<VerticalLayout>(static l => (l.FitsHeight, l.SizesChildren) = (true, true));
        var unsure = Box(column, 0, 0, 10, 10, seen: false).Add<Unsure>();
        Frames(5);
        Assert.Equal(1, unsure.Asked);
    }

    sealed class Unsure : Component, IPreferredSize
    {
        public int Asked;

        public Vector2 PreferredSize => Asked++ >= 0 ? throw new InvalidOperationException("nobody knows") : default;
    }
}
