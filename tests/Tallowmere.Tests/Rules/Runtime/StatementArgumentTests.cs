/*
 * Checks how rule statements read their arguments: conversion to integers, validation, joining
 * into texts and the lookup of a tile's item. The helpers in TQLUtils are called directly, and
 * statements are taken by name from StatementTables.Definitions, so no rule has to be parsed or
 * run.
 */
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.Rules.Runtime.Statements;

namespace Tallowmere.Tests.Rules.Runtime;

public class StatementArgumentTests : GameTest
{
    /// <summary>
    /// 99 is the default, used for null and for types that are neither text nor number. A long
    /// keeps only its lower 32 bits: 0x1_0000_0002 becomes 2.
    /// </summary>
    [Theory]
    [InlineData("12", 12)]
    [InlineData(" -1 ", -1)]
    [InlineData(7, 7)]
    [InlineData(0x1_0000_0002L, 2)]
    [InlineData(null, 99)]
    [InlineData(true, 99)]
    public void Numbers_are_read_from_texts_and_numbers(object? argument, int number) => Assert.Equal(number, TQLUtils.GetInt(argument, 99));

    /// <summary>
    /// The default does not replace an unreadable text. 2147483648 is one more than the largest
    /// int, and unlike a long it is not cut down.
    /// </summary>
    [Theory]
    [InlineData("many")]
    [InlineData("2147483648")]
    [InlineData("1.5")]
    public void A_text_that_is_no_32_bit_integer_throws_an_exception(string argument) => Assert.Throws<FormatException>(() => TQLUtils.GetInt(argument, 99));

    [Fact]
    public void Arguments_are_checked_for_their_number_and_exact_type()
    {
        // An int passes as Object, but null does not.
        TQLUtils.ValidateArgs([5, "text", null], "cut", typeof(object), typeof(string));   // additional arguments are not checked
        Fails("cut requires 2 arguments, recieved only 1", [5]);
        Fails("cut argument #1 expected type Object, got null instead", [null, "text"]);
        Fails("cut argument #2 expected type String, got Int32 instead", [5, 5]);

        static void Fails(string message, List<object?> arguments) =>
            Assert.Equal(message, Assert.Throws<ArgumentException>(() => TQLUtils.ValidateArgs(arguments, "cut", typeof(object), typeof(string))).Message);
    }

    /// <summary>
    /// joinList leaves out null and reads only its first argument if that is a list. combineStrings
    /// keeps null as an empty part, hence the trailing separator in "a_b_".
    /// </summary>
    [Theory]
    [InlineData("joinList", "[a, 2]", "a", null, 2)]
    [InlineData("joinList", "[x, y]", new[] { "x", "y" }, "left out")]
    [InlineData("joinList", "", new string[0])]
    [InlineData("combineStrings", "a_b_", "_", "a", "b", null)]
    [InlineData("combineStrings", "1.5", "-", 1.5f)]
    [InlineData("getEtid", "", "level")]   // no level is being played
    public void Lists_and_strings_are_joined_into_one_text(string statement, string text, params object?[] arguments) =>
        Assert.Equal(text, StatementTables.Definitions[statement]([.. arguments]));

    /// <summary>
    /// The last part of a dotted counter name is tried as an item id first. If it is no text or
    /// names no registered item, itemId is tried next.
    /// </summary>
    [Theory]
    [InlineData("e_gem", null, "e_gem")]
    [InlineData("level.e_gem", null, "e_gem")]
    [InlineData("player.inventory.e_gem", null, "e_gem")]
    [InlineData("player.inventory.nothing", "e_xp", "e_xp")]
    [InlineData(3L, "e_xp", "e_xp")]
    [InlineData(null, "nothing", null)]
    public void The_item_of_a_special_tile_is_found_by_its_counter_or_its_id(object? counter, string? itemId, string? item)
    {
        HeadlessItems.Register("e_gem", "e_xp");
        Assert.Equal(item is not null, TQLUtils.TryGetTileSettingItem(new() { ["counter"] = counter, ["itemId"] = itemId }, out Item? found));
        Assert.Equal(item, found?.ModelId);
    }
}
