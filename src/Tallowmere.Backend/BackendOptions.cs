using System.Net.Sockets;

namespace Tallowmere.Backend;

/// <summary>How a back end runs. The defaults serve one player on this machine.</summary>
public sealed record BackendOptions
{
    /// <summary>Where accounts, saves, scores, reports and the mails of the outbox are kept. Only its user may read it.</summary>
    public string Folder { get; init; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        "Tallowmere", "backend");

    /// <summary>The folder that the privacy page names, with all that is stored for the player, also by the game; null if that is <see cref="Folder"/>.</summary>
    public string? PlayerFolder { get; init; }

    /// <summary>The first part of every service path, as <see cref="BackendServer.KeyOf"/> returns it; null reads it from the folder.</summary>
    public string? Key { get; init; }

    /// <summary>The loopback port to listen on; 0 takes a free one.</summary>
    public int Port { get; init; }

    /// <summary>A bound socket to listen on instead. Where it listens already, whoever calls before the start waits to be answered.</summary>
    public Socket? Listener { get; init; }

    /// <summary>The loopback port of the real-time channel; 0 takes a free one.</summary>
    public int ChannelPort { get; init; }

    /// <summary>As <see cref="Listener"/>, for the real-time channel.</summary>
    public Socket? ChannelListener { get; init; }

    /// <summary>The build numbers that may still play.</summary>
    public IReadOnlyList<string> Builds { get; init; } = [];

    /// <summary>The variant that every player gets, by the name of the experiment. Others do not exist.</summary>
    public IReadOnlyDictionary<string, string> Experiments { get; init; } = new Dictionary<string, string>();

    /// <summary>A file with the game records that replace those of a build, in lists by their kinds. Without it, none do.</summary>
    public string? LiveContent { get; init; }

    /// <summary>The signed catalogues of what can be bought, by their file names. Nothing is for sale by default.</summary>
    public IReadOnlyDictionary<string, string> Catalogs { get; init; } = new Dictionary<string, string>();

    /// <summary>With which Google Play's receipts are checked, in the store's own form. Without it none is believed.</summary>
    public string? GooglePublicKey { get; init; }

    /// <summary>The player ids that may act as any other player: the people who help players. Nobody by default.</summary>
    public IReadOnlySet<long> Helpers { get; init; } = new HashSet<long>();

    /// <summary>
    /// Whether whoever says so in a header speaks for the application, and may act as any player. For tests: the word is all the proof
    /// there is.
    /// </summary>
    public bool TrustsApp { get; init; }

    /// <summary>How long a session token is accepted.</summary>
    public TimeSpan TokenLifetime { get; init; } = TimeSpan.FromDays(1);

    /// <summary>How long a request waits for another copy of the game that is writing to the same data.</summary>
    public TimeSpan Patience { get; init; } = TimeSpan.FromSeconds(4);

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Hears of every request that failed for a reason of the back end's own, such as damaged data.</summary>
    public Action<Exception>? OnError { get; init; }
}
