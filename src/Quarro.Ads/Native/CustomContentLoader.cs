/*
 * Lets the game load ads as data and draw them itself. loadCustomContent sends a request with the
 * loader's handle, and the answer arrives later as a message that RaiseEventForNativeMessage
 * matches to a loader through existingLoaders. Loaded items become CustomContent objects, which
 * report their display, clicks and disposal to the library by line item id. Loaders and items are
 * disposed separately, and a disposed loader raises no more events.
 */
using System.Text;
using Vessel;
using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>Loads ads that the game draws itself. Each one is a JSON document.</summary>
public sealed class CustomContentLoader : IDisposable
{
    public enum NativeMessageType { ContentLoaded, ContentFailedToLoad, HandledClick, FailedHandleClick }

    static readonly WeakReferenceMap<CustomContentLoader> existingLoaders = new();

    bool disposed;

    /// <summary>
    /// The initializer of Handle runs before this body, so the handle is already set when the
    /// loader is registered under it.
    /// </summary>
    public CustomContentLoader() => existingLoaders.Add(Handle, this);

    /// <summary>
    /// The arguments take the slot name from the message and not from SlotName, which a later
    /// request may already have replaced.
    /// </summary>
    public event EventHandler<ContentLoadedEventArgs>? ContentLoaded;
    public event EventHandler<ContentLoadedEventArgs>? ContentFailedToLoad;
    public event EventHandler<ClickEventArgs>? HandledClick;
    public event EventHandler<ClickEventArgs>? FailedHandleClick;

    public NativeHandle Handle { get; } = CreateCustomContentLoader();

    /// <summary>The slot for which content was last loaded.</summary>
    public string? SlotName { get; private set; }

    public void loadCustomContent(string? adSlotName)
    {
        SlotName = adSlotName;
        LoadCustomContent(Handle, adSlotName);
    }

    public void Dispose()
    {
        if (disposed) return;
        // Set before the library is called, so that a message that arrives during the destruction
        // is dropped and a second Dispose does nothing.
        disposed = true;
        DestroyCustomContentLoader(Handle);
        existingLoaders.Remove(Handle);
    }

    // ---- Events of the ad library ----

    public static void RaiseEventForNativeMessage(string message, NativeMessageType type)
    {
        // The items of a loaded message have fields of their own, so the outer fields are split at
        // '|' and the inner ones at the default separator of NativeMessage.
        var fields = new NativeMessage(message, '|');
        if (fields.Receiver(existingLoaders) is not { disposed: false } loader) return;
        switch (type)
        {
            // Without a subscriber the items are neither decoded nor created, so no CustomContent
            // is left that nobody could dispose.
            case NativeMessageType.ContentLoaded when loader.ContentLoaded is { } loaded: loaded(loader, loader.CreateCustomContent(fields)); break;
            case NativeMessageType.ContentFailedToLoad: loader.ContentFailedToLoad?.Invoke(loader, new(fields[1], fields[2], null)); break;
            case NativeMessageType.HandledClick:
                // The count includes field 0, which is not read here, so a full message has 4
                // fields, with slot, line item and URL in 1 to 3. With any other count the event
                // is still raised, but its values are all null.
                loader.HandledClick?.Invoke(loader, fields.Count == 4 ? new(fields[1], fields[2], fields[3], null) : new());
                break;
            case NativeMessageType.FailedHandleClick:
                loader.FailedHandleClick?.Invoke(loader, fields.Count == 5 ? new(fields[1], fields[2], fields[3], fields[4]) : new());
                break;
        }
    }

    ContentLoadedEventArgs CreateCustomContent(NativeMessage message)
    {
        var contents = new List<CustomContent>();
        foreach (var item in message.From(2))
        {
            var fields = new NativeMessage(item);
            // One payload that is no Base64 ends the whole message: the exception leaves this
            // method before ContentLoaded is raised, even if earlier items were good.
            contents.Add(new(this, fields[0], fields[1], Decode(fields[2])));
        }
        foreach (var content in contents) EngineLog.Info(content.JSONPayloadString);
        return new(message[1], null, contents);
    }

    static string Decode(string payload)
    {
        try { return Encoding.UTF8.GetString(Convert.FromBase64String(payload)); }
        catch (FormatException) { throw new NativeMessageException("an item is no Base64"); }
    }

    /// <summary>
    /// Serves both results of a load: errorMessage is null after a success, customContents after a
    /// failure.
    /// </summary>
    public sealed class ContentLoadedEventArgs(string? adSlotName, string? errorMessage, IReadOnlyList<CustomContent>? customContents) : EventArgs
    {
        public readonly string? adSlotName = adSlotName;
        public readonly string? errorMessage = errorMessage;
        public readonly IReadOnlyList<CustomContent>? customContents = customContents;
    }

    public sealed class ClickEventArgs(string? adSlotName = null, string? lineItemId = null, string? urlString = null, string? errorMessage = null) : EventArgs
    {
        public readonly string? adSlotName = adSlotName;
        public readonly string? lineItemId = lineItemId;
        public readonly string? urlString = urlString;
        public readonly string? errorMessage = errorMessage;
    }
}

/// <summary>An ad that the game draws itself. The game reports when it was displayed and clicked.</summary>
public sealed class CustomContent : IDisposable
{
    /// <summary>
    /// Keeps the loader reachable while the game holds one of its contents, so that its events can
    /// still report handled clicks.
    /// </summary>
    readonly CustomContentLoader mLoader;
    bool disposed;

    internal CustomContent(CustomContentLoader loader, string lineItemId, string slotName, string payload) =>
        (mLoader, this.lineItemId, this.slotName, JSONPayloadString) = (loader, lineItemId, slotName, payload);

    public string lineItemId { get; }
    public string slotName { get; }

    /// <summary>The JSON document that describes the ad.</summary>
    public string JSONPayloadString { get; }

    public void TrackDisplayed() => TrackDisplayedCustomContent(mLoader.Handle, lineItemId);
    public void TrackFailedToDisplay(string? message) => TrackFailedToDisplayCustomContent(mLoader.Handle, lineItemId, message);

    /// <summary>Reports a click that the game handles itself.</summary>
    public void TrackClicked(string? url) => TrackClickedCustomContent(mLoader.Handle, lineItemId, url);

    /// <summary>Reports a click that the library handles. The loader's events report the result.</summary>
    public void TrackAndHandleClicked(string? url) => HandleAndTrackClickedCustomContent(mLoader.Handle, lineItemId, url);

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        DestroyCustomContent(mLoader.Handle, lineItemId);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Runs only if Dispose did not suppress it. It just logs, and only while Logger.Enabled is
    /// set.
    /// </summary>
    ~CustomContent() => Logger.LogWarning("Dispose() has not been called. The Custom Content object is leaking.");
}
