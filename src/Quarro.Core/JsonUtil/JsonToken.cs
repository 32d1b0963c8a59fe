namespace Quarro.Core.JsonUtil;

/// <summary>What a character can start; also sets of these.</summary>
[Flags]
public enum JsonToken : short
{
    Undefined = 0,
    Whitespace = 1,
    Null = 2,
    True = 4,
    False = 8,
    Text = 16,
    String = Text,   // the later of two names is the one that messages show
    Number = 32,
    ObjectBegin = 64,
    ObjectEnd = 128,
    ArrayBegin = 256,
    ArrayEnd = 512,
    Colon = 1024,
    Comma = 2048,
}
