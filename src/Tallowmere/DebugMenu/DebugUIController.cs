using System.Globalization;
using System.Text;
using Tallowmere.App;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.DebugMenu;

/// <summary>Shows the build, the player and the latest log message on its object's label, and opens a mail for each logged error.</summary>
public sealed class DebugUIController : Component
{
    const int LongestSubject = 300;

    readonly Queue<(string Subject, string Body)> mails = [];
    string latestLog = "";
    bool isMailing;

    protected override void OnStarted() => EngineLog.Written += HandleLog;

    protected override void OnDestroyed() => EngineLog.Written -= HandleLog;

    protected override void OnUpdate()
    {
        if (AppManager.quarro is { } kit && Object.Get<Text>() is { } label)
        {
            var playerID = $"{kit.getPlayerID()}";
            label.Content = EnvironmentSettings.isStable ? stableDebug(playerID) : devDebug(playerID);
        }
        isMailing = true;
        try { while (mails.TryDequeue(out var mail)) SendEmail(mail.Subject, mail.Body); }
        finally { isMailing = false; }
    }

    public string stableDebug(string playerID) =>
        $"Build:\t{EnvironmentSettings.build_number}\tPlayerID:\t{playerID}\tGroup:\t{AppManager.singleton.getPlayerCluster()}\n";

    public string devDebug(string playerID)
    {
        var text = new StringBuilder()
            .Append(CultureInfo.InvariantCulture, $"Build:\t{EnvironmentSettings.build_number}\t\tDate:\t{EnvironmentSettings.build_date}\n")
            .Append(CultureInfo.InvariantCulture, $"Environment:\t{EnvironmentSettings.environment}\t\tStable:\t{EnvironmentSettings.isStable}\n")
            .Append(CultureInfo.InvariantCulture, $"Git Hash:\t{EnvironmentSettings.git_hash}\t\tPlayerID:\t{playerID}\n")
            .Append("UserAttrs:\n");
        if (AppManager.singleton.getPlayer()?.getAllAttributes() is { } attributes)
            foreach (var (key, value) in attributes) text.Append(CultureInfo.InvariantCulture, $"\t{key}\t{value}\n");
        return text.Append(CultureInfo.InvariantCulture, $"Log:\t{latestLog}").ToString();
    }

    void HandleLog(LogEntry entry) => HandleLog(entry.Text, entry.Stack, entry.Kind);

    /// <summary>
    /// Stores a log message, and queues a mail if it is an error. Mails are opened in the next frame; errors during that cause no mail, because
    /// this would never end.
    /// </summary>
    public void HandleLog(string logMessage, string stackTrace, LogKind type)
    {
        latestLog = logMessage;
        if (type == LogKind.Error && !isMailing) mails.Enqueue((logMessage, stackTrace));
    }

    public void SendEmail(string subject, string body) => DebugMail.Open(AppConfig.CrashReportAddress, "INKVALE STACKTRACE - " + MyEscapeURL(subject.Length > LongestSubject ? subject[..LongestSubject] : subject), body);

    public string MyEscapeURL(string url) => ErrorScreenController.MyEscapeURL(url);
}
