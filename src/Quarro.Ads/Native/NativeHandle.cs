using System.Globalization;
using Vessel;

namespace Quarro.Ads.Engine;

public static partial class NativeInterface
{
    /// <summary>
    /// The identity of an object of the native library. Its messages name objects by their hash alone: so <see cref="Equals(NativeHandle)"/>
    /// compares hashes, and finds the object that a message is about. The operators compare the objects: whatever has none is empty.
    /// </summary>
    public readonly struct NativeHandle : IEquatable<NativeHandle>
    {
        public readonly object? NativeObject;
        public readonly int hash;

        public NativeHandle(object? nativeObject) =>
            (NativeObject, hash) = (nativeObject, nativeObject is null ? 0 : Java.Call<int>(nativeObject, "hashCode"));

        NativeHandle(object? nativeObject, int hash) => (NativeObject, this.hash) = (nativeObject, hash);

        public static NativeHandle Zero => default;

        /// <summary>The key of the object that a message names.</summary>
        public static NativeHandle CreateWithNativeMessage(string? text) => new(null, HashIn(text));

        internal static NativeHandle Find(string? text, Func<int, object?> find) => HashIn(text) is var hash ? new(find(hash), hash) : default;

        static int HashIn(string? text) =>
            text is null ? 0
            : int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var hash) ? hash
            : throw new NativeMessageException("it names no object");

        public bool Equals(NativeHandle other) => hash == other.hash;
        public override bool Equals(object? other) => other is NativeHandle handle && Equals(handle);
        public override int GetHashCode() => hash;

        public static bool operator ==(NativeHandle a, NativeHandle b) => ReferenceEquals(a.NativeObject, b.NativeObject);
        public static bool operator !=(NativeHandle a, NativeHandle b) => !(a == b);
    }
}
