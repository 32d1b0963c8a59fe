namespace Quarro.Ads.Engine;

/// <summary>A text of the native library, whose fields are known by their places. The first one names whom it is about.</summary>
readonly struct NativeMessage(string text, char separator = ':')
{
    readonly string[] fields = text.Split(separator);

    public int Count => fields.Length;

    public string this[int index] => index < fields.Length ? fields[index] : throw new NativeMessageException($"field {index} is missing");

    /// <summary>All fields from one on.</summary>
    public ReadOnlySpan<string> From(int index) => fields.AsSpan(Math.Min(index, fields.Length));

    /// <summary>The live object that it is about.</summary>
    public T? Receiver<T>(WeakReferenceMap<T> among) where T : class => among.Get(NativeInterface.NativeHandle.CreateWithNativeMessage(fields[0]));

    /// <inheritdoc cref="Receiver{T}(WeakReferenceMap{T})"/>
    /// <param name="among">Where to look.</param>
    /// <param name="kind">What the log calls it when it is not there.</param>
    public T? Receiver<T>(WeakReferenceMap<T> among, string kind) where T : class
    {
        var found = Receiver(among);
        if (found is null) Logger.LogWarning($"RaiseEventForNativeMessage() {kind} handle not found.");
        return found;
    }
}

/// <summary>A message of the native library is not what its kind promises.</summary>
sealed class NativeMessageException(string reason) : FormatException(reason);
