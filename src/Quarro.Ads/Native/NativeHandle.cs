using System.Globalization;
using Vessel;

namespace Quarro.Ads.Engine;

public static partial class NativeInterface
{
    /// <summary>
    /// Identifies an object of the native library. Messages of the library contain only the hash code of an object, so <see cref="Equals(NativeHandle)"/>
    /// compares hash codes, which finds the object for a message. The operators compare the objects; without an object, a handle equals <see
    /// cref="Zero"/>.
    /// </summary>
    public readonly struct NativeHandle : IEquatable<NativeHandle>
    {
        public readonly object? NativeObject;
        public readonly int hash;

        public NativeHandle(object? nativeObject) =>
            (NativeObject, hash) = (nativeObject, nativeObject is null ? 0 : Java.Call<int>(nativeObject, "hashCode"));

        NativeHandle(object? nativeObject, int hash) => (NativeObject, this.hash) = (nativeObject, hash);

        public static NativeHandle Zero => default;

        /// <summary>Creates the key for finding the object whose hash code is in a message.</summary>
        public static NativeHandle CreateWithNativeMessage(string? text) => new(null, HashIn(text));

        internal static NativeHandle Find(string? text, Func<int, object?> find) => HashIn(text) is var hash ? new(find(hash), hash) : default;

        static int HashIn(string? text) =>
            text is null ? 0
            : int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var hash) ? hash
            : throw new NativeMessageException("it contains no hash code");

        public bool Equals(NativeHandle other) => hash == other.hash;
        public override bool Equals(object? other) => other is NativeHandle handle && Equals(handle);
        public override int GetHashCode() => hash;

        public static bool operator ==(NativeHandle a, NativeHandle b) => ReferenceEquals(a.NativeObject, b.NativeObject);
        public static bool operator !=(NativeHandle a, NativeHandle b) => !(a == b);
    }
}
