/*
 * Turns signs into pictures by arithmetic on the character code: GetSprite maps a string of
 * exactly one character to a slot in one of two arrays, and GetNumberAsSprites does so for each
 * sign of the number's invariant text. The named properties refer to the same slots, so a picture
 * assigned by name is what the lookups then return. An empty slot gives null just as an unknown
 * sign does.
 */
using System.Globalization;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>Pictures of the letters and digits, for tiles that draw them as pictures.</summary>
public sealed class LetterImageDictionary : Component
{
    /// <summary>
    /// Indexed by letter - 'A', so "C" is at 2. An array put here needs 26 slots, or looking up a
    /// late letter throws.
    /// </summary>
    [Cloned] internal Sprite?[] letters = new Sprite?[26];
    /// <summary>
    /// Indexed by the digit's value. A minus sign has no slot, so -12 gives null, numbers[1],
    /// numbers[2].
    /// </summary>
    [Cloned] internal Sprite?[] numbers = new Sprite?[10];

    /// <summary>The picture of "A" to "Z" or "0" to "9"; null for everything else.</summary>
    public Sprite? GetSprite(string? text) => text switch
    {
        [>= 'A' and <= 'Z' and var letter] => letters[letter - 'A'],
        [>= '0' and <= '9' and var digit] => numbers[digit - '0'],
        _ => null,
    };

    /// <summary>Returns one picture for each digit of a number.</summary>
    public Sprite?[] GetNumberAsSprites(int number) =>
        [.. number.ToString(CultureInfo.InvariantCulture).Select(sign => GetSprite(sign.ToString()))];

    // ---- Each picture by its name ----

    public ref Sprite? letterA => ref letters[0];
    /// <summary>
    /// Returned by reference, so assigning to the property writes into the array. The index must
    /// agree with GetSprite's arithmetic: 'B' - 'A' = 1.
    /// </summary>
    public ref Sprite? letterB => ref letters[1];
    public ref Sprite? letterC => ref letters[2];
    public ref Sprite? letterD => ref letters[3];
    public ref Sprite? letterE => ref letters[4];
    public ref Sprite? letterF => ref letters[5];
    public ref Sprite? letterG => ref letters[6];
    public ref Sprite? letterH => ref letters[7];
    public ref Sprite? letterI => ref letters[8];
    public ref Sprite? letterJ => ref letters[9];
    public ref Sprite? letterK => ref letters[10];
    public ref Sprite? letterL => ref letters[11];
    public ref Sprite? letterM => ref letters[12];
    public ref Sprite? letterN => ref letters[13];
    public ref Sprite? letterO => ref letters[14];
    public ref Sprite? letterP => ref letters[15];
    public ref Sprite? letterQ => ref letters[16];
    public ref Sprite? letterR => ref letters[17];
    public ref Sprite? letterS => ref letters[18];
    public ref Sprite? letterT => ref letters[19];
    public ref Sprite? letterU => ref letters[20];
    public ref Sprite? letterV => ref letters[21];
    public ref Sprite? letterW => ref letters[22];
    public ref Sprite? letterX => ref letters[23];
    public ref Sprite? letterY => ref letters[24];
    public ref Sprite? letterZ => ref letters[25];

    public ref Sprite? number0 => ref numbers[0];
    public ref Sprite? number1 => ref numbers[1];
    public ref Sprite? number2 => ref numbers[2];
    public ref Sprite? number3 => ref numbers[3];
    public ref Sprite? number4 => ref numbers[4];
    public ref Sprite? number5 => ref numbers[5];
    public ref Sprite? number6 => ref numbers[6];
    public ref Sprite? number7 => ref numbers[7];
    public ref Sprite? number8 => ref numbers[8];
    public ref Sprite? number9 => ref numbers[9];
}
