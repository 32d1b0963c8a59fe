/*
 * Stores each player's language and translation switch in player_languages and answers with them.
 * Each setter inserts or updates the player's single row but touches only its own column, so
 * neither setting overwrites the other, and then answers through its getter. Write also calls
 * LanguageOf, to label a message with its author's language.
 */
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Conversations;

// Each player's language, and whether to translate messages into it. These settings are only stored: nothing is translated.
sealed partial class ConversationService
{
    /// <summary>
    /// SetLanguage accepts exactly these codes, in this case: "EN" is refused.
    /// </summary>
    static readonly string[] languages =
        ["ar", "da", "de", "en", "es", "fr", "id", "it", "ja", "ko", "ms", "nl", "no", "pl", "pt", "ru", "sv", "th", "tr", "zh-chs", "zh-cht"];

    static Answer Languages(Call call)
    {
        Sender.Of(call);
        return Answer.Json(new JsonObject(languages.Select(language => KeyValuePair.Create(language, (JsonNode?)new JsonObject()))));
    }

    static Answer Language(Call call)
    {
        var sender = Sender.Of(call);
        return OwnEntry(sender, new JsonObject { ["language"] = LanguageOf(call, sender.Player) });
    }

    static Answer SetLanguage(Call call)
    {
        var sender = Sender.Of(call);
        // A request without a language fails here too, since null is not in the list.
        if (!languages.Contains(call.Json.Text("language")))
            throw Refusals.BadInput("This language is not supported.");

        call.Data.Run($"""
            INSERT INTO player_languages(player, language) VALUES ({sender.Player}, {call.Json.Text("language")})
            ON CONFLICT(player) DO UPDATE SET language = excluded.language
            """);
        return Language(call);
    }

    static Answer Translation(Call call)
    {
        var sender = Sender.Of(call);
        // Without a row the number is null, which is not 1, so translation is off until it is
        // switched on.
        var enabled = call.Data.Number($"SELECT translated FROM player_languages WHERE player = {sender.Player}") == 1;
        return OwnEntry(sender, new JsonObject { ["translationEnabled"] = enabled });
    }

    static Answer SetTranslation(Call call)
    {
        // A missing flag counts as false and switches translation off. A new row leaves the
        // language NULL.
        call.Data.Run($"""
            INSERT INTO player_languages(player, translated) VALUES ({Sender.Of(call).Player}, {call.Json.Flag("translationEnabled") ?? false})
            ON CONFLICT(player) DO UPDATE SET translated = excluded.translated
            """);
        return Translation(call);
    }

    /// <summary>
    /// Returns null both without a row and for a row that SetTranslation created; the NULL test
    /// keeps GetString from reading a missing value.
    /// </summary>
    static string? LanguageOf(Call call, long player) =>
        call.Data.First($"SELECT language FROM player_languages WHERE player = {player} AND language IS NOT NULL", row => row.GetString(0));
}
