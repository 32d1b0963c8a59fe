using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>
/// Receives the responses of native plug-ins. Register a callback and pass its id to the plug-in, which sends its response to the method <see
/// cref="InvokeCallback"/> of the scene object <see cref="SceneObjectName"/>.
/// </summary>
public sealed class PluginCallbackBridge : Component
{
    public const string SceneObjectName = "PluginCallbackBridge";

    const int maxCallbacks = 1024;

    static readonly Lock callbacksLockObject = new();
    static PluginCallbackBridge? instance;

    readonly Dictionary<string, PluginCallback> callbacks = [];
    int callbackIndex;

    /// <summary>The only bridge, created when first needed.</summary>
    public static PluginCallbackBridge Instance => instance ?? Scene.Current.Create(SceneObjectName).Add<PluginCallbackBridge>();

    /// <summary>
    /// Registers a callback and returns the id for the plug-in. When too many are registered, logs an error and returns an id without a
    /// callback.
    /// </summary>
    /// <param name="keepRegisteredOnCallback">Whether the callback stays registered after the first response, because more will follow.</param>
    public static string? RegisterPluginCallback(Action<PluginCallbackResult> callback, bool keepRegisteredOnCallback)
    {
        if (!Preconditions.NotNull(callback, "callback")) return null;

        lock (callbacksLockObject)
        {
            var bridge = Instance;
            var id = (++bridge.callbackIndex).ToString(CultureInfo.InvariantCulture);
            if (bridge.callbacks.Count < maxCallbacks)
            {
                bridge.callbacks.Add(id, new(keepRegisteredOnCallback, callback));
                Log<PluginCallbackBridge>.Trace("Plugin callback with id: " + id + " registered");
            }
            else Log<PluginCallbackBridge>.Error("Plugin callback with id: " + id + " was not registered because maximum number of registered callbacks was reached.");
            return id;
        }
    }

    /// <summary>Registers a callback that expects data and error as strings.</summary>
    /// <inheritdoc cref="RegisterPluginCallback"/>
    public static string? RegisterCallback(Action<PluginCallbackData> callback, bool keepRegisteredOnCallback) => Preconditions.NotNull(callback, "callback")
        ? RegisterPluginCallback(result => callback(new(result.CallbackId!, result.Data, result.Error)), keepRegisteredOnCallback)
        : null;

    public static bool UnregisterCallback(string callbackId)
    {
        if (!Preconditions.NotNull(callbackId, "callbackId")) return false;

        lock (callbacksLockObject)
        {
            if (Instance.callbacks.Remove(callbackId))
            {
                Log<PluginCallbackBridge>.Trace("Plugin callback with id: " + callbackId + " unregistered");
                return true;
            }
        }
        Log<PluginCallbackBridge>.Warn("The callback identified by {0} was not found. Did not remove anything.", callbackId);
        return false;
    }

    /// <summary>Receives the response of a plug-in: a JSON object with the callback's id, and data or an error.</summary>
    public void InvokeCallback(string rawResponse)
    {
        if (Json.DeserializeObject(rawResponse, out _) is not { } response)
        {
            Log<PluginCallbackBridge>.Error("Could not deserialize to JSON.");
            return;
        }
        if (CollectionsUtil.GetString(response, "callbackId", null) is not { } id)
        {
            Log<PluginCallbackBridge>.Error("CallbackId was null.");
            return;
        }

        var (data, error) = (response.GetValueOrDefault("data"), response.GetValueOrDefault("error"));
        PluginCallback callback;
        lock (callbacksLockObject)
        {
            if (!callbacks.TryGetValue(id, out callback))
            {
                Log<PluginCallbackBridge>.Warn("Callback with ID {0} cannot be found. This may have been unregistered purposely, but notifying just in case not. Called with data: {1}, error: {2}", id, LogText.Body(Json.Serialize(data)), LogText.Body(Json.Serialize(error)));
                return;
            }
            if (!callback.KeepRegisteredOnCallback) callbacks.Remove(id);
        }
        callback.Callback(new(id, data, error));
        Log<PluginCallbackBridge>.Trace("Plugin callback with id: " + id + " invoked");
    }

    protected override void OnCreated()
    {
        if (instance is null)
        {
            instance = this;
            Object.Name = SceneObjectName;
            return;
        }
        Log<PluginCallbackBridge>.Warn("There should only be one instance of PluginCallbackBridge. Removing this one.");
        Object.DestroyNow();
    }

    protected override void OnDestroyed()
    {
        if (instance == this) instance = null;
    }

    readonly record struct PluginCallback(bool KeepRegisteredOnCallback, Action<PluginCallbackResult> Callback);
}
