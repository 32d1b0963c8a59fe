using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Storage;

/// <summary>The types of blobs: append blobs grow, increment blobs are counters, and private blobs are accessible only to their player.</summary>
public enum BlobType { Regular, Append, Private, Increment, PrivateIncrement }

/// <summary>Identifies a blob by its player and its name.</summary>
public sealed class BlobId(Pid userId, string blobName) : DataObject, IEquatable<BlobId>
{
    public Pid UserId { get; } = userId;
    public string BlobName { get; } = blobName;

    public bool Equals(BlobId? other) => other is not null && UserId == other.UserId && BlobName == other.BlobName;

    public override bool Equals(object? obj) => Equals(obj as BlobId);

    public override int GetHashCode() => RotateBits(UserId.GetHashCode() ^ (BlobName?.GetHashCode() ?? 0), 2);

    public override string ToString() => $"[BlobId: UserId={UserId}, BlobName={BlobName}]";
}

/// <summary>
/// The version of a blob, as a token. A write with an outdated token is refused, so that two copies of the game cannot overwrite each
/// other's saves.
/// </summary>
public readonly struct Cas : IEquatable<Cas>
{
    readonly long cas;

    public Cas(long cas) => this.cas = cas;

    /// <summary>Parses the text of a token. An empty text means 0.</summary>
    public Cas(string? cas)
    {
        if (string.IsNullOrEmpty(cas)) return;
        var parsed = long.TryParse(cas, NumberStyles.Integer, CultureInfo.InvariantCulture, out this.cas);
        Preconditions.True(parsed, "unable to parse '{0}' as long", cas);
    }

    public long ToLong() => cas;

    public bool Equals(Cas other) => cas == other.cas;
    public override bool Equals(object? obj) => obj is Cas other && Equals(other);
    public override int GetHashCode() => cas.GetHashCode();
    public override string ToString() => cas.ToString(CultureInfo.InvariantCulture);

    public static bool operator ==(Cas a, Cas b) => a.cas == b.cas;
    public static bool operator !=(Cas a, Cas b) => a.cas != b.cas;
}

/// <summary>The text of a blob and its token.</summary>
/// <param name="isBlobChanged">False if the blob still has the token that the caller specified; the text is then empty.</param>
public sealed class BlobData(string blob, Cas cas, bool isBlobChanged = true)
{
    public string Blob { get; } = blob;
    public Cas Cas { get; } = cas;
    public bool IsBlobChanged { get; } = isBlobChanged;
}

/// <summary>Status codes in storage responses that do not simply mean success or failure.</summary>
public static class StorageStatusCode
{
    public static readonly string NotModified = "1.1";
}
