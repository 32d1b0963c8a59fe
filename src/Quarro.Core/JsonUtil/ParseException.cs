namespace Quarro.Core.JsonUtil;

/// <summary>Thrown when text is not the JSON that the caller of the reader expected.</summary>
public class ParseException(string message, TextLocation location, string lastToken) : Exception(message)
{
    public TextLocation Location { get; } = location;

    /// <summary>The text from the start of the last token to where the reader stopped.</summary>
    public string LastToken { get; } = lastToken;
}
