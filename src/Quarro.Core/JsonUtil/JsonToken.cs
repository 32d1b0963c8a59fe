namespace Quarro.Core.JsonUtil;

/// <summary>The kinds of token, each recognised by its first character. Flags, so that several can be expected at once.</summary>
[Flags]
public enum JsonToken : short
{
    Undefined = 0,
    Whitespace = 1,
    Null = 2,
    True = 4,
    False = 8,
    Text = 16,
    String = Text,   // messages show the name that is declared last
    Number = 32,
    ObjectBegin = 64,
    ObjectEnd = 128,
    ArrayBegin = 256,
    ArrayEnd = 512,
    Colon = 1024,
    Comma = 2048,
}
