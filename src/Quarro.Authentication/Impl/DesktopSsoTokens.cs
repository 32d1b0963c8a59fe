using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Authentication.Impl;

/// <summary>Stores single sign-on tokens on a desktop computer, in place of the Java class that shares them among the maker's games on a phone.</summary>
/// <param name="context">The application context that the Java class receives.</param>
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
