using System.Text.RegularExpressions;
using Quarro.Authentication;
using Quarro.Authentication.Facebook;
using Quarro.Authentication.Impl;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Backend;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Authentication;

/// <summary>Installs of the game around one back end, which answers as it will on a player's machine.</summary>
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
        FB.LogOut();   // the network's kit outlives its installs
        FB.Person = null;
        base.Dispose();
    }

    /// <summary>Starts the game on a computer; on a new one when there are no preferences.</summary>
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

    /// <summary>Signs in whoever played last, or somebody new.</summary>
    private protected void SignIn(Install install) => Await(install.Flow.Login(true)).AssertSuccess();

    private protected static Pid PlayerOf(Install install) => install.Flow.Account!.GameAccount!.PlayerId;

    protected string CodeFor(string address) => Directory.GetFiles(Server.Outbox).Order().Select(File.ReadAllText)
        .Where(mail => mail.StartsWith($"To: {address}\n", StringComparison.Ordinal)).Select(static mail => Regex.Match(mail, @"\b\d{6}\b").Value).Last();

    protected LoginError ErrorOf(Task<Result<AccountDetails, LoginErrorInfo>> login) => Await(login).ErrorValue.LoginError;

    /// <summary>Disposes of something after the test.</summary>
    private protected T Keep<T>(T item) where T : IDisposable
    {
        opened.Add(item);
        return item;
    }
}
