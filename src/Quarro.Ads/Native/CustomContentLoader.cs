using System.Text;
using Vessel;
using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>Asks for ads that the game draws itself: each comes as a document that says what to show.</summary>
public sealed class CustomContentLoader : IDisposable
{
    public enum NativeMessageType { ContentLoaded, ContentFailedToLoad, HandledClick, FailedHandleClick }

    static readonly WeakReferenceMap<CustomContentLoader> existingLoaders = new();

    bool disposed;

    public CustomContentLoader() => existingLoaders.Add(Handle, this);

    public event EventHandler<ContentLoadedEventArgs>? ContentLoaded, ContentFailedToLoad;
    public event EventHandler<ClickEventArgs>? HandledClick, FailedHandleClick;

    public NativeHandle Handle { get; } = CreateCustomContentLoader();

    /// <summary>For which it was asked last.</summary>
    public string? SlotName { get; private set; }

    public void loadCustomContent(string? adSlotName)
    {
        SlotName = adSlotName;
        LoadCustomContent(Handle, adSlotName);
    }

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        DestroyCustomContentLoader(Handle);
        existingLoaders.Remove(Handle);
    }

    // ---- What the library says ----

    public static void RaiseEventForNativeMessage(string message, NativeMessageType type)
    {
        var fields = new NativeMessage(message, '|');
        if (fields.Receiver(existingLoaders) is not { disposed: false } loader) return;
        switch (type)
        {
            case NativeMessageType.ContentLoaded when loader.ContentLoaded is { } loaded: loaded(loader, loader.CreateCustomContent(fields)); break;
            case NativeMessageType.ContentFailedToLoad: loader.ContentFailedToLoad?.Invoke(loader, new(fields[1], fields[2], null)); break;
            case NativeMessageType.HandledClick:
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

    public sealed class ContentLoadedEventArgs(string? adSlotName, string? errorMessage, IReadOnlyList<CustomContent>? customContents) : EventArgs
    {
        public readonly string? adSlotName = adSlotName, errorMessage = errorMessage;
        public readonly IReadOnlyList<CustomContent>? customContents = customContents;
    }

    public sealed class ClickEventArgs(string? adSlotName = null, string? lineItemId = null, string? urlString = null, string? errorMessage = null) : EventArgs
    {
        public readonly string? adSlotName = adSlotName, lineItemId = lineItemId, urlString = urlString, errorMessage = errorMessage;
    }
}

/// <summary>One of those ads. Whoever draws it reports here what the player saw and pressed.</summary>
public sealed class CustomContent : IDisposable
{
    readonly CustomContentLoader mLoader;
    bool disposed;

    internal CustomContent(CustomContentLoader loader, string lineItemId, string slotName, string payload) =>
        (mLoader, this.lineItemId, this.slotName, JSONPayloadString) = (loader, lineItemId, slotName, payload);

    public string lineItemId { get; }
    public string slotName { get; }

    /// <summary>What to show.</summary>
    public string JSONPayloadString { get; }

    public void TrackDisplayed() => TrackDisplayedCustomContent(mLoader.Handle, lineItemId);
    public void TrackFailedToDisplay(string? message) => TrackFailedToDisplayCustomContent(mLoader.Handle, lineItemId, message);

    /// <summary>The game deals with the press itself.</summary>
    public void TrackClicked(string? url) => TrackClickedCustomContent(mLoader.Handle, lineItemId, url);

    /// <summary>The library deals with the press, and the loader tells how that went.</summary>
    public void TrackAndHandleClicked(string? url) => HandleAndTrackClickedCustomContent(mLoader.Handle, lineItemId, url);

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        DestroyCustomContent(mLoader.Handle, lineItemId);
        GC.SuppressFinalize(this);
    }

    ~CustomContent() => Logger.LogWarning("Dispose() has not been called. The Custom Content object is leaking.");
}
