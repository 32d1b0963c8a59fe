/*
 * Reads small pieces of JSON into the game's records and compares the results field by field. The
 * cases cover names and numbers for enum values, fields that are missing, and the JSON text that
 * display elements keep of themselves.
 */
using System.Numerics;
using Tallowmere.App.Tutorial;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.UI.Tooltips;
using Vessel;

namespace Tallowmere.Tests.Progress;

/// <summary>Tests reading records of the content.</summary>
public class ConfigRecordTests
{
    [Fact]
    public void A_script_is_read_with_its_steps_pages_and_highlights()
    {
        // The types are given once as a name and once as the number 2, which must be read as
        // Tooltip. In the same way orientation 6 must become Left.
        var script = JsonUtils.DeserializeFromString<ScriptableActionData>("""
            {
              "eTID": "e_script", "nextScriptableActionId": ["e_next"],
              "systemEvents": [{ "systemEvent": "OnLevelStarted", "eventData": "e_level_101" }],
              "actions": [
                { "type": "DisableUiInput" },
                {
                  "type": 2, "delayMs": 500, "nonBlocking": true,
                  "tooltipParams": { "pages": [{ "bodyLocKey": "hello", "location": "TopCenter", "advancementParams": [{ "type": "Timed", "timedMs": 2000 }] }] },
                  "focusParams": { "elementId": "grid", "style": "FingerDrag", "orientation": 6, "offset": { "x": 3, "y": -4 }, "scrimColor": { "r": 255, "g": 128, "b": 0, "a": 200 } }
                }
              ]
            }
            """)!;

        Assert.Equal(("e_script", "e_next"), (script.ModelId, script.NextScriptableActionId![0]));
        Assert.Equal(("OnLevelStarted", "e_level_101"), (script.SystemEvents![0].SystemEvent, script.SystemEvents[0].EventData));
        var (first, second) = (script.Actions![0], script.Actions[1]);
        // A field that is missing from the JSON stays null.
        Assert.Equal((ScriptableActionType.DisableUiInput, null), (first.Type, first.AdvancementParams));
        Assert.Equal((ScriptableActionType.Tooltip, 500, true), (second.Type, second.DelayMs, second.NonBlocking));
        var page = second.TooltipParams!.Pages![0];
        Assert.Equal(("hello", TooltipLocation.TopCenter, 2000), (page.BodyLocKey, page.Location, page.AdvancementParams![0].TimedMs));
        var focus = second.FocusParams!;
        Assert.Equal((FocusStyle.FingerDrag, FocusOrientation.Left), (focus.Style, focus.Orientation));
        Assert.Equal((new Vector2(3, -4), new Color(255, 128, 0, 200)), (focus.Offset, focus.ScrimColor));
    }

    /// <summary>
    /// All four parts of a missing colour are 0, the alpha included, so such a highlight does not
    /// darken anything.
    /// </summary>
    [Fact]
    public void A_highlight_without_a_colour_is_transparent() =>
        Assert.Equal(new Color(0, 0, 0, 0), JsonUtils.DeserializeFromString<FocusParams>("""{ "elementId": "grid" }""")!.ScrimColor);

    [Fact]
    public void An_element_of_the_head_up_display_keeps_the_JSON_from_which_it_was_read()
    {
        var hud = JsonUtils.DeserializeFromString<HudData>("""
            { "eTID": "e_hud", "components": {}, "itemCounters": [{ "hudElement": "e_hud_coins", "hudPosition": 1, "item": "e_item_coin", "color": "red" }, { "hudElement": "e_hud_gems" }] }
            """)!;
        // The JSON has no buttons, and the record must then hold an empty list rather than null.
        Assert.Empty(hud.Buttons);
        var (coins, gems) = (hud.ItemCounters[0], hud.ItemCounters[1]);
        // The second counter names no position and no item, so it gets TopLeft, whose number is 0,
        // and null.
        Assert.Equal((HudPosition.TopRight, "e_item_coin", HudPosition.TopLeft, null), (coins.HudPosition, coins.Item, gems.HudPosition, gems.Item));
        // This is not the input letter by letter: the fields come in another order, and "color",
        // which the input also has, is left out.
        const string json = """{"item":"e_item_coin","hudElement":"e_hud_coins","hudPosition":1}""";
        Assert.Equal(json, coins.Json);
        // Changing the record afterwards must not change the text it has kept.
        coins.Item = "e_item_other";
        Assert.Equal(json, coins.Json);
        // A null item is left out, while the default position is written as 0.
        Assert.Equal("""{"hudElement":"e_hud_gems","hudPosition":0}""", gems.Json);
    }
}
