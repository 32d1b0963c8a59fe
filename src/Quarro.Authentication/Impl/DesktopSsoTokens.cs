using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Authentication.Impl;

/// <summary>A desktop computer, keeping sign-ins as the maker's Java classes would on a phone. This game is the only one of theirs here.</summary>
/// <param name="context">The program, as Java sees it.</param>
sealed class DesktopSsoTokens(object context)
{
    internal const string KeySuffix = "device";

    readonly SsoTokenStorePreferences tokens = new(Preferences, KeySuffix);

    internal static PreferencesBase Preferences { get; set; } = new InMemoryPreferences();

    public object Context => context;

    public TokenList get() => new(tokens.Get() ?? []);
    public void save(Token token) => tokens.Save(token.Info);
    public void delete(long userAccount) => tokens.Delete(new Qid(userAccount));
    public void deleteAll() => tokens.DeleteAll();
    public void close() => tokens.Dispose();

    public sealed class TokenList(IReadOnlyList<SsoTokenInfo> tokens)
    {
        public int size() => tokens.Count;
        public Token get(int index) => new(tokens[index]);
    }

    public sealed class Token(SsoTokenInfo info)
    {
        internal SsoTokenInfo Info => info;

        public static Token Parse(string json) => new(SsoTokenInfo.Parse(json) ?? throw new FormatException("There is no token."));
        public JsonObject toJson() => new(info.ToJson().ToString());
    }

    public sealed class JsonObject(string text)
    {
        public string toString() => text;
    }
}
