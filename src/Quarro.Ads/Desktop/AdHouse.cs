using System.Globalization;
using System.Text;
using Quarro.Core.QLogger;
using Vessel;
using Vessel.Drawing;
using static Quarro.Ads.Engine.Desktop.DesktopAdLibrary;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>
/// Where the shops of the town advertise: the sheet on which their ads are shown, and the library's way to answer. It answers on a later
/// frame, never within a call. While the game is minimised, or the library halted, its time stands still.
/// </summary>
public sealed class AdHouse : Component
{
    const float usualPatience = .4f, slowPatience = 3;

    /// <summary>Under which this computer remembers whose turn it is: few players see more than one ad a day.</summary>
    const string TurnKey = "ads.turn";

    /// <summary>The folder of the content in which the ads lie.</summary>
    public string Folder = "Entities/Ads";

    readonly List<(int After, string Kind, string Text)> answers = [];
    readonly Dictionary<int, Token> tokens = [];
    readonly Dictionary<string, ContentDesk> items = [];
    List<(string Path, string Text)>? records;
    float now;

    internal event Action<float>? Passed;

    /// <summary>The ad that covers the screen, if one does.</summary>
    internal FullScreenSpot? Shown { get; set; }

    internal bool IsPaused { get; set; }

    /// <summary>Makes it at the top of the current scene, over everything.</summary>
    public static AdHouse Make() => Scene.Current.Add(Canvas.Make("Ads").Object).Add<AdHouse>();

    /// <summary>Begins a session. Whatever was promised or shown in the last one is over.</summary>
    internal void Open()
    {
        Passed = null;
        Shown = null;
        answers.Clear();
        tokens.Clear();
        items.Clear();
        foreach (var ad in Transform) ad.Object.Destroy();
        IsPaused = false;
        Answer("OnSessionStartSuccess", "qade:The shutters are up");
        Answer("OnMediatorSdkInitializationFinished", "mopub:The shops are open");
    }

    // ---- Time and answers ----

    /// <summary>How a slot behaves: its name says it.</summary>
    internal static bool Is(string slot, string manner) => slot.EndsWith(manner, StringComparison.Ordinal);

    internal void After(string slot, Action then)
    {
        if (Is(slot, "_silent")) return;
        var due = now + (Is(slot, "_slow") ? slowPatience : usualPatience);
        Passed += Wait;

        void Wait(float _)
        {
            if (now < due) return;
            Passed -= Wait;
            then();
        }
    }

    /// <summary>Sends a message with the next frame.</summary>
    internal void Answer(string kind, string text) => answers.Add((Scene.Clock.Frame, kind, text));

    protected override void OnUpdate()
    {
        if (IsPaused || Scene.Clock.IsPaused) return;
        now += Scene.Clock.UnscaledDelta;
        while (answers is [var answer, ..] && answer.After < Scene.Clock.Frame)
        {
            answers.RemoveAt(0);
            Scene.Send(NativeInterface.ReceiverName, answer.Kind, answer.Text);
        }
        Passed?.Invoke(Scene.Clock.UnscaledDelta);
    }

    // ---- What is advertised ----

    internal IReadOnlyList<(string Path, string Text)> Records => records ??= [.. Content.TextsBelow(Folder)];

    /// <summary>The next shop's turn. Null when nobody advertises.</summary>
    internal string? Next()
    {
        if (Records.Count == 0) return null;
        var turn = Math.Abs(Preferences.Current.GetInt(TurnKey) % Records.Count);
        Preferences.Current.SetInt(TurnKey, turn + 1);
        return Records[turn].Text;
    }

    /// <summary>Puts up an ad on this sheet. Returns null when nobody advertises, or when the ad cannot be shown.</summary>
    internal AdView? PutUp(string template, float seconds, bool pays)
    {
        if (Next() is not { } record || Content.Template(template)?.Clone(Object).Get<AdView>() is not { } view) return null;
        try
        {
            view.Present(record, seconds, pays);
            return view;
        }
        catch (Exception failure)
        {
            Log<AdHouse>.Error(failure, "An ad cannot be shown.");
            view.Object.DestroyNow();   // half built, it would cover the game for good
            return null;
        }
    }

    // ---- Credits and rewards ----

    internal Token? FindToken(int hash) => tokens.GetValueOrDefault(hash);

    internal void Forget(Token token) => tokens.Remove(token.hashCode());

    internal Token MakeReward() => Keep(new());

    /// <summary>Says that somebody has watched to the end.</summary>
    internal void Credit(string slot, string? surface)
    {
        var hash = Keep(new() { Slot = slot }).hashCode();
        Answer("OnCreditAvailable", FormattableString.Invariant($"{hash}:impression-{hash}:candle::{slot}::{surface}:{slot}"));
    }

    internal void Validate(Token credit)
    {
        var hash = credit.hashCode();
        if (credit.IsPaid) Answer("OnValidationFailure", FormattableString.Invariant($"{hash},{Engine.Credit.E_W2E_REWARD_CLAIMED}-This candle is paid for"));
        else Answer("OnValidationSuccess", FormattableString.Invariant($"{hash},{MakeReward().hashCode()}"));
        credit.IsPaid = true;
    }

    Token Keep(Token token)
    {
        tokens.Add(token.hashCode(), token);
        return token;
    }

    // ---- What the game draws itself ----

    /// <summary>The items that a desk hands out. A press on one is answered there.</summary>
    internal string HandOut(ContentDesk desk, string slot)
    {
        var text = new StringBuilder();
        foreach (var (path, record) in Records)
        {
            var id = path[(path.LastIndexOf('/') + 1)..];
            items[id] = desk;
            text.Append(CultureInfo.InvariantCulture, $"|{id}:{slot}:{Convert.ToBase64String(Encoding.UTF8.GetBytes(record))}");
        }
        return text.ToString();
    }

    internal void HandleClick(string lineItemId, string url) => items.GetValueOrDefault(lineItemId)?.HandleClick(lineItemId, url);
}
