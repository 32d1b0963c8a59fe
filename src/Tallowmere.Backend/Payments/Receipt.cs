using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Payments;

/// <summary>The receipt for a purchase on Google Play.</summary>
sealed record Receipt(string Order, string Product, long Time)
{
    /// <summary>Reads a receipt; returns null if it is invalid or not signed by the store.</summary>
    public static Receipt? Read(Call call, string? data, string? signature)
    {
        if (data == null || signature == null || call.Options.GooglePublicKey is not { } publicKey)
            return null;

        using var key = RSA.Create();
        key.ImportSubjectPublicKeyInfo(Convert.FromBase64String(publicKey), out _);
        var signed = new byte[key.KeySize / 8];
        if (!Convert.TryFromBase64String(signature, signed, out var length)
            || !key.VerifyData(Encoding.UTF8.GetBytes(data), signed.AsSpan(0, length), HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1))
            return null;

        try
        {
            var json = (JsonObject)JsonNode.Parse(data)!;
            var order = json.Text("orderId") is { Length: > 0 } id ? id : OrderOf(json.RequireText("purchaseToken"));
            return new Receipt(order, json.RequireText("productId"), json.Number("purchaseTime") ?? 0);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>The id that clients use for a purchase without an order, such as a redeemed code: a hash of its token.</summary>
    static string OrderOf(string purchaseToken) => Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes(purchaseToken)));
}
