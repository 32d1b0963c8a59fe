/*
 * Allocates about 6 MB in small arrays and expects that garbage has been collected once the
 * collector is given a second of spare time.
 */
namespace Vessel.Tests;

public class IdleCollectorTests
{
    [Fact]
    public void Garbage_is_collected_when_there_is_enough_of_it_and_time_is_left()
    {
        var collector = new IdleCollector();
        var before = GC.CollectionCount(0);
        collector.Collect(TimeSpan.FromSeconds(1));
        for (var i = 0; i < 600; i++) GC.KeepAlive(new byte[10_000]);
        collector.Collect(TimeSpan.FromSeconds(1));
        Assert.True(GC.CollectionCount(0) > before);
    }
}
