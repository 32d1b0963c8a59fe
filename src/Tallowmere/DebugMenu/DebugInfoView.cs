/*
 * Gathers diagnostic values about logging, the build, content delivery, the player and privacy
 * prompts on one scrolling page. OnOpen reads the logging configuration once and stores a summary
 * in the fields, while DrawView reads the other values anew whenever it draws. The content
 * endpoint is the one value that can be changed here.
 */
using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App.Assets;
using Tallowmere.Util;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Shows the build, the player, and the state of logging and of the services.</summary>
public sealed class DebugInfoView : BaseDebugView
{
    /// <summary>
    /// Compared with the appender keys of the log configuration, so they must match its spelling
    /// exactly.
    /// </summary>
    const string vesselAppender = "inkvale.console", splunkAppender = "splunk";

    /// <summary>
    /// Stands in for the attributes when there is no player model, so the loop in DrawView runs
    /// zero times instead of failing on null.
    /// </summary>
    static readonly Dictionary<string, object?> noAttributes = [];

    LogLevel vesselLogLevel, splunkLogLevel;
    bool hasSplunkConfig;
    readonly List<string> appendersList = [];
    string appenders = "";
    Vector2 scrollPos;

    protected override void OnOpen()
    {
        // The page can be opened repeatedly, and without this the list would grow by the same
        // names each time.
        appendersList.Clear();
        hasSplunkConfig = false;
        foreach (var line in Config.Current.LogConfigs)
            foreach (var key in line.Appenders)
            {
                // If several configuration lines name the same appender, the level of the last one
                // is shown.
                if (key == vesselAppender) vesselLogLevel = line.Level;
                if (key == splunkAppender) (hasSplunkConfig, splunkLogLevel) = (true, line.Level);
                appendersList.Add(key);
            }
        appenders = string.Join(',', appendersList);
    }

    public override void DrawView()
    {
        using var view = Gui.ScrollView(ref scrollPos);
        Gui.Label($"Log Level (Vessel ): {vesselLogLevel}");
        // Without a Splunk entry the field holds no configured level, so the flag decides whether
        // it may be shown.
        Gui.Label($"Log Level (Splunk): {(hasSplunkConfig ? splunkLogLevel : "Unkown")}");
        Gui.Label($"Info Enabled? {Log<DebugInfoView>.Instance.IsEnabled(LogLevel.Info)}");
        Gui.Label($"Appenders: {appenders}");

        // The returned text is dropped here and for the player id, so typing in these fields
        // changes nothing.
        GUIUtils.GUILayoutTextArea("AppId: ", AppConfig.AppId);
        GUIUtils.GUILayoutTextArea("PlayerId: ", $"{_app.GetPlayerId()}");
        Gui.Label($"Environment: {EnvironmentSettings.environment}");
        Gui.Label($"Build #: {EnvironmentSettings.build_number}");
        Gui.Label($"Build Date: {EnvironmentSettings.build_date}");
        Gui.Label($"Git Hash: {EnvironmentSettings.git_hash}");
        Gui.Label($"ForceNoUpdate: {EnvironmentSettings.forceNoUpdate}");
        Gui.Label($"IsStable: {EnvironmentSettings.isStable}");
        Gui.Label($"Kiln Setting: {_app.host}");
        Gui.Label($"Kiln Hash: {ContentDeliveryManager.KilnHash}");

        Gui.Label($"Group: {_app.getPlayerCluster()}");
        Gui.Label("UserAttrs:");
        foreach (var (key, value) in _app.InGameManager.GetPlayerModelData()?.getAllAttributes() ?? noAttributes) Gui.Label($"  {key} : {value}");
        Gui.Label($"Last Blob Upload: {_app.PlayerDataManager.LastUploadTime}");
        Gui.Label($"Last Blob Cas: {_app.PlayerDataManager.LastBlobCas}");
        Gui.Label($"Last Mismatched Cas: {_app.PlayerDataManager.MismatchedCas}");

        Gui.Label($"ATT capable? {_app.PackageProvider?.ATTCapable ?? false}");
        // The pattern checks the app, then its context, then the player, and the line is left out
        // when one of them is not ready.
        if (_app is { IsValid: true, Context: { IsValid: true, Player: { } player } }) Gui.Label($"ATTlastShown: {player.LastTimeShownATTPreface}, native? {player.DidShowNativeATTDialog}");
        // Writes the field's text back on each draw, so an edit takes effect at once, without a
        // button to confirm it.
        if (_app.IsValid) _app.ContentDeliveryManager.ContentEndpointName = GUIUtils.GUILayoutTextArea("Content Endpoint:", _app.ContentDeliveryManager.ContentEndpointName);
        Gui.Label($"Blocking Task? {UniqueTask.IsTaskInProgress}");
    }
}
