using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>Pictures of the letters and digits, for tiles that draw them as pictures.</summary>
public sealed class LetterImageDictionary : Component
{
    [Cloned] internal Sprite?[] letters = new Sprite?[26];
    [Cloned] internal Sprite?[] numbers = new Sprite?[10];

    /// <summary>The picture of "A" to "Z" or "0" to "9"; null for everything else.</summary>
    public Sprite? GetSprite(string? text) => text switch
    {
        [>= 'A' and <= 'Z' and var letter] => letters[letter - 'A'],
        [>= '0' and <= '9' and var digit] => numbers[digit - '0'],
        _ => null,
    };

    /// <summary>One picture for each sign of a number.</summary>
    public Sprite?[] GetNumberAsSprites(int number) =>
        [.. number.Written().Select(sign => GetSprite(sign.ToString()))];
}
