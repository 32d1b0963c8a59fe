using Vessel;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>The methods of the attribution library, which tests can replace.</summary>
public abstract class AdjustWrapperBase
{
    /// <summary>Creates the scene object that receives the library's answers.</summary>
    public abstract SceneObject CreateAdjustObject();

    public abstract void AddPurchaseComponent(SceneObject adjustObject);
    public abstract void Initialize(AttributionConfig configuration);
    public abstract void AddSessionCallbackParameter(string key, string? value);
    public abstract void SetEnabled(bool enabled);
    public abstract void TrackEvent(AttributionEvent adjustEvent);
}

/// <inheritdoc/>
public sealed class AdjustWrapper : AdjustWrapperBase
{
    public const string AdjustObjectName = "Adjust";

    public override SceneObject CreateAdjustObject()
    {
        var made = Scene.Current.Create(AdjustObjectName);
        made.Add<AttributionReceiver>();
        return made;
    }

    public override void AddPurchaseComponent(SceneObject adjustObject) { }
    public override void Initialize(AttributionConfig configuration) => AttributionLibrary.Start(configuration);
    public override void AddSessionCallbackParameter(string key, string? value) => AttributionLibrary.AddSessionParameter(key, value);
    public override void SetEnabled(bool enabled) => AttributionLibrary.IsEnabled = enabled;
    public override void TrackEvent(AttributionEvent adjustEvent) => AttributionLibrary.Track(adjustEvent);
}

/// <summary>Records the calls to the library, and lets tests trigger its answers.</summary>
public sealed class MockAdjustWrapper : AdjustWrapperBase
{
    public bool TestAdjustAwake { get; private set; }
    public bool TestAdjustStarted { get; private set; }
    public AttributionConfig? TestAdjustConfig { get; private set; }
    public List<AttributionEvent> AdjustEvents { get; } = [];
    public bool TestAddedSessionCallbackParameter { get; private set; }

    public override SceneObject CreateAdjustObject()
    {
        TestAdjustAwake = true;
        return Scene.Current.Create(nameof(MockAdjustWrapper));
    }

    public override void AddPurchaseComponent(SceneObject adjustObject) { }
    public override void Initialize(AttributionConfig configuration) => (TestAdjustConfig, TestAdjustStarted) = (configuration, true);
    public override void AddSessionCallbackParameter(string key, string? value) => TestAddedSessionCallbackParameter = true;
    public override void SetEnabled(bool enabled) { }
    public override void TrackEvent(AttributionEvent adjustEvent) => AdjustEvents.Add(adjustEvent);

    public void FireAttributionChangedDelegate(Attribution? attribution) => TestAdjustConfig!.AttributionChanged!(attribution);
    public void FireEventSuccessDelegate(EventSuccess? success) => TestAdjustConfig!.EventSuccess!(success);
    public void FireEventFailureDelegate(EventFailure? failure) => TestAdjustConfig!.EventFailure!(failure);
}
