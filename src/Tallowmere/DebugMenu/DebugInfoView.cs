using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App.Assets;
using Tallowmere.Util;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Tells what build this is, who plays, and what the services have said.</summary>
public sealed class DebugInfoView : BaseDebugView
{
    const string vesselAppender = "inkvale.console", splunkAppender = "splunk";

    static readonly Dictionary<string, object?> noAttributes = [];

    LogLevel _vesselLogLevel, _splunkLogLevel;
    bool _hasSplunkConfig;
    readonly List<string> _appendersList = [];
    string _appenders = "";
    Vector2 _scrollPos;

    protected override void OnOpen()
    {
        _appendersList.Clear();
        _hasSplunkConfig = false;
        foreach (var line in Config.Current.LogConfigs)
            foreach (var key in line.Appenders)
            {
                if (key == vesselAppender) _vesselLogLevel = line.Level;
                if (key == splunkAppender) (_hasSplunkConfig, _splunkLogLevel) = (true, line.Level);
                _appendersList.Add(key);
            }
        _appenders = string.Join(',', _appendersList);
    }

    public override void DrawView()
    {
        using var view = Gui.ScrollView(ref _scrollPos);
        Gui.Label($"Log Level (Vessel ): {_vesselLogLevel}");
        Gui.Label($"Log Level (Splunk): {(_hasSplunkConfig ? _splunkLogLevel : "Unkown")}");
        Gui.Label($"Info Enabled? {Log<DebugInfoView>.Instance.IsEnabled(LogLevel.Info)}");
        Gui.Label($"Appenders: {_appenders}");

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
        foreach (var (key, value) in _app.InGameManager?.GetPlayerModelData()?.getAllAttributes() ?? noAttributes) Gui.Label($"  {key} : {value}");
        if (_app.PlayerDataManager is { } data)
        {
            Gui.Label($"Last Blob Upload: {data.LastUploadTime}");
            Gui.Label($"Last Blob Cas: {data.LastBlobCas}");
            Gui.Label($"Last Mismatched Cas: {data.MismatchedCas}");
        }

        Gui.Label($"ATT capable? {_app.PackageProvider?.ATTCapable ?? false}");
        if (_app is { IsValid: true, Context: { IsValid: true, Player: { } player } }) Gui.Label($"ATTlastShown: {player.LastTimeShownATTPreface}, native? {player.DidShowNativeATTDialog}");
        if (_app is { IsValid: true, ContentDeliveryManager: { } content }) content.ContentEndpointName = GUIUtils.GUILayoutTextArea("Content Endpoint:", content.ContentEndpointName);
        Gui.Label($"Blocking Task? {UniqueTask.IsTaskInProgress}");
    }
}
