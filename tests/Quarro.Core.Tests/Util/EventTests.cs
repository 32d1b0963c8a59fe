/*
 * Checks three helpers: SafeInvoke, which raises events without letting a subscriber's exception
 * out, PropertyUpdatedNotifier, which sets a field and reports the change, and the library's own
 * Assert class. That class is called KitAssert here, so that plain Assert still means the one from
 * xUnit, which does the checking.
 */
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using KitAssert = Quarro.Core.Util.Assert;

namespace Quarro.Core.Tests.Util;

public sealed class EventTests : IDisposable
{
    readonly CapturedLog log = new();
    readonly Logger logger = Log<EventTests>.Instance;

    public void Dispose() => log.Dispose();

    [Fact]
    public void An_exception_in_a_subscriber_is_logged_and_the_others_are_still_called()
    {
        var calls = "";
        var failure = new IOException();
        Action<string> raised = text => calls += "1" + text;
        // Stands in the middle on purpose: a plain call of the delegate would stop here and never
        // reach the third subscriber.
        raised += _ => throw failure;
        raised += text => calls += "3" + text;
        raised.SafeInvoke(logger, "x");

        Assert.Equal("1x3x", calls);
        var line = Assert.Single(log.Lines);
        Assert.Equal((LogLevel.Error, failure), (line.Level, line.Exception));
        Assert.StartsWith("Encountered exception in event handler: Quarro.Core.Tests.Util.EventTests", line.Message);
    }

    [Fact]
    public void Without_a_logger_SafeInvoke_calls_no_subscriber()
    {
        ((Action?)null).SafeInvoke(logger);
        Assert.Empty(log.Lines);
        EventHandler never = (_, _) => throw new InvalidOperationException();
        // The missing logger is reported instead, and the subscriber, which would throw, is not
        // run.
        never.SafeInvoke(null!, this, EventArgs.Empty);
        Assert.EndsWith(" log", Assert.Single(log.Messages));
    }

    [Fact]
    public void PropertyUpdated_is_raised_after_a_property_has_got_a_different_value()
    {
        var (name, updates) = ("a", new List<string>());
        var notifier = new PropertyUpdatedNotifier<string>();
        notifier.NotifyPropertyUpdated("nobody listens");
        // Reads the variable while the event is raised. Seeing "b" proves that the new value is
        // stored first.
        notifier.PropertyUpdated += (sender, e) => updates.Add($"{sender == notifier} {e.Property} {name}");

        // The value is already "a", so nothing is raised and the result is false.
        Assert.False(notifier.TryNotifyPropertyUpdated(ref name, "a", "name"));
        Assert.True(notifier.TryNotifyPropertyUpdated(ref name, "b", "name"));
        Assert.Equal(["True name b"], updates);
    }

    [Fact]
    public void A_failed_assertion_is_thrown_or_passed_to_the_callback()
    {
        static string Thrown(Action check) => Assert.Throws<AssertionException>(check).Message;
        Assert.Equal("Assertion Failed! x5", Thrown(() => KitAssert.True(false, "x{0}", 5)));
        Assert.Equal("Assertion Failed! 1 expected, but 2 actual.", Thrown(() => KitAssert.Equal(1, 2)));
        Assert.Equal("Assertion Failed! ", Thrown(() => KitAssert.Fail()));

        // Unlike Equal above, this returns without throwing.
        KitAssert.Equals(1, 2);
        // The enumerator ends at its first step, and no exception from the given function reaches
        // the caller.
        Assert.False(KitAssert.Becomes(1, () => throw new InvalidOperationException(), 5f).MoveNext());

        var handed = new List<string>();
        // From here on a failed assertion goes to the callback and is not thrown, so the code
        // after it continues.
        KitAssert.EnableAssertCallback(failure => handed.Add(failure.Message));
        KitAssert.NotSame(this, this, "handed");
        // The callback belongs to the class, not to an instance. If it stayed set, failures in
        // later tests would not be thrown either.
        KitAssert.DisableAssertCallback();
        Assert.Equal(["Assertion Failed! handed"], handed);
    }
}
