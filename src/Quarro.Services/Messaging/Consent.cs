namespace Quarro.Qdk.Services.Messaging;

/// <summary>Whether to ask the player for permission to send emails.</summary>
public sealed record ShowOptInConsentResult(bool ShowConsent);

/// <summary>Whether the player wants emails.</summary>
public sealed record OptInStatusResult(bool OptIn);

/// <summary>Whether a player has opted out of emails from one game.</summary>
public sealed class OptOutStatus(string appId, bool optOut)
{
    public string AppId { get; } = appId;

    /// <summary>1 if the player has opted out, otherwise 0.</summary>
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
