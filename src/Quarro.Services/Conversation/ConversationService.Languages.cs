/*
 * Wraps the service calls for one player's language, the languages on offer and the translation
 * switch. The public overloads come in pairs that differ only in the target player and meet in one
 * private method, with null standing for no target. That method hands Request the auth checks, the
 * path, the body, an error table and a reader for the reply. Reading and writing a setting share
 * the table and the reader, so a setter returns the value found in the service's reply, not its
 * own argument.
 */
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

// Reads and sets the player's language, and whether messages are translated.
public sealed partial class ConversationService
{
    static readonly Dictionary<string, SupportedLanguagesError> listSupportedLanguagesErrors = [];

    /// <summary>
    /// Used for both reading and setting the language, so an entry added here affects both calls.
    /// </summary>
    static readonly Dictionary<string, UserLanguageError> userLanguageErrors = new() { ["conversation.error.badInput"] = UserLanguageError.BadInput };

    static readonly Dictionary<string, TranslationStatusError> translationStatusErrors = [];

    public override Task<Result<IEnumerable<string>, SupportedLanguagesError>> GetSupportedLanguages() => GetSupportedLanguagesCommon(null);

    public override Task<Result<IEnumerable<string>, SupportedLanguagesError>> GetSupportedLanguages(Pid appAuthTarget) => GetSupportedLanguagesCommon(appAuthTarget);

    /// <summary>
    /// The languages come from the keys of the reply, gathered into a set, so callers should not
    /// rely on their order.
    /// </summary>
    Task<Result<IEnumerable<string>, SupportedLanguagesError>> GetSupportedLanguagesCommon(Pid? appAuthTarget) =>
        Request(AuthChecks(appAuthTarget), "/conversation/listSupportedLanguages", Body(("qid", Target(appAuthTarget))), listSupportedLanguagesErrors, GetSupportedLanguagesFromJson);

    public override Task<Result<string?, UserLanguageError>> GetUserLanguage() => GetUserLanguageCommon(null);

    public override Task<Result<string?, UserLanguageError>> GetUserLanguage(Pid appAuthTarget) => GetUserLanguageCommon(appAuthTarget);

    Task<Result<string?, UserLanguageError>> GetUserLanguageCommon(Pid? appAuthTarget) =>
        Request(AuthChecks(appAuthTarget), "/conversation/getUserLanguage", Body(("qid", Target(appAuthTarget))), userLanguageErrors, GetUserLanguageFromJson);

    public override Task<Result<string?, UserLanguageError>> SetUserLanguage(string? language) => SetUserLanguageCommon(language, null);

    public override Task<Result<string?, UserLanguageError>> SetUserLanguage(string? language, Pid appAuthTarget) => SetUserLanguageCommon(language, appAuthTarget);

    /// <summary>
    /// The language goes into the body as given, null included, without the IfSet or IfNotEmpty
    /// wrapper that optional fields get in other calls.
    /// </summary>
    Task<Result<string?, UserLanguageError>> SetUserLanguageCommon(string? language, Pid? appAuthTarget) =>
        Request(AuthChecks(appAuthTarget), "/conversation/setUserLanguage", Body(("language", language), ("qid", Target(appAuthTarget))), userLanguageErrors, GetUserLanguageFromJson);

    public override Task<Result<bool, TranslationStatusError>> SetUserTranslationStatus(bool realtime) => SetUserTranslationStatusCommon(realtime, null);

    public override Task<Result<bool, TranslationStatusError>> SetUserTranslationStatus(bool realtime, Pid appAuthTarget) => SetUserTranslationStatusCommon(realtime, appAuthTarget);

    /// <summary>
    /// Both true and false are sent, since false is how translation is switched off. The result is
    /// false as well when the reply has no translationEnabled value for the player.
    /// </summary>
    Task<Result<bool, TranslationStatusError>> SetUserTranslationStatusCommon(bool realtime, Pid? appAuthTarget) =>
        Request(AuthChecks(appAuthTarget), "/conversation/setUserTranslationStatus", Body(("translationEnabled", realtime), ("qid", Target(appAuthTarget))),
            translationStatusErrors, GetTranslationStatusFromJson);

    public override Task<Result<bool, TranslationStatusError>> GetUserTranslationStatus() => GetUserTranslationStatusCommon(null);

    public override Task<Result<bool, TranslationStatusError>> GetUserTranslationStatus(Pid appAuthTarget) => GetUserTranslationStatusCommon(appAuthTarget);

    Task<Result<bool, TranslationStatusError>> GetUserTranslationStatusCommon(Pid? appAuthTarget) =>
        Request(AuthChecks(appAuthTarget), "/conversation/getUserTranslationStatus", Body(("qid", Target(appAuthTarget))), translationStatusErrors, GetTranslationStatusFromJson);
}
