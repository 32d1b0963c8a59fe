using System.Text.RegularExpressions;
using Quarro.Authentication;
using Quarro.Authentication.Impl;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Backend;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Authentication;

/// <summary>Base class of tests that sign in. Starts a real back end, and installs of the game that use it.</summary>
public abstract class SignInTest : EngineTest
{
    readonly List<IDisposable> opened = [];

    /// <param name="configure">Changes the back end's options.</param>
    protected SignInTest(Func<BackendOptions, BackendOptions>? configure = null)
    {
        Folder = Keep(new TestFolder { Configure = configure });
        Server = Keep(Await(Folder.Start()));
    }

    private protected TestFolder Folder { get; }
    protected BackendServer Server { get; }

    public override void Dispose()
    {
        for (var i = opened.Count - 1; i >= 0; i--) opened[i].Dispose();
        base.Dispose();
    }

    /// <summary>Starts the game: on the same computer again with the preferences of an earlier install, or on a new one without them.</summary>
    private protected Install Start(
        PreferencesBase? preferences = null, Person? person = null, IList<LoginChannelBase>? channels = null, double timeout = 10, TrackSettings? track = null)
    {
        person ??= new();
        person.Mail = address => CodeFor(address);
        return Keep(new Install(Server.Address, Dispatcher, preferences ?? new InMemoryPreferences(), person, channels, timeout, track));
    }

    private protected Install StartAsNewPlayer(Person? person = null)
    {
        var install = Start(person: person);
        SignIn(install);
        return install;
    }

    /// <summary>Signs in as the player who played last, or as a new one.</summary>
    private protected void SignIn(Install install) => Await(install.Flow.Login(true)).AssertSuccess();

    private protected static Pid PlayerOf(Install install) => install.Flow.Account!.GameAccount!.PlayerId;

    /// <summary>Returns the code in the last mail to an address.</summary>
    protected string CodeFor(string address) => Directory.GetFiles(Server.Outbox).Order().Select(File.ReadAllText)
        .Where(mail => mail.StartsWith($"To: {address}\n", StringComparison.Ordinal)).Select(static mail => Regex.Match(mail, @"\b\d{6}\b").Value).Last();

    protected LoginError ErrorOf(Task<Result<AccountDetails, LoginErrorInfo>> login) => Await(login).ErrorValue.LoginError;

    /// <summary>Returns an object that will be disposed after the test.</summary>
    private protected T Keep<T>(T item) where T : IDisposable
    {
        opened.Add(item);
        return item;
    }
}
