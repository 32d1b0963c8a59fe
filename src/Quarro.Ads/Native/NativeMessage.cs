namespace Quarro.Ads.Engine;

/// <summary>
/// A message of the native library. Its text consists of fields, the first of which is the hash code of the object that the message is about.
/// </summary>
readonly struct NativeMessage(string text, char separator = ':')
{
    readonly string[] fields = text.Split(separator);

    public int Count => fields.Length;

    public string this[int index] => index < fields.Length ? fields[index] : throw new NativeMessageException($"field {index} is missing");

    /// <summary>Returns all fields from the given index on.</summary>
    public ReadOnlySpan<string> From(int index) => fields.AsSpan(Math.Min(index, fields.Length));

    /// <summary>Returns the object that the message is about; null when it no longer exists.</summary>
    public T? Receiver<T>(WeakReferenceMap<T> among) where T : class => among.Get(NativeInterface.NativeHandle.CreateWithNativeMessage(fields[0]));

    /// <inheritdoc cref="Receiver{T}(WeakReferenceMap{T})"/>
    /// <param name="among">The map in which to search.</param>
    /// <param name="kind">The kind of object, for the warning when it is not found.</param>
    public T? Receiver<T>(WeakReferenceMap<T> among, string kind) where T : class
    {
        var found = Receiver(among);
        if (found is null) Logger.LogWarning($"RaiseEventForNativeMessage() {kind} handle not found.");
        return found;
    }
}

/// <summary>Thrown when a message of the native library has an unexpected format.</summary>
sealed class NativeMessageException(string reason) : FormatException(reason);
