/*
 * Checks how JSON answers sent to a scene object reach the handlers registered under their ids.
 * Answer delivers text by object and method name, the bridge parses it and looks up the
 * callbackId, and the handler adds the result to received. Answers without a usable id or handler
 * are dropped with a log message.
 */
using Quarro.Core.VesselUtil;
using Vessel.Tests;

namespace Quarro.Core.Tests.VesselUtil;

public sealed class PluginCallbackBridgeTests : SceneTest
{
    readonly CapturedLog log = new();
    readonly List<PluginCallbackResult> received = [];

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }

    void Answer(string text) => Scene.Send(PluginCallbackBridge.SceneObjectName, nameof(PluginCallbackBridge.InvokeCallback), text);

    [Fact]
    public void An_answer_is_passed_to_the_handler_with_its_id()
    {
        var once = PluginCallbackBridge.RegisterPluginCallback(received.Add, keepRegisteredOnCallback: false);
        var always = PluginCallbackBridge.RegisterCallback(received.Add, keepRegisteredOnCallback: true)!;
        // Ids count up from 1 in the order of registration, and the answers below rely on these
        // two values.
        Assert.Equal(("1", "2"), (once, always));

        // The id may be a number or a string; both find the handler "1".
        Answer("""{"callbackId": 1, "data": {"word": "candle"}}""");
        // The first answer used up this handler, so the second is dropped. The log names the id
        // but must not reveal the token from the answer.
        Answer("""{"callbackId": "1", "data": "again", "error": {"token": "sesame"}}""");
        Answer("""{"callbackId": "2", "data": "one"}""");
        Answer("""{"callbackId": "2", "data": [1], "error": "no"}""");

        Assert.Equal(["1", "2", "2"], received.Select(static result => result.CallbackId));
        // Data holds text only: an object is found in DataAsDictionary instead, and an array
        // leaves Data null.
        Assert.Equal((null, "candle", false), (received[0].Data, received[0].DataAsDictionary!["word"], received[0].HasError));
        Assert.Equal(("one", null), (received[1].Data, received[1].Error));
        Assert.Equal((null, "no", true), (received[2].Data, received[2].Error, received[2].HasError));
        Assert.Single(log.Messages, static line => line.StartsWith("Callback with ID 1 cannot be found.", StringComparison.Ordinal) && !line.Contains("sesame"));

        // The second call returns false because the first has already removed the handler.
        Assert.Equal([true, false], [PluginCallbackBridge.UnregisterCallback(always), PluginCallbackBridge.UnregisterCallback(always)]);
    }

    [Theory]
    [InlineData("[1]", "Could not deserialize to JSON.")]
    [InlineData("""{"callbackId": 1.2.3}""", "Could not deserialize to JSON.")]
    [InlineData("""{"data": "one"}""", "CallbackId was null.")]
    public void An_answer_without_an_id_is_dropped(string text, string logged)
    {
        // A handler is registered so that the empty list shows the answer was dropped, not that
        // nobody listened.
        PluginCallbackBridge.RegisterPluginCallback(received.Add, keepRegisteredOnCallback: true);
        Answer(text);
        Assert.Empty(received);
        Assert.Contains(logged, log.Messages);
    }

    [Fact]
    public void A_second_bridge_is_destroyed()
    {
        // Reading Instance first makes sure that one bridge exists before the second is added. The
        // newcomer's whole scene object is destroyed, and the first stays in use.
        var first = PluginCallbackBridge.Instance;
        var second = Scene.Create("second");
        second.Add<PluginCallbackBridge>();
        Assert.True(second.IsDestroyed);
        Assert.Same(first, PluginCallbackBridge.Instance);
    }
}
