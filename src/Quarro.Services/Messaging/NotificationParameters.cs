using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Messaging;

/// <summary>The systems that deliver push notifications.</summary>
public enum PushNotificationPlatform { Unknown, Adm, Apns, ApnsSandbox, Gcm }

/// <summary>A message that the service creates from a template.</summary>
public class BasicNotificationParameters
{
    protected BasicNotificationParameters(int templateId, Dictionary<string, object?>? templateParameters, string? locale) =>
        (TemplateId, TemplateParameters, Locale) = (templateId, templateParameters, locale);

    public int TemplateId { get; }
    public Dictionary<string, object?>? TemplateParameters { get; }
    public string? Locale { get; }

    /// <param name="recipient">The player who receives the message, if it is part of a batch; otherwise null.</param>
    public virtual Dictionary<string, object?> ToDictionary(Pid? recipient)
    {
        var message = new Dictionary<string, object?> { ["template_id"] = TemplateId };
        if (TemplateParameters is not null) message["params"] = TemplateParameters;
        if (Locale is not null) message["locale"] = Locale;
        if (recipient is { } player) message["qid"] = player.Value;
        return message;
    }

    public class Builder(int templateId)
    {
        public int TemplateId = templateId;
        public Dictionary<string, object?>? TemplateParameters;
        public string? Locale;

        public BasicNotificationParameters Build() => new(TemplateId, TemplateParameters, Locale);
    }
}

/// <summary>A push notification, with options for each system that delivers it.</summary>
public sealed class PushNotificationParameters : BasicNotificationParameters
{
    PushNotificationParameters(Builder from) : base(from.TemplateId, from.TemplateParameters, from.Locale) =>
        (ExtraData, AndroidOptions, IOSOptions, AmazonOptions) = (from.ExtraData, from.AndroidOptions, from.IOSOptions, from.AmazonOptions);

    public Dictionary<string, string>? ExtraData { get; }
    public PnOptionsAndroid? AndroidOptions { get; }
    public PnOptionsIOS? IOSOptions { get; }
    public PnOptionsAmazon? AmazonOptions { get; }

    public override Dictionary<string, object?> ToDictionary(Pid? recipient)
    {
        var message = base.ToDictionary(recipient);
        if (ExtraData is not null) message["extra"] = ExtraData.ToDictionary(static e => e.Key, static e => (object?)e.Value);
        if (AndroidOptions is { } android) message["android"] = new Dictionary<string, object?> { ["collapse_key"] = android.CollapseKey };
        if (IOSOptions is { } ios)
            message["ios"] = new Dictionary<string, object?>
            {
                ["action_loc_key"] = ios.ActionLocKey,
                ["badge"] = ios.Badge,
                ["category"] = ios.Category,
                ["mutable"] = ios.Mutable,
                ["silent"] = ios.Silent,
                ["sound"] = ios.Sound,
            };

        if (AmazonOptions is { } amazon) message["amazon"] = new Dictionary<string, object?> { ["consolidation_key"] = amazon.ConsolidationKey };
        return message;
    }

    public new class Builder(int templateId)
    {
        public int TemplateId = templateId;
        public Dictionary<string, object?>? TemplateParameters;
        public Dictionary<string, string>? ExtraData;
        public PnOptionsAmazon? AmazonOptions;
        public PnOptionsAndroid? AndroidOptions;
        public PnOptionsIOS? IOSOptions;
        public string? Locale;

        public PushNotificationParameters Build() => new(this);
    }
}

public sealed class PnOptionsAndroid
{
    public string? CollapseKey { get; set; }
}

public sealed class PnOptionsIOS
{
    public string? ActionLocKey { get; set; }
    public int Badge { get; set; }
    public string? Category { get; set; }
    public bool Mutable { get; set; }
    public bool Silent { get; set; }
    public string? Sound { get; set; }
}

public sealed class PnOptionsAmazon
{
    public string? ConsolidationKey { get; set; }
}
