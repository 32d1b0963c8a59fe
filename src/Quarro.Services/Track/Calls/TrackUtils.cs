/*
 * Fills a JSON fragment supplied by the caller with the members of one report. The checks run
 * first and are combined with the non-short-circuiting &, so one call can log several bad
 * arguments while the fragment is still untouched. Then With adds the members that the report
 * needs, WithTime the time, and PutIfSet and the taxonomy helpers those that have a value. These
 * helpers return the same fragment, so the closing "is not null" only turns a finished chain into
 * true. The two requests for send keys carry no time. Ids for a run of the game are also made
 * here, with parity telling servers from players.
 */
using System.Buffers.Binary;
using System.Diagnostics.CodeAnalysis;
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Qdk.Services.Common;
using static Quarro.Qdk.Services.Track.TrackEnums;
using Key = Quarro.Qdk.Services.Track.TrackServiceConstants;

namespace Quarro.Qdk.Services.Track;

/// <summary>Writes the members of each type of report. If a required argument is missing, a method logs that, writes nothing and returns false.</summary>
public static partial class TrackUtils
{
    /// <summary>
    /// Counted in UTF-16 units, as string.Length does: 45 passes and 46 is refused. The message in
    /// WriteDemographic repeats the number as text, so change both together.
    /// </summary>
    const int maxEducationLength = 45;

    /// <summary>
    /// The only report here that can hold an explicit null: a missing value becomes a null member,
    /// whereas the optional arguments are left out.
    /// </summary>
    public static bool WriteCount(
        JsonFragment? json, string? counter, long? value, Taxonomy? taxonomy, string? attribute, bool? sampleByUser, double? sampleRate,
        DateTime? overrideFromTime, string? overrideAppId)
    {
        // HasText is evaluated before CanWrite is entered, so a null fragment and an empty counter
        // are both logged by one call. Returning here, before the first write, keeps a refused
        // report from leaving half its members in the fragment.
        if (!CanWrite(json, HasText(counter, "!string.IsNullOrEmpty(counter)"))) return false;

        // overrideFromTime takes the place of the device time under the same key; with null the
        // current time is written.
        json.With(Key.Counter, counter).WithTime(overrideFromTime);
        // PutIfSet would drop the member when the value is null, so the two cases are written by
        // hand to keep it present. A value of 0 is written as 0, not as null.
        if (value is { } number) json.Put(Key.Value, number);
        else json.PutNull(Key.Value);
        // Only null, and for texts also the empty string, counts as not set. A sampleByUser of
        // false or a sampleRate of 0 is therefore still written.
        json.PutIfSet(Key.Attribute, attribute).PutIfSet(Key.SampleByUser, sampleByUser).PutIfSet(Key.SampleRate, sampleRate)
            .PutIfSet(Key.OverrideAppId, overrideAppId).WriteTaxonomy(taxonomy);
        return true;
    }

    /// <summary>
    /// Spreads two arrays over numbered members by position: the element at index 0 goes to the
    /// first name, index 1 to the second, and so on. Either array may be null or empty, which adds
    /// no members for it.
    /// </summary>
    public static bool WriteCountDetail(
        JsonFragment? json, string[]? stringValues, int[]? numberValues, bool? sampleByUser, double? sampleRate, DateTime? clientDeviceTs)
    {
        // The length of the table of string names limits both arrays, so the table of number names
        // has to be kept at the same length.
        var maxCount = Key.StringNames.Length;
        // The single & makes both checks run, so two arrays that are too long give two log
        // entries. An array of exactly maxCount elements passes.
        var isShort = Preconditions.True(stringValues is null || stringValues.Length <= maxCount, "stringValues length should not exceed {0} if set", maxCount)
            & Preconditions.True(numberValues is null || numberValues.Length <= maxCount, "numberValues length should not exceed {0} if set", maxCount);
        // Must come before the loops: Zip stops at the shorter sequence, so without this check
        // surplus values would be dropped silently instead of the report being refused.
        if (!CanWrite(json, isShort)) return false;

        // Null sampling arguments are omitted, but the time is written in either case.
        json.WithTime(clientDeviceTs).PutIfSet(Key.SampleByUser, sampleByUser).PutIfSet(Key.SampleRate, sampleRate);
        // Zip pairs names with values until one side ends. With two values only the first two
        // names are used, and the remaining names get no member rather than a null. The order of
        // the name table thus decides which member a value lands in.
        foreach (var (name, text) in Key.StringNames.Zip(stringValues ?? [])) json.Put(name, text);
        // Works like the loop above, with its own table of names; a 0 in the array is written as a
        // number and does not count as missing.
        foreach (var (name, number) in Key.NumberNames.Zip(numberValues ?? [])) json.Put(name, number);
        return true;
    }

    /// <summary>
    /// Needs nothing but the fragment. The metric is written as the text that StringValue gives for
    /// it, and a null value leaves its member out, unlike in WriteCount.
    /// </summary>
    public static bool WritePerf(
        JsonFragment? json, PerfMetric metric, int? value, Taxonomy? taxonomy, bool? sampleByUser, double? sampleRate, DateTime? clientDeviceTs) =>
        CanWrite(json) && json.WithTime(clientDeviceTs)
            .With(Key.Metric, StringValue(metric)).PutIfSet(Key.Value, value)
            .PutIfSet(Key.SampleByUser, sampleByUser).PutIfSet(Key.SampleRate, sampleRate)
            .WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// An empty language refuses the report. Both values are numbers here, while WriteAssociate
    /// writes a text under the same Value1 key.
    /// </summary>
    public static bool WriteLanguage(
        JsonFragment? json, string? language, int? value1, int? value2, Taxonomy? taxonomy, bool? isChanged, DateTime? clientDeviceTs) =>
        CanWrite(json, HasText(language, "!string.IsNullOrEmpty(language)"))
            && json.With(Key.Language, language).WithTime(clientDeviceTs)
            .PutIfSet(Key.Value1, value1).PutIfSet(Key.Value2, value2).PutIfSet(Key.IsChanged, isChanged)
            .WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// numFriends is not nullable and goes through With, so a count of 0 is reported and not taken
    /// for a missing one.
    /// </summary>
    public static bool WriteNumFriends(JsonFragment? json, NumFriendsMetric metric, int numFriends, string? experimentName, DateTime? clientDeviceTs) =>
        CanWrite(json) && json.With(Key.Metric, StringValue(metric)).With(Key.NumFriends, numFriends).WithTime(clientDeviceTs)
            .PutIfSet(Key.ExperimentName, experimentName) is not null;

    /// <summary>
    /// Friends can be given by either kind of id or by both. Three Qids with no Pids pass, three
    /// with three pass, three with two are refused, and so are two empty lists, although the
    /// message speaks only of null. When one list is filled, an empty but non-null other list is
    /// still written, as an empty array.
    /// </summary>
    public static bool WriteAppFriend(
        JsonFragment? json, AppFriendAction action, Taxonomy? taxonomy, Qid[]? friendQidList, int? friendGameId, DateTime? clientDeviceTs,
        Pid[]? friendPlayerIds) =>
        CanWrite(json, HasAny(friendQidList, friendPlayerIds, "friendQidList and friendPlayerIds cannot both be null")
            & Match(friendQidList, friendPlayerIds, "Length of friendQidList and friendPlayerIds arrays should be the same"))
            && json.With(Key.Action, StringValue(action)).WithTime(clientDeviceTs).PutIfSet(Key.FriendGameId, friendGameId)
            .PutIfSet(Key.FriendPlayerIds, friendPlayerIds).PutIfSet(Key.FriendQidList, friendQidList)
            .WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// The members from age to timezone go through With and are passed on even when null; those
    /// after the time are dropped when null or empty. The age is a number, but ageMax and ageMin
    /// are texts, so 30 becomes "30". The birth date is written as a day such as "1990-05-01", not
    /// as seconds, and without converting the time zone. A null education passes the length check.
    /// </summary>
    public static bool WriteDemographic(
        JsonFragment? json, int age, string? firstName, string? lastName, string? userName, Gender gender, string? email, string? locale, string? timezone,
        int? ageMax, int? ageMin, DateTime? birthdate, string? city, string? state, string? country, string? zip, string? ip, string? ipCountry,
        string? phone, string? pictureUrl, bool? emailStatus, string? education, DateTime? clientDeviceTs) =>
        CanWrite(json, Preconditions.True(education is not { Length: > maxEducationLength }, "education == null || education.Length <= 45"))
            && json.With(Key.Age, age)
            .With(Key.FirstName, firstName).With(Key.LastName, lastName).With(Key.UserName, userName).With(Key.Gender, StringValue(gender))
            .With(Key.Email, email).With(Key.Locale, locale).With(Key.Timezone, timezone).WithTime(clientDeviceTs)
            .PutIfSet(Key.AgeMax, ageMax, asText: true).PutIfSet(Key.AgeMin, ageMin, asText: true)
            .PutIfSet(Key.City, city).PutIfSet(Key.State, state).PutIfSet(Key.Country, country).PutIfSet(Key.Zip, zip)
            .PutIfSet(Key.IP, ip).PutIfSet(Key.IPCountry, ipCountry).PutIfSet(Key.Phone, phone).PutIfSet(Key.PictureUrl, pictureUrl)
            .PutIfSet(Key.EmailStatus, emailStatus).PutIfSet(Key.Education, education)
            .PutIfSet(Key.BirthDate, birthdate is { } date ? DayOf(date) : null) is not null;

    /// <summary>
    /// Needs no argument but the fragment. The forms differ by member: ssoStatus is the text "true"
    /// or "false", connectedQid is a number in quotes, connectedSnid a plain number, and authTime
    /// seconds since 1970. Keep the asText flags when reordering the chain, since dropping one
    /// changes the JSON type without a compile error.
    /// </summary>
    public static bool WriteAuth(
        JsonFragment? json, string? authFlow, DateTime? authTime, string? ip, bool? ssoStatus, Snuid? connectedSnUid, Snid? connectedSnid, Qid? connectedQid,
        string? sessionId, DateTime? clientDeviceTs) =>
        CanWrite(json) && json.WithTime(clientDeviceTs)
            .PutIfSet(Key.AuthFlow, authFlow).PutIfSet(Key.AuthTime, authTime).PutIfSet(Key.SsoStatus, ssoStatus, asText: true).PutIfSet(Key.IP, ip)
            .PutIfSet(Key.ConnectedSnUid, connectedSnUid).PutIfSet(Key.ConnectedSnid, connectedSnid).PutIfSet(Key.ConnectedQid, connectedQid, asText: true)
            .PutIfSet(Key.SessionId, sessionId) is not null;

    /// <summary>
    /// Only the attribute is checked; value1 is passed on even when null, while the later values
    /// are left out. value2 and value3 are numbers and value4 is a text. The overriding Snid is
    /// written as a text but the Qid as a number.
    /// </summary>
    public static bool WriteAssociate(
        JsonFragment? json, string? attribute, string? value1, Taxonomy? taxonomy, long? value2, long? value3, string? value4, DateTime? clientDeviceTs,
        Snid? overrideSnid, Qid? qid) =>
        CanWrite(json, HasText(attribute, "!string.IsNullOrEmpty(attribute)"))
            && json.With(Key.Attribute, attribute).With(Key.Value1, value1).WithTime(clientDeviceTs).WriteTaxonomy(taxonomy)
            .PutIfSet(Key.Value2, value2).PutIfSet(Key.Value3, value3).PutIfSet(Key.Value4, value4)
            .PutIfSet(Key.OverrideSnid, overrideSnid, asText: true).PutIfSet(Key.Qid, qid) is not null;

    /// <summary>
    /// Differs from WriteAssociate in requiring a non-empty value and a list of fields from the
    /// allowed set. The three checks are joined with &amp;, so each failure is logged. The ! on
    /// encryptFields holds because VerifyEncryptAssociateFields has refused null by then, which the
    /// compiler can't see through the bool. There is no value2 to pass.
    /// </summary>
    public static bool WriteEncryptAssociate(
        JsonFragment? json, string[]? encryptFields, string? key, string? value, Taxonomy? taxonomy, long? value3, string? value4, DateTime? clientDeviceTs,
        Snid? overrideSnid, Qid? qid) =>
        CanWrite(json, Preconditions.True(VerifyEncryptAssociateFields(encryptFields), "invalid encryptFields array")
            & HasText(key, "!string.IsNullOrEmpty(key)") & HasText(value, "!string.IsNullOrEmpty(value)"))
            && json.Put(Key.EncryptFields, encryptFields!).With(Key.Key, key).With(Key.Value, value).WithTime(clientDeviceTs).WriteTaxonomy(taxonomy)
            .PutIfSet(Key.Value3, value3).PutIfSet(Key.Value4, value4)
            .PutIfSet(Key.OverrideSnid, overrideSnid, asText: true).PutIfSet(Key.Qid, qid) is not null;

    /// <summary>Whether a report may request the encryption of these fields. There has to be at least one.</summary>
    public static bool VerifyEncryptAssociateFields(string[]? fields) =>
        fields is { Length: > 0 } && fields.All(Key.EncryptAssociateAllowedEncryptFields.Contains);

    /// <summary>
    /// The previous identity travels under the general keys Value2 and Value3: the Snid as a
    /// number, the Qid as a text. WriteAssociate writes a number under Value3, so the JSON type of
    /// that key depends on the report.
    /// </summary>
    public static bool WriteSocialNetworkTransition(JsonFragment? json, Snid priorSnid, Qid priorQid, DateTime? clientDeviceTs) =>
        CanWrite(json) && json.WithTime(clientDeviceTs).With(Key.Value2, (long)priorSnid).With(Key.Value3, priorQid.ToString()) is not null;

    /// <summary>
    /// fromTs and clientDeviceTs treat null differently: the first is left out, the second becomes
    /// the current time. fromQid is written as a text and fromSnid as a number.
    /// </summary>
    public static bool WriteVisit(
        JsonFragment? json, bool? isActive, Taxonomy? taxonomy, string? channel, Qid? fromQid, Snid? fromSnid, DateTime? fromTs, int? externalSendId,
        DateTime? clientDeviceTs, Pid? fromPlayerId) =>
        CanWrite(json) && json.WithTime(clientDeviceTs)
            .PutIfSet(Key.Channel, channel).PutIfSet(Key.IsActive, isActive)
            .PutIfSet(Key.FromQid, fromQid, asText: true).PutIfSet(Key.FromSnid, fromSnid).PutIfSet(Key.FromTs, fromTs)
            .PutIfSet(Key.ExternalSendId, externalSendId).PutIfSet(Key.FromPlayerId, fromPlayerId)
            .WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// The send key is optional here: an empty one is left out and the report is still written,
    /// whereas WritePreinstallSendKey refuses it.
    /// </summary>
    public static bool WriteVisitSendKey(JsonFragment? json, string? sendKey, bool? isActive, string? overrideAppId, DateTime? clientDeviceTs) =>
        CanWrite(json) && json.WithTime(clientDeviceTs)
            .PutIfSet(Key.SendKey, sendKey).PutIfSet(Key.IsActive, isActive).PutIfSet(Key.OverrideAppId, overrideAppId) is not null;

    /// <summary>
    /// startTs and endTs are not nullable, so PutIfSet writes them in each case; it is used because
    /// its DateTime overload converts to seconds since 1970. activeTime goes through the same
    /// conversion, so it is written as a point in time and not as a duration. The order of start
    /// and end is not compared, which leaves it to the caller.
    /// </summary>
    public static bool WriteSession(
        JsonFragment? json, DateTime startTs, DateTime endTs, DateTime? activeTime, Taxonomy? taxonomy, string? attribute1, DateTime? clientDeviceTs) =>
        CanWrite(json) && json.PutIfSet(Key.StartTs, startTs).PutIfSet(Key.EndTs, endTs).WithTime(clientDeviceTs)
            .PutIfSet(Key.Attribute1, attribute1).PutIfSet(Key.ActiveTime, activeTime)
            .WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// The channel goes through With and is passed on even when null, unlike the send key, which is
    /// dropped when empty. overrideFromTime is written as the time of the report.
    /// </summary>
    public static bool WriteInstall(
        JsonFragment? json, string? channel, string? sendKey, Taxonomy? taxonomy, int? externalSendId, DateTime? overrideFromTime, Pid? fromPlayerId) =>
        CanWrite(json) && json.With(Key.Channel, channel).WithTime(overrideFromTime).WriteTaxonomy(taxonomy)
            .PutIfSet(Key.ExternalSendId, externalSendId).PutIfSet(Key.SendKey, sendKey).PutIfSet(Key.FromPlayerId, fromPlayerId) is not null;

    /// <summary>
    /// Has no channel or send key to write; the time is the one member that is sure to be there.
    /// </summary>
    public static bool WritePreinstall(JsonFragment? json, Taxonomy? taxonomy, DateTime? clientDeviceTs, Pid? fromPlayerId) =>
        CanWrite(json) && json.WithTime(clientDeviceTs).PutIfSet(Key.FromPlayerId, fromPlayerId).WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// Shared with WriteInstallSendKey, so a member added or a check changed here affects both
    /// reports.
    /// </summary>
    public static bool WritePreinstallSendKey(JsonFragment? json, string? sendKey, int? externalSendId, DateTime? clientDeviceTs) =>
        CanWrite(json, HasText(sendKey, "!string.IsNullOrEmpty(sendKey)"))
            && json.With(Key.SendKey, sendKey).WithTime(clientDeviceTs).PutIfSet(Key.ExternalSendId, externalSendId) is not null;

    /// <summary>
    /// Both reports have the same members, and what tells them apart is not written into the
    /// fragment.
    /// </summary>
    public static bool WriteInstallSendKey(JsonFragment? json, string? sendKey, int? externalSendId, DateTime? clientDeviceTs) =>
        WritePreinstallSendKey(json, sendKey, externalSendId, clientDeviceTs);

    /// <summary>
    /// The time is the whole content, so the result is false only when the fragment is null.
    /// </summary>
    public static bool WriteUninstall(JsonFragment? json, DateTime? clientDeviceTs) => CanWrite(json) && json.WithTime(clientDeviceTs) is not null;

    /// <summary>
    /// The milestone must have text, but its value need not: With passes it on even when null.
    /// </summary>
    public static bool WriteMilestone(JsonFragment? json, string? milestone, string? value, DateTime? clientDeviceTs) =>
        CanWrite(json, HasText(milestone, "!string.IsNullOrEmpty(milestone)"))
            && json.With(Key.Milestone, milestone).With(Key.Value, value).WithTime(clientDeviceTs) is not null;

    /// <summary>
    /// The level is written as given, with no check of its range; 0 and negative numbers pass.
    /// </summary>
    public static bool WriteLevel(JsonFragment? json, int level, DateTime? clientDeviceTs) =>
        CanWrite(json) && json.With(Key.Level, level).WithTime(clientDeviceTs) is not null;

    /// <summary>
    /// Match alone is checked for the lists, so a message without any recipients is accepted; only
    /// two filled lists of different length are refused. The status is passed on even when null,
    /// whereas WriteMessage leaves an empty one out.
    /// </summary>
    public static bool WriteMessageSendKey(JsonFragment? json, string? sendKey, string? status, Qid[]? toQidList, DateTime? clientDeviceTs, Pid[]? toPidList) =>
        CanWrite(json, HasText(sendKey, "NotNullOrEmpty(sendKey)") & Match(toQidList, toPidList, "Length of Pid and Qid arrays should be the same"))
            && json.With(Key.SendKey, sendKey).With(Key.Status, status).WithTime(clientDeviceTs)
            .PutIfSet(Key.ToQIDList, toQidList).PutIfSet(Key.TargetPlayerIds, toPidList) is not null;

    /// <summary>
    /// No text is required, and the channel is passed on even when null. The recipients may be
    /// missing altogether, but if both lists are filled their lengths must agree. The taxonomy goes
    /// to the override keys, not to the plain ones that WriteTaxonomy uses.
    /// </summary>
    public static bool WriteMessage(
        JsonFragment? json, Qid[]? toQidList, string? channel, string? sendKey, string? overrideKey1, string? overrideKey2, string? overrideKey3,
        string? overrideKey4, string? overrideKey5, DateTime? overrideFromTime, int? overrideExternalSendId, Taxonomy? overrideTaxonomy,
        ClientId? overrideToClientId, int? overrideToGameId, Snid? overrideToSnid, string? status, Pid? fromPlayerId, Pid[]? targetPlayerIds) =>
        CanWrite(json, Match(toQidList, targetPlayerIds, "Length of toQidList and targetPlayerIds arrays should be the same"))
            && json.With(Key.Channel, channel).WithTime(overrideFromTime).PutIfSet(Key.SendKey, sendKey)
            .WriteOverrideKeys(overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5)
            .PutIfSet(Key.OverrideExternalSendId, overrideExternalSendId).PutIfSet(Key.OverrideToClientId, overrideToClientId)
            .PutIfSet(Key.OverrideToGameId, overrideToGameId).PutIfSet(Key.OverrideToSnid, overrideToSnid).PutIfSet(Key.Status, status)
            .PutIfSet(Key.FromPlayerId, fromPlayerId).PutIfSet(Key.TargetPlayerIds, targetPlayerIds).PutIfSet(Key.ToQIDList, toQidList)
            .WriteOverrideTaxonomy(overrideTaxonomy) is not null;

    /// <summary>
    /// The send key is required here because the report has no channel, keys or taxonomy with which
    /// to describe the message otherwise; WriteMessageClick takes those and lets the send key be
    /// absent.
    /// </summary>
    public static bool WriteMessageClickSendKey(
        JsonFragment? json, string? sendKey, string? clickType1, string? clickType2, string? clickType3, Snid? sendPrimarySnid, Qid? sendPrimaryQid,
        DateTime? clientDeviceTs) =>
        CanWrite(json, HasText(sendKey, "!string.IsNullOrEmpty(sendKey)"))
            && json.With(Key.SendKey, sendKey).WithTime(clientDeviceTs)
            .PutIfSet(Key.ClickType1, clickType1).PutIfSet(Key.ClickType2, clickType2).PutIfSet(Key.ClickType3, clickType3)
            .PutIfSet(Key.SendPrimarySn, sendPrimarySnid).PutIfSet(Key.SendPrimaryQid, sendPrimaryQid) is not null;

    /// <summary>
    /// Nothing but the fragment is required, so a click for which all the arguments are null still
    /// yields a report that holds just the time. Both primary ids are written as numbers.
    /// </summary>
    public static bool WriteMessageClick(
        JsonFragment? json, string? sendKey, string? overrideChannel, string? overrideKey1, string? overrideKey2, string? overrideKey3, string? overrideKey4,
        string? overrideKey5, string? clickType1, string? clickType2, string? clickType3, Taxonomy? overrideTaxonomy, int? overrideExternalSendId,
        Snid? overrideFromSnid, Qid? overrideFromQid, Snid? sendPrimarySnid, Qid? sendPrimaryQid, DateTime? clientDeviceTs, Pid? targetPlayerId,
        Pid? sendPlayerId) =>
        CanWrite(json) && json.WithTime(clientDeviceTs).PutIfSet(Key.SendKey, sendKey).PutIfSet(Key.OverrideChannel, overrideChannel)
            .WriteOverrideKeys(overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5)
            .PutIfSet(Key.ClickType1, clickType1).PutIfSet(Key.ClickType2, clickType2).PutIfSet(Key.ClickType3, clickType3)
            .PutIfSet(Key.OverrideExternalSendId, overrideExternalSendId)
            .PutIfSet(Key.OverrideFromSnid, overrideFromSnid).PutIfSet(Key.OverrideFromQid, overrideFromQid)
            .PutIfSet(Key.SendPrimarySn, sendPrimarySnid).PutIfSet(Key.SendPrimaryQid, sendPrimaryQid)
            .PutIfSet(Key.TargetPlayerId, targetPlayerId).PutIfSet(Key.SendPlayerId, sendPlayerId)
            .WriteOverrideTaxonomy(overrideTaxonomy) is not null;

    /// <summary>
    /// The action is free text and must not be empty, unlike the enum in WriteAppFriend. All three
    /// checks run: an empty action together with lists of 2 and 3 ids gives two log entries. At
    /// least one list must have an element.
    /// </summary>
    public static bool WriteSocial(
        JsonFragment? json, string? action, Qid[]? targetQidList, Taxonomy? taxonomy, string? actionObject, int? amount, string? attribute1,
        bool? sampleByUser, double? sampleRate, ClientId? targetClientId, int? targetGameId, Snid? targetSnid, DateTime? clientDeviceTs,
        Pid[]? targetPlayerIds) =>
        CanWrite(json, HasText(action, "NotNullOrEmpty(action)")
            & HasAny(targetQidList, targetPlayerIds, "targetQidList and targetPlayerIds cannot both be null")
            & Match(targetQidList, targetPlayerIds, "Length of targetQidList and targetPlayerIds arrays should be the same"))
            && json.With(Key.Action, action).WithTime(clientDeviceTs)
            .PutIfSet(Key.Amount, amount).PutIfSet(Key.ActionObject, actionObject).PutIfSet(Key.Attribute1, attribute1)
            .PutIfSet(Key.SampleByUser, sampleByUser).PutIfSet(Key.SampleRate, sampleRate)
            .PutIfSet(Key.TargetClientId, targetClientId).PutIfSet(Key.TargetGameId, targetGameId).PutIfSet(Key.TargetSnid, targetSnid)
            .PutIfSet(Key.TargetPlayerIds, targetPlayerIds).PutIfSet(Key.TargetQidList, targetQidList)
            .WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// NotNullWhen(true) tells the compiler that the fragment exists once this returns true, which
    /// lets WriteGoodsPurchase and WriteGoodsUse go on writing to it after &amp;&amp;. Amounts and
    /// balances are left out when null but written when 0, so an empty balance has to be passed as
    /// 0 to be reported.
    /// </summary>
    public static bool WriteGoods(
        [NotNullWhen(true)] JsonFragment? json, string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy, double? amount1, double? totalAmount,
        string? currency1, string? currency2, string? currency3, string? currency4, string? currencyFlow, double? value1, double? value2, double? value3,
        double? value4, double? paidAmount, double? paidBalance, double? freeAmount, double? freeBalance, double? sampleRate, DateTime? clientDeviceTs) =>
        CanWrite(json, HasText(goodsName, "!string.IsNullOrEmpty(goodsName)"))
            && json.With(Key.GoodsName, goodsName).With(Key.GoodsType, StringValue(goodsType)).With(Key.GoodsSubtype, StringValue(goodsSubtype))
            .WithTime(clientDeviceTs).PutIfSet(Key.Amount1, amount1).PutIfSet(Key.TotalAmount, totalAmount)
            .PutIfSet(Key.Currency1, currency1).PutIfSet(Key.Currency2, currency2).PutIfSet(Key.Currency3, currency3).PutIfSet(Key.Currency4, currency4)
            .PutIfSet(Key.CurrencyFlow, currencyFlow).PutIfSet(Key.SampleRate, sampleRate)
            .PutIfSet(Key.Value1, value1).PutIfSet(Key.Value2, value2).PutIfSet(Key.Value3, value3).PutIfSet(Key.Value4, value4)
            .PutIfSet(Key.PaidAmount, paidAmount).PutIfSet(Key.PaidBalance, paidBalance)
            .PutIfSet(Key.FreeAmount, freeAmount).PutIfSet(Key.FreeBalance, freeBalance)
            .WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// WriteGoods has to run first: it makes the checks, and if it returns false, &amp;&amp; skips
    /// the two extra members, so the fragment stays as it was. The many neighbouring arguments of
    /// type double? and string? are passed by position, so a swapped pair would compile and put
    /// values under the wrong keys.
    /// </summary>
    public static bool WriteGoodsPurchase(
        JsonFragment? json, string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy, double? amount1, double? totalAmount,
        string? currency1, string? currency2, string? currency3, string? currency4, string? currencyFlow, double? value1, double? value2, double? value3,
        double? value4, double? paidAmount, double? paidBalance, double? freeAmount, double? freeBalance, double? sampleRate, string? itemCode,
        string? imageUrl, DateTime? clientDeviceTs) =>
        WriteGoods(json, goodsName, goodsType, goodsSubtype, taxonomy, amount1, totalAmount, currency1, currency2, currency3, currency4, currencyFlow, value1,
            value2, value3, value4, paidAmount, paidBalance, freeAmount, freeBalance, sampleRate, clientDeviceTs)
        && json.PutIfSet(Key.ItemCode, itemCode).PutIfSet(Key.ImageUrl, imageUrl) is not null;

    /// <summary>
    /// Builds on WriteGoods in the same way as WriteGoodsPurchase, with the type of use as its own
    /// member. An empty useType is left out and does not make the report fail.
    /// </summary>
    public static bool WriteGoodsUse(
        JsonFragment? json, string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy, double? amount1, double? totalAmount,
        string? currency1, string? currency2, string? currency3, string? currency4, string? currencyFlow, double? value1, double? value2, double? value3,
        double? value4, double? paidAmount, double? paidBalance, double? freeAmount, double? freeBalance, double? sampleRate, string? useType,
        DateTime? clientDeviceTs) =>
        WriteGoods(json, goodsName, goodsType, goodsSubtype, taxonomy, amount1, totalAmount, currency1, currency2, currency3, currency4, currencyFlow, value1,
            value2, value3, value4, paidAmount, paidBalance, freeAmount, freeBalance, sampleRate, clientDeviceTs)
        && json.PutIfSet(Key.UseType, useType) is not null;

    /// <summary>
    /// amount1 and currency1 belong together and are written in each report, even for an amount of
    /// 0. The third and fourth amounts have keys of their own, EconomyAmount3 and EconomyAmount4,
    /// while the second uses the common Amount2.
    /// </summary>
    public static bool WriteEconomy(
        JsonFragment? json, double amount1, string? currency1, Taxonomy? taxonomy, string? currency2, string? currency3, string? currency4, string? currencyFlow,
        double? amount2, double? amount3, double? amount4, double? totalAmount, DateTime? clientDeviceTs) =>
        CanWrite(json, HasText(currency1, "!string.IsNullOrEmpty(currency1)"))
            && json.With(Key.Amount1, amount1).With(Key.Currency1, currency1).WithTime(clientDeviceTs).PutIfSet(Key.TotalAmount, totalAmount)
            .PutIfSet(Key.Currency2, currency2).PutIfSet(Key.Currency3, currency3).PutIfSet(Key.Currency4, currency4).PutIfSet(Key.CurrencyFlow, currencyFlow)
            .PutIfSet(Key.Amount2, amount2).PutIfSet(Key.EconomyAmount3, amount3).PutIfSet(Key.EconomyAmount4, amount4)
            .WriteTaxonomy(taxonomy) is not null;

    /// <summary>
    /// Amounts are whole numbers here, unlike the double in WriteEconomy. Kingdom and phylum come
    /// as separate texts but go to the same keys as in WriteTaxonomy; the other ranks can't be
    /// given.
    /// </summary>
    public static bool WritePayment(
        JsonFragment? json, int amount1, string? currency1, Provider provider, string? transId, string? status, string? kingdom, string? phylum, int? amount2,
        DateTime? clientDeviceTs) =>
        CanWrite(json, HasText(currency1, "!string.IsNullOrEmpty(currency1)"))
            && json.With(Key.Amount1, amount1).With(Key.Currency1, currency1).With(Key.Provider, StringValue(provider)).WithTime(clientDeviceTs)
            .PutIfSet(Key.TransId, transId).PutIfSet(Key.Status, status).PutIfSet(Key.Kingdom, kingdom).PutIfSet(Key.Phylum, phylum)
            .PutIfSet(Key.Amount2, amount2) is not null;

    /// <summary>
    /// The full user agent is required, and the parts are taken from the caller: nothing is parsed
    /// out of it here, so a missing browser or version is simply left out.
    /// </summary>
    public static bool WriteUserAgent(JsonFragment? json, string? userAgent, string? browser, string? version, string? os, string? locale, DateTime? clientDeviceTs) =>
        CanWrite(json, HasText(userAgent, "!string.IsNullOrEmpty(userAgent)"))
            && json.With(Key.UserAgent, userAgent).WithTime(clientDeviceTs)
            .PutIfSet(Key.Browser, browser).PutIfSet(Key.Version, version).PutIfSet(Key.Os, os).PutIfSet(Key.Locale, locale) is not null;

    // ---- Requests for send keys ----

    public static bool WriteBuildSendKey(
        JsonFragment? json, string? channel, Taxonomy? taxonomy, int? externalSendId, ClientId? fromClientId, ClientId? toClientId, int? toGameId, Snid? toSnid,
        Qid? toQid, Pid? fromPlayerId, Pid? targetPlayerId, Pid? sendPlayerId) =>
        CanWrite(json) && json.With(Key.Channel, channel).WriteTaxonomy(taxonomy)
            .PutIfSet(Key.ExternalSendId, externalSendId).PutIfSet(Key.FromClientID, fromClientId).PutIfSet(Key.ToClientId, toClientId)
            .PutIfSet(Key.ToGameId, toGameId).PutIfSet(Key.ToSnid, toSnid).PutIfSet(Key.ToQid, toQid)
            .PutIfSet(Key.FromPlayerId, fromPlayerId).PutIfSet(Key.TargetPlayerId, targetPlayerId).PutIfSet(Key.SendPlayerId, sendPlayerId) is not null;

    /// <summary>
    /// Like WriteBuildSendKey this writes no time. The old send key is required, and only the
    /// overrides that are set become members. A setNewSendTime of false is written, since just null
    /// counts as unset.
    /// </summary>
    public static bool WriteRebuildSendKey(
        JsonFragment? json, string? sendKeyOld, string? overrideChannel, Taxonomy? overrideTaxonomy, int? overrideExternalSendId, string? overrideKey1,
        string? overrideKey2, string? overrideKey3, string? overrideKey4, string? overrideKey5, bool? setNewSendTime, ClientId? overrideFromClientId,
        ClientId? overrideToClientId, int? overrideToGameId, Snid? overrideToSnid, Qid? overrideToQid, Pid? overrideFromPlayerId, Pid? overrideTargetPlayerId,
        Pid? overrideSendPlayerId) =>
        CanWrite(json, HasText(sendKeyOld, "!string.IsNullOrEmpty(sendKeyOld)"))
            && json.With(Key.SendKeyOld, sendKeyOld).WriteOverrideTaxonomy(overrideTaxonomy).PutIfSet(Key.OverrideChannel, overrideChannel)
            .PutIfSet(Key.OverrideExternalSendId, overrideExternalSendId).PutIfSet(Key.SetNewSendTime, setNewSendTime)
            .WriteOverrideKeys(overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5)
            .PutIfSet(Key.OverrideFromClientId, overrideFromClientId).PutIfSet(Key.OverrideToClientId, overrideToClientId)
            .PutIfSet(Key.OverrideToGameId, overrideToGameId).PutIfSet(Key.OverrideToSnid, overrideToSnid).PutIfSet(Key.OverrideToQid, overrideToQid)
            .PutIfSet(Key.OverrideFromPlayerId, overrideFromPlayerId).PutIfSet(Key.OverrideTargetPlayerId, overrideTargetPlayerId)
            .PutIfSet(Key.OverrideSendPlayerId, overrideSendPlayerId) is not null;

    /// <summary>Creates a random id for a run of the game: an odd number for players, an even one for servers. Never <see cref="long.MinValue"/>.</summary>
    public static long GenerateAppLoadId(bool generateForServer = false)
    {
        // Takes the last 8 of the 16 random bytes. The first half of the array holds the four
        // fixed version bits; this half holds only the two variant bits, which end up as bits 7
        // and 6 of the number, so the others are random.
        var random = BinaryPrimitives.ReadInt64LittleEndian(Guid.NewGuid().ToByteArray().AsSpan(sizeof(long)));
        // Setting the lowest bit turns 12 into 13 and leaves 13 as it is. An odd number can't
        // equal long.MinValue, which is even, so only the server form needs the extra step for it:
        // long.MinValue + 1 would be rounded down to long.MinValue and becomes long.MinValue + 2.
        return generateForServer ? ToServerLoadId(random) : random | 1;
    }

    /// <summary>Returns the form of an app-load id that servers use: an even number other than <see cref="long.MinValue"/>.</summary>
    internal static long ToServerLoadId(long appLoadId) => (appLoadId & ~1) is var even && even == long.MinValue ? even + 2 : even;

    /// <summary>
    /// Each key keeps its number: if key2 is empty, key3 is still written under OverrideKey3 and
    /// does not move up.
    /// </summary>
    static JsonFragment WriteOverrideKeys(this JsonFragment json, string? key1, string? key2, string? key3, string? key4, string? key5) => json
        .PutIfSet(Key.OverrideKey1, key1).PutIfSet(Key.OverrideKey2, key2).PutIfSet(Key.OverrideKey3, key3)
        .PutIfSet(Key.OverrideKey4, key4).PutIfSet(Key.OverrideKey5, key5);

    // ---- Checks ----

    static bool CanWrite([NotNullWhen(true)] JsonFragment? json, bool isSound = true) => Preconditions.NotNull(json, "json") & isSound;

    /// <summary>
    /// A text of only spaces passes, since just null and the empty string are refused. The message
    /// is the text of the condition that must hold, not of the failure.
    /// </summary>
    static bool HasText(string? text, string message) => Preconditions.True(!string.IsNullOrEmpty(text), message);

    /// <summary>
    /// An empty list counts as missing, so one list with at least one element is needed. It says
    /// nothing about the lengths agreeing, which is why callers combine it with Match.
    /// </summary>
    static bool HasAny(Qid[]? qids, Pid[]? players, string message) => Preconditions.True(qids is { Length: > 0 } || players is { Length: > 0 }, message);

    /// <summary>Whether both lists have the same length. One of them may be missing or empty.</summary>
    static bool Match(Qid[]? qids, Pid[]? players, string message) =>
        Preconditions.True(qids is not { Length: > 0 } || players is not { Length: > 0 } || qids.Length == players.Length, message);
}
