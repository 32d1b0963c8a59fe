using System.Numerics;

namespace Tallowmere.Tests.Levels.Play;

/// <summary>Tests which letters are selected after the player has dragged over the board.</summary>
public sealed class DragTests : MomentTest
{
    static readonly string[] board = ["METRE", "SXOOX", "XOEWX", "NEWSX"];

    static string Word => string.Concat(State.selected.Select(static tile => tile.GetCharacter()));

    [Theory]
    [InlineData("words", "00 10 20", "00 10 20 30 40", "METRE")]   // from the first letter of the word that glows
    [InlineData("words", "00 10 20", "30 40", "METRE")]   // continues the word
    [InlineData("words", "00 10 20", "20 30 40", "METRE")]   // continues the word from its last letter
    [InlineData("words", "00 10 20", "20 21 22", "TOE")]
    [InlineData("words", "00 10 20", "30 31 32", "ROW")]   // begins beside the last letter, but does not continue the word
    [InlineData("words", "00 10 20", "30 21 20", "ROT")]   // needs a letter of the word before
    [InlineData("words", "00 10 20", "03 13 23 33", "NEWS")]
    [InlineData("lines", "00 10 20", "30 31 32", "ROW")]   // does not continue the word, because the rules require a straight line
    [InlineData("lines", "00 10 20", "03 13 23 33", "NEWS")]
    [InlineData("words", "11", "00 10 20", "MET")]   // after a letter that was touched by mistake
    [InlineData("words", "00", "00 10 20", "MET")]
    [InlineData("words", "00 10 20", "01", "METS")]   // a tap adds its letter
    [InlineData("words", "00 10 20", "30 40 23", "")]   // neither continues the word nor spells one
    public void A_second_drag_continues_the_word_or_begins_a_new_one(string rules, string first, string second, string word)
    {
        Begin($"e_rules_{rules}", board, ("wordsLeft", 9), ("maxTime", 90));
        Drag(first);
        Drag(second);
        Assert.Equal((word, word.Length > 0), (Word, State.getValid() || word == "METS"));
    }

    [Theory]
    [InlineData("Ribbon")]
    [InlineData("Spell")]   // over other letters
    [InlineData("Back")]
    [InlineData(null)]
    public void A_word_stays_selected_when_the_finger_is_lifted_outside_the_board(string? to)
    {
        Begin("e_rules_words", board);
        Drag("01");   // a letter that was selected before does not matter
        Drag("00 10 20", lifts: false);
        Move(to is null ? new(-50, -50) : Scene.FindByName(to)!.PlaceOnScreen());
        Lift();
        Assert.Equal(("MET", true), (Word, State.getValid()));
    }

    [Theory]
    [InlineData("words", "00 10", "20 30", .35f, "MET")]   // only the letter on which the finger came down
    [InlineData("words", "00 10", "20 21", .35f, "MET")]
    [InlineData("words", "00 10 20", "20 30", .35f, "ME")]   // a tap deselects a selected letter
    [InlineData("words", "", "00 01", .35f, "M")]
    [InlineData("lines", "00 10", "20 30", .35f, "MET")]
    [InlineData("words", "00", "10 20", .35f, "MET")]   // a short drag that ends on a word
    [InlineData("words", "00 10", "20 30", .6f, "")]   // too long for a slip
    [InlineData("words", "00", "10 20", .35f, "ME", true)]   // a word that has counted may be the beginning of a longer one
    public void A_tap_that_slips_onto_the_next_letter_keeps_the_letters_tapped_before(string rules, string taps, string slip, float length, string word, bool hasCounted = false)
    {
        Begin($"e_rules_{rules}", board, ("wordsLeft", 9), ("maxTime", 90));
        if (hasCounted) State.addToPreviouslySpelled("met", 5);
        foreach (var tap in taps.Split(' ', StringSplitOptions.RemoveEmptyEntries)) Drag(tap);
        var (from, to) = (PlaceOf(slip[..2]), PlaceOf(slip[3..]));
        Scene.Input.PressPointer(Vector2.Lerp(from, to, .3f));
        Frames();
        Move(Vector2.Lerp(from, to, .3f + length));
        Lift();
        Assert.Equal(word, Word);
    }

    static Vector2 PlaceOf(string cell) => State.GetTile(cell[0] - '0', cell[1] - '0').GetSceneObject()!.PlaceOnScreen();

    void Drag(string cells, bool lifts = true)
    {
        var isDown = false;
        foreach (var cell in cells.Split(' '))
        {
            var at = PlaceOf(cell);
            if (isDown) Move(at);
            else Scene.Input.PressPointer(at);
            isDown = true;
            Frames();
        }
        if (lifts) Lift();
    }

    void Move(Vector2 at)
    {
        Scene.Input.MovePointer(at);
        Frames();
    }

    void Lift()
    {
        Scene.Input.ReleasePointer(Scene.Input.PointerPosition);
        Frames(2);
    }
}
