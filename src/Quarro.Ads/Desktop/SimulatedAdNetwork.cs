using System.Globalization;
using System.Text;
using Quarro.Core.QLogger;
using Vessel;
using Vessel.Drawing;
using static Quarro.Ads.Engine.Desktop.DesktopAdLibrary;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>
/// The simulated ad network. It displays the ads of the town's shops, and sends the ad library's messages to the game: always in a later frame, never
/// within a call. Its time stops while the game is minimised or the library is paused.
/// </summary>
public sealed class SimulatedAdNetwork : Component
{
    const float usualDelay = .4f;
    const float slowDelay = 3;

    /// <summary>The preference that stores which ad is next. Otherwise each start of the game would begin with the same ad.</summary>
    const string TurnKey = "ads.turn";

    /// <summary>The folder of the content that contains the ads.</summary>
    public string Folder = "Entities/Ads";

    readonly List<(int After, string Kind, string Text)> messages = [];
    readonly Dictionary<int, Token> tokens = [];
    readonly Dictionary<string, SimulatedContentLoader> items = [];
    List<(string Path, string Text)>? records;
    float now;

    /// <summary>Raised in each frame with the seconds since the last one, except while the network is paused.</summary>
    internal event Action<float>? TimePassed;

    /// <summary>The full-screen ad that is displayed; null when there is none.</summary>
    internal SimulatedFullScreenAd? Shown { get; set; }

    internal bool IsPaused { get; set; }

    /// <summary>Creates the ad network at the top of the current scene, so that its ads cover everything else.</summary>
    public static SimulatedAdNetwork Make() => Scene.Current.Add(Canvas.Make("Ads").Object).Add<SimulatedAdNetwork>();

    /// <summary>Starts a new session. Ads and pending messages of the last one are removed.</summary>
    internal void Open()
    {
        TimePassed = null;
        Shown = null;
        messages.Clear();
        tokens.Clear();
        items.Clear();
        foreach (var ad in Transform) ad.Object.Destroy();
        IsPaused = false;
        QueueMessage("OnSessionStartSuccess", "qade:The shutters are up");
        QueueMessage("OnMediatorSdkInitializationFinished", "mopub:The shops are open");
    }

    // ---- Time and messages ----

    /// <summary>Returns whether a slot's name ends with the given text, which selects a behaviour: "_nofill", "_fails", "_slow" or "_silent".</summary>
    internal static bool Simulates(string slot, string suffix) => slot.EndsWith(suffix, StringComparison.Ordinal);

    /// <summary>Calls a function after the delay of a slot; never for a "_silent" one.</summary>
    internal void After(string slot, Action then)
    {
        if (Simulates(slot, "_silent")) return;
        var due = now + (Simulates(slot, "_slow") ? slowDelay : usualDelay);
        TimePassed += Wait;

        void Wait(float _)
        {
            if (now < due) return;
            TimePassed -= Wait;
            then();
        }
    }

    /// <summary>Queues a message to the game, which is sent in the next frame.</summary>
    internal void QueueMessage(string kind, string text) => messages.Add((Scene.Clock.Frame, kind, text));

    protected override void OnUpdate()
    {
        if (IsPaused || Scene.Clock.IsPaused) return;
        now += Scene.Clock.UnscaledDelta;
        while (messages is [var message, ..] && message.After < Scene.Clock.Frame)
        {
            messages.RemoveAt(0);
            Scene.Send(NativeInterface.ReceiverName, message.Kind, message.Text);
        }
        TimePassed?.Invoke(Scene.Clock.UnscaledDelta);
    }

    // ---- Ads ----

    internal IReadOnlyList<(string Path, string Text)> Records => records ??= [.. Content.TextsBelow(Folder)];

    /// <summary>Returns the text of the next ad, and begins again after the last one; null when there are no ads.</summary>
    internal string? Next()
    {
        if (Records.Count == 0) return null;
        var turn = Math.Abs(Preferences.Current.GetInt(TurnKey) % Records.Count);
        Preferences.Current.SetInt(TurnKey, turn + 1);
        return Records[turn].Text;
    }

    /// <summary>Displays the next ad. Returns null when there are no ads, or when this one cannot be displayed.</summary>
    internal AdView? Display(string template, float seconds, bool pays)
    {
        if (Next() is not { } record || Content.Template(template)?.Clone(Object).Get<AdView>() is not { } view) return null;
        try
        {
            view.Present(record, seconds, pays);
            return view;
        }
        catch (Exception failure)
        {
            Log<SimulatedAdNetwork>.Error(failure, "An ad cannot be shown.");
            view.Object.DestroyNow();   // a half-built ad would cover the game permanently
            return null;
        }
    }

    // ---- Credits and rewards ----

    internal Token? FindToken(int hash) => tokens.GetValueOrDefault(hash);

    internal void Forget(Token token) => tokens.Remove(token.hashCode());

    internal Token MakeReward() => Keep(new());

    /// <summary>Reports that a player has watched an ad to the end.</summary>
    internal void Credit(string slot, string? surface)
    {
        var hash = Keep(new() { Slot = slot }).hashCode();
        QueueMessage("OnCreditAvailable", FormattableString.Invariant($"{hash}:impression-{hash}:candle::{slot}::{surface}:{slot}"));
    }

    internal void Validate(Token credit)
    {
        var hash = credit.hashCode();
        if (credit.IsPaid) QueueMessage("OnValidationFailure", FormattableString.Invariant($"{hash},{Engine.Credit.E_W2E_REWARD_CLAIMED}-This candle is paid for"));
        else QueueMessage("OnValidationSuccess", FormattableString.Invariant($"{hash},{MakeReward().hashCode()}"));
        credit.IsPaid = true;
    }

    Token Keep(Token token)
    {
        tokens.Add(token.hashCode(), token);
        return token;
    }

    // ---- Content that the game draws itself ----

    /// <summary>Returns all ads as items of a message for the loader, which will also receive clicks on them.</summary>
    internal string MakeItems(SimulatedContentLoader loader, string slot)
    {
        var text = new StringBuilder();
        foreach (var (path, record) in Records)
        {
            var id = path[(path.LastIndexOf('/') + 1)..];
            items[id] = loader;
            text.Append(CultureInfo.InvariantCulture, $"|{id}:{slot}:{Convert.ToBase64String(Encoding.UTF8.GetBytes(record))}");
        }
        return text.ToString();
    }

    internal void HandleClick(string lineItemId, string url) => items.GetValueOrDefault(lineItemId)?.HandleClick(lineItemId, url);
}
