/*
 * Defines the enums used as report fields and converts them to the service's words. Each enum has
 * an array of words, and the numeric value of a member is the index of its word. Every StringValue
 * overload passes its array to Word, which does the range check and the lookup.
 */
using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// The members of this enum and the ones below have no explicit values, so they count from 0.
/// Inserting or reordering one requires the same change in its array, or reports will silently
/// contain the wrong word.
/// </summary>
public enum Gender { Male, Female, Unknown }

public enum NumFriendsMetric { NumNeighbor, NumSnFriends, NumFriendsWithApp, NumNonFriendNeighbors }

public enum AppFriendAction { Add, Remove }

public enum PerfMetric { Api, Fps, Bandwidth, MemUsage, Transition, Request, Load, Error, Timing }

public enum Provider { Android, Att, FbCredits, GameCard, GlobalCollect, Itunes, Offerpal, Paymentech, PaypalEco, Sprint, Tmobile }

public enum GoodsType { Consumable, Durable }

public enum GoodsSubtype { Perpetual, Null }

/// <summary>Converts the enums above to the texts that reports contain. An undefined value is logged, and converted to an empty text.</summary>
public static class TrackEnums
{
    static readonly string[] genders = ["male", "female", "unknown"];
    static readonly string[] friendMetrics = ["num_neighbor", "num_sn_friends", "num_friends_with_app", "num_non_friend_neighbors"];
    static readonly string[] friendActions = ["add", "remove"];
    /// <summary>
    /// For example, MemUsage has the value 3 and so gives "mem_usage".
    /// </summary>
    static readonly string[] perfMetrics = ["api", "fps", "bandwidth", "mem_usage", "transition", "request", "load", "error", "timing"];
    static readonly string[] providers = ["android", "att", "fb_credits", "game_card", "global_collect", "itunes", "offerpal", "paymentech", "paypal_eco", "sprint", "tmobile"];
    static readonly string[] goodsTypes = ["consumable", "durable"];
    /// <summary>
    /// The second entry is the word "null" as text, not a missing value.
    /// </summary>
    static readonly string[] goodsSubtypes = ["perpetual", "null"];

    public static string StringValue(Gender gender) => Word(genders, (int)gender, "gender not defined: {0}");
    public static string StringValue(NumFriendsMetric metric) => Word(friendMetrics, (int)metric, "num friends metric not defined: {0}");
    public static string StringValue(AppFriendAction action) => Word(friendActions, (int)action, "app friend action not defined: {0}");
    public static string StringValue(PerfMetric metric) => Word(perfMetrics, (int)metric, "perf metric not defined: {0}");
    public static string StringValue(Provider provider) => Word(providers, (int)provider, "provider not defined: {0}");
    public static string StringValue(GoodsType type) => Word(goodsTypes, (int)type, "goods type not defined: {0}");
    public static string StringValue(GoodsSubtype subtype) => Word(goodsSubtypes, (int)subtype, "goods subtype not defined: {0}");

    /// <summary>Converts a text to a gender, ignoring its case. Any other text is converted to <see cref="Gender.Unknown"/>.</summary>
    public static Gender StringToGender(string? text) =>
        Array.FindIndex(genders, gender => gender.Equals(text, StringComparison.InvariantCultureIgnoreCase)) is >= 0 and var found ? (Gender)found : Gender.Unknown;

    /// <summary>
    /// Checks both bounds because a cast can give an enum any number: (Gender)7 is logged with the
    /// 7 in the message and gives an empty text instead of an exception.
    /// </summary>
    static string Word(string[] words, int value, string missing) =>
        Preconditions.True(value >= 0 && value < words.Length, missing, value) ? words[value] : "";
}
