/*
 * Checks how track calls are turned into text, refused, and read back, without sending anything.
 * One factory creates the calls from fixed sample values, and a table lists for each kind the
 * exact JSON members that must come out, in order. Calls with bad arguments must come back as null
 * and leave one line in the captured log. Stored text goes through FromString, which is compared
 * with the call it came from and then fed damaged data. The last test checks the parity that tells
 * app load ids of players and servers apart.
 */
using Quarro.Core.Platform;
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Services.Tests.Track;

public sealed class TrackCallTests
{
    static readonly JsonTrackCallFactory calls = new();
    /// <summary>
    /// Nine and seven seconds after the Unix epoch, so that timestamps appear in the expected text
    /// as the short numbers 9 and 7.
    /// </summary>
    static readonly DateTime now = new(1970, 1, 1, 0, 0, 9, DateTimeKind.Utc), then = now.AddSeconds(-2);
    /// <summary>
    /// The second and fourth parts are empty and null on purpose: neither is written, so the rows
    /// below expect only kingdom, class and genus.
    /// </summary>
    static readonly Taxonomy taxonomy = new("k", "", "c", null, "g");
    /// <summary>
    /// Two ids, the same number as in players, because calls that take both lists refuse lists of
    /// different lengths.
    /// </summary>
    static readonly Qid[] two = [new(21), new(22)];
    static readonly Pid[] players = [new(31), new(32)];

    /// <summary>
    /// Each row holds a created call, its kind and its expected data. The data has no outer braces,
    /// and apostrophes stand for double quotes to keep the rows readable, so a sample value must
    /// not contain an apostrophe. Whether a missing value is left out or written as null depends on
    /// the member: a count without a value gives 'value':null, but its missing attribute does not
    /// appear. The same id can also be text in one kind and a number in another, as with
    /// connectedQid '21' in auth and qid 21 in associate.
    /// </summary>
    [Fact]
    public void Each_kind_of_call_is_serialised_with_its_members_in_order()
    {
        (TrackCallBase? Call, string Kind, string Members)[] expected =
        [
            (calls.CreateCountTrack("x", overrideFromTime: now), "count", "'counter':'x','clientDeviceTs':9,'value':null"),
            (calls.CreateCountTrack("x", 3, taxonomy, "a", true, 0.5, now, "7"), "count",
                "'counter':'x','clientDeviceTs':9,'value':3,'attribute':'a','sampleByUser':true,'sampleRate':0.5,'overrideAppId':'7','kingdom':'k','class':'c','genus':'g'"),
            (calls.CreateCountDetailTrack(["a", null!], [5], clientDeviceTs: now), "countDetail", "'clientDeviceTs':9,'string1':'a','string2':null,'number1':5"),
            (calls.CreatePerfTrack(PerfMetric.MemUsage, 4, clientDeviceTs: now), "perf", "'clientDeviceTs':9,'metric':'mem_usage','value':4"),
            (calls.CreateLanguageTrack("de", 1, null, taxonomy, false, now), "language",
                "'language':'de','clientDeviceTs':9,'value1':1,'isChanged':false,'kingdom':'k','class':'c','genus':'g'"),
            (calls.CreateNumFriendsTrack(NumFriendsMetric.NumSnFriends, 4, "e", now), "numFriends",
                "'metric':'num_sn_friends','numFriends':4,'clientDeviceTs':9,'experimentName':'e'"),
            (calls.CreateAppFriendTrack(AppFriendAction.Add, null, [], 8, now, players), "appFriend",
                "'action':'add','clientDeviceTs':9,'friendGameId':8,'friendPlayerIds':['31','32'],'friendQidList':[]"),
            (calls.CreateDemographicTrack(30, "A", null, "", Gender.Female, "a@b", "de", "z", 40, birthdate: now, emailStatus: true, clientDeviceTs: now), "demographic",
                "'age':30,'firstName':'A','lastName':null,'userName':'','gender':'female','email':'a@b','locale':'de','timezone':'z','clientDeviceTs':9,'ageMax':'40','emailStatus':true,'birthdate':'1970-01-01'"),
            (calls.CreateAuthTrack("f", then, "i", true, new("u"), Snid.Facebook, new(21), "s", now), "auth",
                "'clientDeviceTs':9,'authFlow':'f','authTime':7,'ssoStatus':'true','ip':'i','connectedSnUid':'u','connectedSnid':1,'connectedQid':'21','sessionId':'s'"),
            (calls.CreateAssociateTrack("a", null, null, 2, 3, "4", now, Snid.Quarro, new(21)), "associate",
                "'attribute':'a','value1':null,'clientDeviceTs':9,'value2':2,'value3':3,'value4':'4','overrideSnid':'18','qid':21"),
            (calls.CreateEncryptAssociateTrack(["value", "genus"], "k", "v", clientDeviceTs: now), "encryptAssociate",
                "'encryptFields':['value','genus'],'key':'k','value':'v','clientDeviceTs':9"),
            (calls.CreateSocialNetworkTransitionTrack(Snid.Facebook, new(21), now), "socialNetworkTransition", "'clientDeviceTs':9,'value2':1,'value3':'21'"),
            (calls.CreateVisitTrack(true, taxonomy, "c", new(21), Snid.Facebook, then, 5, now, new(31)), "visit",
                "'clientDeviceTs':9,'channel':'c','isActive':true,'fromQid':'21','fromSnid':1,'fromTs':7,'externalSendId':5,'fromPlayerId':'31','kingdom':'k','class':'c','genus':'g'"),
            (calls.CreateVisitSendKeyTrack("s", clientDeviceTs: now), "visitSendKey", "'clientDeviceTs':9,'sendKey':'s'"),
            (calls.CreateSessionTrack(then, now, then, null, "a", now), "session", "'startTs':7,'endTs':9,'clientDeviceTs':9,'attribute1':'a','activeTime':7"),
            (calls.CreateInstallTrack("c", "s", null, 5, now, new(31)), "install",
                "'channel':'c','clientDeviceTs':9,'externalSendId':5,'sendKey':'s','fromPlayerId':'31'"),
            (calls.CreatePreInstallTrack(taxonomy, now, new(31)), "preInstall", "'clientDeviceTs':9,'fromPlayerId':'31','kingdom':'k','class':'c','genus':'g'"),
            (calls.CreatePreinstallSendkeyTrack("s", 5, now), "preinstallSendkey", "'sendKey':'s','clientDeviceTs':9,'externalSendId':5"),
            (calls.CreateInstallSendKeyTrack("s", 5, now), "installSendKey", "'sendKey':'s','clientDeviceTs':9,'externalSendId':5"),
            (calls.CreateUninstallTrack(now), "uninstall", "'clientDeviceTs':9"),
            (calls.CreateMilestoneTrack("m", null, now), "milestone", "'milestone':'m','value':null,'clientDeviceTs':9"),
            (calls.CreateLevelTrack(3, now), "level", "'level':3,'clientDeviceTs':9"),
            (calls.CreateMessageSendKeyTrack("s", null, two, now, players), "messageSendKey",
                "'sendKey':'s','status':null,'clientDeviceTs':9,'toQidList':['21','22'],'targetPlayerIds':['31','32']"),
            (calls.CreateMessageTrack([], "c", "s", "1", null, "3", null, "5", now, 6, taxonomy, ClientId.PC, 7, Snid.Facebook, "t", new(31), players), "message",
                "'channel':'c','clientDeviceTs':9,'sendKey':'s','overrideKey1':'1','overrideKey3':'3','overrideKey5':'5','overrideExternalSendId':6,'overrideToClientId':273,'overrideToGameId':7,'overrideToSnid':1,'status':'t','fromPlayerId':'31','targetPlayerIds':['31','32'],'toQidList':[],'overrideKingdom':'k','overrideClass':'c','overrideGenus':'g'"),
            (calls.CreateMessageClickSendKeyTrack("s", "1", null, "3", Snid.Facebook, new(21), now), "messageClickSendKey",
                "'sendKey':'s','clientDeviceTs':9,'clickType1':'1','clickType3':'3','sendPrimarySn':1,'sendPrimaryQid':21"),
            (calls.CreateMessageClickTrack("s", "c", clickType2: "2", abstractFromQid: new(21), clientDeviceTs: now), "messageClick",
                "'clientDeviceTs':9,'sendKey':'s','overrideChannel':'c','clickType2':'2','overrideFromQid':21"),
            (calls.CreateSocialTrack("a", two, taxonomy, "o", 5, "t", targetClientId: ClientId.PC, targetSnid: Snid.Facebook, clientDeviceTs: now), "social",
                "'action':'a','clientDeviceTs':9,'amount':5,'actionObject':'o','attribute1':'t','targetClientId':273,'targetSnid':1,'targetQidList':['21','22'],'kingdom':'k','class':'c','genus':'g'"),
            (calls.CreateGoodsPurchaseTrack("n", GoodsType.Durable, GoodsSubtype.Null, null, 1.5, value4: 4, freeBalance: 2, itemCode: "i", imageUrl: "u", clientDeviceTs: now), "goodsPurchase",
                "'goodsName':'n','goodsType':'durable','goodsSubType':'null','clientDeviceTs':9,'amount1':1.5,'value4':4,'freeBalance':2,'itemCode':'i','image_url':'u'"),
            (calls.CreateGoodsUseTrack("n", GoodsType.Consumable, GoodsSubtype.Perpetual, useType: "u", clientDeviceTs: now), "goodsUse",
                "'goodsName':'n','goodsType':'consumable','goodsSubType':'perpetual','clientDeviceTs':9,'useType':'u'"),
            (calls.CreateEconomyTrack(5, "coins", amount2: 2, amount4: 4, totalAmount: 9, clientDeviceTs: now), "economy",
                "'amount1':5,'currency1':'coins','clientDeviceTs':9,'totalAmount':9,'amount2':2,'amount4':4"),
            (calls.CreatePaymentTrack(5, "eur", Provider.PaypalEco, "t", "s", "k", "p", 2, now), "payment",
                "'amount1':5,'currency1':'eur','provider':'paypal_eco','clientDeviceTs':9,'transId':'t','status':'s','kingdom':'k','phylum':'p','amount2':2"),
            (calls.CreateUserAgentTrack("a", os: "o", clientDeviceTs: now), "userAgent", "'userAgent':'a','clientDeviceTs':9,'os':'o'"),
        ];
        // Both sequences are compared as a whole, so a failure shows the first row that differs. A
        // row whose call was refused has a null Call and ends the test with a
        // NullReferenceException instead of a readable difference.
        Assert.Equal(expected.Select(static row => (row.Kind, row.Members.Replace('\'', '"'))), expected.Select(static row => (row.Call!.TrackType!, row.Call.SerializeData())));
        // The kind count has two rows, one with few values and one with many, and the others have
        // one each, hence one less than the number of rows. Adding a second row for another kind
        // requires changing this number.
        Assert.Equal(expected.Length - 1, expected.DistinctBy(static row => row.Kind).Count());
    }

    /// <summary>
    /// Each row pairs a call that must be refused with the condition that its log line must name.
    /// Lists of different lengths are refused, such as one friend with two players, although the
    /// table above shows that an empty friend list next to two players is accepted.
    /// </summary>
    [Fact]
    public void Calls_with_missing_or_invalid_values_are_logged_and_not_created()
    {
        // Must exist before the array is built, because the complaints are logged while the calls
        // in the rows are being created.
        using var log = new CapturedLog();
        (TrackCallBase? Call, string Complaint)[] refused =
        [
            (calls.CreateCountTrack(""), "!string.IsNullOrEmpty(counter)"),
            (calls.CreateCountDetailTrack(new string[9]), "stringValues length should not exceed 8 if set"),
            (calls.CreateAppFriendTrack(AppFriendAction.Add, null, []), "friendQidList and friendPlayerIds cannot both be null"),
            (calls.CreateAppFriendTrack(AppFriendAction.Add, null, [new(1)], friendPlayerIds: players), "Length of friendQidList and friendPlayerIds arrays should be the same"),
            (calls.CreateDemographicTrack(1, "", "", "", Gender.Male, "", "", "", education: new('x', 46)), "education == null || education.Length <= 45"),
            (calls.CreateEncryptAssociateTrack(["value", "phylum"], "k", "v"), "invalid encryptFields array"),
            (calls.CreateEncryptAssociateTrack([], "k", "v"), "invalid encryptFields array"),
            (calls.CreateMessageTrack(two, "c", null, null, null, null, null, null, null, null, null, null, null, null, null, null, [new(31)]),
                "Length of toQidList and targetPlayerIds arrays should be the same"),
            (calls.CreateSocialTrack("a", null), "targetQidList and targetPlayerIds cannot both be null"),
            (calls.CreateGoodsUseTrack(null, default, default), "!string.IsNullOrEmpty(goodsName)"),
        ];
        Assert.All(refused, static row => Assert.Null(row.Call));
        // Keeps what follows the first "true. " in each log line, 6 being the length of that
        // marker. The sequences must match exactly, so each refused call has to log one line, in
        // the order of the rows, and nothing else may be logged in between.
        Assert.Equal(refused.Select(static row => row.Complaint), log.Messages.Select(static line => line[(line.IndexOf("true. ", StringComparison.Ordinal) + 6)..]));
        // The other side of the limit: 45 characters are accepted, while the 46 in the row above
        // are refused.
        Assert.NotNull(calls.CreateDemographicTrack(1, "", "", "", Gender.Male, "", "", "", education: new('x', 45)));
    }

    /// <summary>
    /// Goes from a call to its text and back. The kind is not part of the text, so whoever stores a
    /// call has to keep the kind beside it and pass it to FromString.
    /// </summary>
    [Fact]
    public void A_stored_call_is_read_back_unchanged_and_a_damaged_one_without_data()
    {
        var call = calls.CreateCountTrack("x", 3)!;
        // The copy gets a batch, an index and a tag that the first call was never given, and still
        // equals it, so these three do not count for equality.
        Assert.Equal(call, calls.FromString(call.SerializeData(), "count", "batch", 4, TrackCallTag.HeartbeatStat));
        // The same data under another kind is a different call.
        Assert.NotEqual(call, calls.FromString(call.SerializeData(), "perf", TrackCallTag.None));
        // Batch and index are kept only together. An empty batch name drops the index 4 as well,
        // and in the next line a negative index drops the name "batch", so both give null and 0.
        Assert.Equal((null, 0), Batch(calls.FromString("", "count", "", 4, TrackCallTag.None)));
        Assert.Equal((null, 0), Batch(calls.FromString("", "count", "batch", -1, TrackCallTag.None)));
        // Damaged text does not throw, but gives a call with no kind and empty data. Even "{}" is
        // damaged here, because the stored form has no outer braces.
        foreach (var damaged in new[] { "3", "{}", "\"a\":1}", "\"a" })
            Assert.Equal((null, ""), (calls.FromString(damaged, "count", TrackCallTag.None).TrackType, calls.FromString(damaged, "count", TrackCallTag.None).SerializeData()));

        // Reduces a call to the two values compared above.
        static (string?, int) Batch(TrackCallBase call) => (call.BatchUuid, call.BatchIndex);
    }

    /// <summary>
    /// The lowest bit of an app load id tells who created it, so code that changes how ids are made
    /// must keep this parity.
    /// </summary>
    [Fact]
    public void App_load_ids_of_players_are_odd_and_those_of_servers_even()
    {
        // The remainder in C# takes the sign of the dividend, -7 % 2 being -1, so the odd case
        // needs Math.Abs. An even number gives 0 with either sign.
        for (var i = 0; i < 100; i++) Assert.Equal((1, 0), (Math.Abs(TrackUtils.GenerateAppLoadId() % 2), TrackUtils.GenerateAppLoadId(true) % 2));
        // An odd id becomes the even number below it, 7 giving 6 and -5 giving -6. Next to the
        // lower end it goes up instead, so that long.MinValue + 1 gives long.MinValue + 2 and not
        // long.MinValue, for which Math.Abs would throw.
        Assert.Equal([6, long.MinValue + 2, -6], new[] { 7, long.MinValue + 1, -5 }.Select(TrackAppLoadIdProvider.ComputeServerLoadId));
    }
}
