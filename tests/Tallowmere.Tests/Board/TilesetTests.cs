/*
 * Checks how a tileset is read from JSON and what can be asked of it afterwards. Read creates a
 * controller in the scene, gives it the assets and applies the text; the tests then look at the
 * tile pool, looks, settings, groups and effects. Optional values that are left out or unusable
 * fall back to defaults or are skipped, whereas mistakes in the tile prefab or the special tiles
 * raise an exception.
 */
using Quarro.Core.Tests;
using Tallowmere.Board;
using Vessel;

namespace Tallowmere.Tests.Board;

public class TilesetTests : BoardTest
{
    /// <summary>
    /// Exceptions from the text are passed on, which the test of invalid tilesets relies on.
    /// </summary>
    TilesetController Read(string json)
    {
        var tileset = Scene.Create("Tiles").Add<TilesetController>();
        tileset.Init(Assets);
        tileset.ModifyFromJSON(json);
        return tileset;
    }

    [Fact]
    public void A_tileset_with_few_settings_has_only_the_26_letters()
    {
        // Capturing starts before Read, because the complaint about the colour is logged while the
        // text is read.
        using var log = new CapturedLog();
        var tileset = Read("""
            {"tilesetName":"Bare","tilePrefab":"Prefabs/Tiles/Letter","defaultSpriteLocation":"Tiles/Parchment",
             "defaultFontColor":"#102030","validFontColor":"102030","invalidFontColor":"#fff","multipliedFontColor":""}
            """);
        Assert.Equal(Enumerable.Range('A', 26).Select(static letter => $"{(char)letter}"), tileset.tilePool.Keys);
        Assert.Empty(tileset.TileSettings);
        Assert.False(tileset.IsCharacterInTileGroup("A", "vowels"));
        // "102030" lacks its # and falls back to black with a log message, while the short form
        // "#fff" is accepted as white.
        Assert.Equal((Color.Hex("#102030"), Color.Black, Color.White), (tileset.Default.Color, tileset.Valid.Color, tileset.Invalid.Color));
        // An empty colour for multiplied tiles means the default look and is not logged as a
        // mistake.
        Assert.Equal(tileset.Default, tileset.Multiplied);
        Assert.NotNull(tileset.defaultSprite);
        Assert.Equal((tileset.defaultSprite, Color.Black, Color.White), (tileset.multipliedSprite, tileset.validFont, tileset.invalidFont));

        Assert.Null(tileset.spawnPFX("lineFX", Grid.Object));
        Assert.Equal(["Did not parse color value from hex: 102030", "prefab name lineFX has no matching entity id in the tileset Bare"], log.Messages);
    }

    [Fact]
    public void Special_tiles_have_prefabs_and_settings_of_their_own()
    {
        var tileset = Read("""
            {"tilePrefab":"Prefabs/Tiles/Letter","DefaultTileNames":["A","E"],"defaultFontColor":"#000","validFontColor":"#000","invalidFontColor":"#000",
             "specials":[{"symbol":"%","prefab":"Prefabs/Tiles/Treasure","settings":{"itemId":"e_item_gem","value":3,"share":3.5,"actionName":"open","gravity":false,"since":"2024-02-03T04:05:06+07:00"}}],
             "prefabs":{"popFX":"e_fx_pop","lost":"e_fx_nowhere","odd":5},"tileGroups":{"vowels":["A","E"],"odd":5}}
            """);
        // DefaultTileNames replaces the alphabet, and the symbols of special tiles are added to
        // it.
        Assert.Equal(["A", "E", "%"], tileset.tilePool.Keys);
        var tile = tileset.GetObjectByTile("%")!;
        // Settings whose names match members of the prefab's components are applied to them,
        // whichever component has the member.
        Assert.Equal(("open", false, 3), (tile.Get<TileController>()!.actionName, tile.Get<TileController>()!.gravity, tile.Get<ItemTile>()!.value));
        Assert.True(tileset.TryGetTileSetting("%", "itemId", out string? item) && item == "e_item_gem");
        Assert.True(tileset.TryGetTileSetting("%", "value", out long value) && value == 3);
        // The date has to come back as the very text that was written, with its offset, and not
        // converted to a date.
        Assert.True(tileset.TryGetTileSetting("%", "since", out string? since) && since == "2024-02-03T04:05:06+07:00");
        // A lookup fails if the value does not fit the requested type, as 3.5 does not fit a long,
        // or if the tile has no settings, like "A".
        Assert.False(tileset.TryGetTileSetting("%", "share", out long _));
        Assert.False(tileset.TryGetTileSetting("A", "itemId", out item));
        Assert.Contains(tileset.GetRandomSupportedNonSpecialCharacter(), new[] { "A", "E" });

        Assert.Equal((true, false, false), (tileset.IsCharacterInTileGroup("E", "vowels"), tileset.IsCharacterInTileGroup("e", "vowels"), tileset.IsCharacterInTileGroup("E", "odd")));
        // The entry that is not a text is dropped. "lost" is kept although its entity does not
        // exist, and only looking up the effect fails.
        Assert.Equal(["popFX", "lost"], tileset.prefabs.Keys);
        Assert.False(tileset.TryGetPFX("lost", out _));
        // The effect is placed one unit below its target's depth value.
        Assert.Equal(Grid.Transform.Position.Z - 1, tileset.spawnPFX("popFX", Grid.Object)!.Transform.Position.Z);
    }

    /// <summary>
    /// Each case breaks one thing: the syntax, the kind of the root, the tile prefab, the list of
    /// specials, or one entry in it. In the last one the entry is well formed, but its symbol is
    /// already taken by the letter "A".
    /// </summary>
    [Theory]
    [InlineData("""{"tilePrefab":"Prefabs/Tiles/Letter" """)]
    [InlineData("""["Prefabs/Tiles/Letter"]""")]
    [InlineData("""{}""")]
    [InlineData("""{"tilePrefab":"Prefabs/Tiles/Nothing"}""")]
    [InlineData("""{"tilePrefab":"Prefabs/Tiles/Letter","specials":{}}""")]
    [InlineData("""{"tilePrefab":"Prefabs/Tiles/Letter","specials":["$"]}""")]
    [InlineData("""{"tilePrefab":"Prefabs/Tiles/Letter","specials":[{"symbol":"$"}]}""")]
    [InlineData("""{"tilePrefab":"Prefabs/Tiles/Letter","specials":[{"symbol":1,"prefab":"Prefabs/Tiles/Treasure"}]}""")]
    [InlineData("""{"tilePrefab":"Prefabs/Tiles/Letter","specials":[{"symbol":"$","prefab":"Prefabs/Tiles/Nothing"}]}""")]
    [InlineData("""{"tilePrefab":"Prefabs/Tiles/Letter","specials":[{"symbol":"A","prefab":"Prefabs/Tiles/Treasure"}]}""")]
    public void An_invalid_tileset_is_refused(string json) => Assert.ThrowsAny<Exception>(() => Read(json));

    [Fact]
    public void Numbers_are_shown_digit_by_digit()
    {
        var digits = Tileset.GetObjectByTile("A")!.Get<LetterImageDictionary>()!;
        // The digits come with the highest place first, so 120 gives the sprites for 1, 2 and 0.
        Assert.Equal([digits.numbers[1], digits.numbers[2], digits.numbers[0]], digits.GetNumberAsSprites(120));
        Assert.Same(digits.number7, digits.GetSprite("7"));
        // Replacing a sprite after the dictionary has already been used must still take effect in
        // the next lookup.
        digits.letterQ = digits.number1;
        Assert.Same(digits.number1, digits.GetSprite("Q"));
        Assert.Null(digits.GetSprite("a"));
        Assert.Null(digits.GetSprite("10"));
    }
}
