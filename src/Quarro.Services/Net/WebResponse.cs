using System.Globalization;
using System.Text;
using Quarro.Core.QLogger;

namespace Quarro.Core.Net;

/// <summary>The response of a server.</summary>
public interface IWebResponse
{
    string? Text { get; }
    byte[]? Bytes { get; }
    int Status { get; }
    Dictionary<string, string>? Headers { get; }

    /// <summary>Returns the value of a header, or null if there is none. The case of the name does not matter.</summary>
    string? GetHeader(string headerName);
}

/// <inheritdoc cref="IWebResponse"/>
public sealed class BasicWebResponse : IWebResponse
{
    readonly Dictionary<string, string> lowerCaseHeaders = [];
    byte[]? bytes;

    public BasicWebResponse(int status, string? text, byte[]? bytes, Dictionary<string, string>? headers)
    {
        (Status, Text, Headers, this.bytes) = (status, text, headers, bytes);
        foreach (var (name, value) in headers ?? []) lowerCaseHeaders[name.ToLowerInvariant()] = value;
    }

    public string? Text { get; }
    public int Status { get; }
    public Dictionary<string, string>? Headers { get; }

    public byte[]? Bytes => bytes ??= Text is null ? null : Encoding.UTF8.GetBytes(Text);

    public string? GetHeader(string headerName) => lowerCaseHeaders.GetValueOrDefault(headerName.ToLowerInvariant());

    public override string ToString()
    {
        var text = new StringBuilder();
        foreach (var (name, value) in Headers ?? []) text.Append(CultureInfo.InvariantCulture, $"response.header: {name} = {LogText.Header(name, value)}\n");
        return text.Append(CultureInfo.InvariantCulture, $"response.Status = {Status}\nresponse.Text = {LogText.Body(Text)}\n").ToString();
    }
}
