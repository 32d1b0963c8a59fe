namespace Quarro.Qdk.Services.Messaging;

/// <summary>Whether to ask the player for permission to send mails.</summary>
public sealed record ShowOptInConsentResult(bool ShowConsent);

/// <summary>Whether the player wants mails.</summary>
public sealed record OptInStatusResult(bool OptIn);

/// <summary>Whether a player wants no mails from one game.</summary>
public sealed class OptOutStatus(string appId, bool optOut)
{
    public string AppId { get; } = appId;

    /// <summary>1 for no mails, 0 for mails.</summary>
    public int OptOut { get; } = optOut ? 1 : 0;
}

public sealed class OptOutStatusParams
{
    public List<OptOutStatus> Apps { get; } = [];

    public Dictionary<string, object?> ToDictionary() => new()
    {
        ["apps"] = Apps.Select(static app => (object?)new Dictionary<string, object?> { ["app_id"] = app.AppId, ["opt_out"] = app.OptOut }).ToList(),
    };
}
