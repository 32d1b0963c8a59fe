using Quarro.Core.VesselUtil;
using Vessel.Tests;

namespace Quarro.Core.Tests.VesselUtil;

public sealed class PluginCallbackBridgeTests : SceneTest
{
    readonly CapturedLog log = new();
    readonly List<PluginCallbackResult> heard = [];

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }

    void Answer(string text) => Scene.Send(PluginCallbackBridge.SceneObjectName, nameof(PluginCallbackBridge.InvokeCallback), text);

    [Fact]
    public void An_answer_finds_its_handler()
    {
        var once = PluginCallbackBridge.RegisterPluginCallback(heard.Add, keepRegisteredOnCallback: false);
        var always = PluginCallbackBridge.RegisterCallback(heard.Add, keepRegisteredOnCallback: true)!;
        Assert.Equal(("1", "2"), (once, always));

        Answer("""{"callbackId": 1, "data": {"word": "candle"}}""");
        Answer("""{"callbackId": "1", "data": "again", "error": {"token": "sesame"}}""");
        Answer("""{"callbackId": "2", "data": "one"}""");
        Answer("""{"callbackId": "2", "data": [1], "error": "no"}""");

        Assert.Equal(["1", "2", "2"], heard.Select(static result => result.CallbackId));
        Assert.Equal((null, "candle", false), (heard[0].Data, heard[0].DataAsDictionary!["word"], heard[0].HasError));
        Assert.Equal(("one", null), (heard[1].Data, heard[1].Error));
        Assert.Equal((null, "no", true), (heard[2].Data, heard[2].Error, heard[2].HasError));
        Assert.Single(log.Messages, static line => line.StartsWith("Callback with ID 1 cannot be found.", StringComparison.Ordinal) && !line.Contains("sesame"));

        Assert.Equal([true, false], [PluginCallbackBridge.UnregisterCallback(always), PluginCallbackBridge.UnregisterCallback(always)]);
    }

    [Theory]
    [InlineData("[1]", "Could not deserialize to JSON.")]
    [InlineData("""{"callbackId": 1.2.3}""", "Could not deserialize to JSON.")]
    [InlineData("""{"data": "one"}""", "CallbackId was null.")]
    public void An_answer_without_an_id_is_dropped(string text, string logged)
    {
        PluginCallbackBridge.RegisterPluginCallback(heard.Add, keepRegisteredOnCallback: true);
        Answer(text);
        Assert.Empty(heard);
        Assert.Contains(logged, log.Messages);
    }

    [Fact]
    public void There_is_one_bridge()
    {
        var first = PluginCallbackBridge.Instance;
        var second = Scene.Create("second");
        second.Add<PluginCallbackBridge>();
        Assert.True(second.IsDestroyed);
        Assert.Same(first, PluginCallbackBridge.Instance);
    }
}
