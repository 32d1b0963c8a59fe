using Vessel;
using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>The library's claim that a watched ad has earned a reward. The claim has to be validated first.</summary>
public sealed class Credit : IDisposable
{
    public enum NativeMessageType { CreditAvailable, ValidationSuccess, ValidationFailure }

    // The error codes of rejected claims.
    public const string E_W2E_EXCEEDED_LIMIT_FOR_TIME_PERIOD = "40961";
    public const string E_W2E_INVALID_SIGNATURE = "40962";
    public const string E_W2E_EXPIRED_CLAIM = "40963";
    public const string E_W2E_REWARD_CLAIMED = "40964";

    static readonly WeakReferenceMap<Credit> existingCredits = new();

    /// <summary>The credits that are being validated. This list protects them from garbage collection.</summary>
    static readonly List<Credit> processingCredits = [];

    /// <summary>Returned in place of a credit when the library provides no object for it.</summary>
    public static readonly Credit NoCredit = new(default);

    Action<Reward>? validationSuccess;
    Action<string, string>? validationFailure;
    bool disposed;

    Credit(NativeHandle handle) => Handle = handle;

    public static event Action<Credit>? CreditAvailable;

    public NativeHandle Handle { get; }

    public string? ImpressionId { get; private set; }
    public string? ProviderPayload { get; private set; }
    public string? ProviderPayloadSignature { get; private set; }
    public string? RewardClaim { get; private set; }
    public string? RewardClaimSignature { get; private set; }

    /// <summary>The place in the game from which the ad was shown; null when the library does not report it.</summary>
    public string? SurfaceName { get; private set; }

    public string? SlotName { get; private set; }

    /// <summary>Asks the library to validate the claim. One of the callbacks is called later: with the reward, or with an error code and message.</summary>
    public void Validate(Action<Reward>? validationSuccess, Action<string, string>? validationFailure)
    {
        processingCredits.Add(this);
        this.validationSuccess += validationSuccess;
        this.validationFailure += validationFailure;
        ValidateCredit(Handle);
    }

    /// <summary>Reports to the library that the game has processed the credit.</summary>
    public void NotifyGranted() => NotifyCreditGranted(Handle);

    public void Dispose()
    {
        if (disposed || Handle == default) return;
        disposed = true;
        DestroyCredit(Handle);
        existingCredits.Remove(Handle);
    }

    public static Credit FindOrCreateCredit(NativeHandle handle) =>
        handle == default ? NoCredit : existingCredits.FindOrCreate(handle, static handle => new(handle));

    // ---- Events of the ad library ----

    public static void RaiseEventForNativeMessage(string message, NativeMessageType type)
    {
        if (type is not NativeMessageType.CreditAvailable) return;
        var fields = new NativeMessage(message);
        if (fields.Count < 6)
        {
            EngineLog.Error("QADE Error: Credit message length has too few parameters, expecting at least 6!");
            return;
        }
        var credit = FindOrCreateCredit(CreateCreditWithNativeMessage(fields[0]));
        credit.ImpressionId = fields[1];
        credit.ProviderPayload = fields[2];
        credit.ProviderPayloadSignature = fields[3];
        credit.RewardClaim = fields[4];
        credit.RewardClaimSignature = fields[5];
        if (fields.Count >= 7) credit.SurfaceName = fields[6];
        if (fields.Count >= 8) credit.SlotName = fields[7];
        CreditAvailable?.Invoke(credit);
    }

    public static void RaiseEventWithParameterForNativeMessage(string message, NativeMessageType type)
    {
        const string me = "RaiseEventWithParameterForNativeMessage(): ";
        var fields = new NativeMessage(message, ',');
        if (fields.Count < 2)
        {
            EngineLog.Error($"{me}Unexpected format for message [{message}]");
            return;
        }
        EngineLog.Info($"{me}creditHash=[{fields[0]}]");
        var credit = FindOrCreateCredit(CreateCreditWithNativeMessage(fields[0]));
        if (type is NativeMessageType.ValidationFailure)
        {
            var (code, text) = ReadError(fields[1]);
            EngineLog.Error($"{me}ValidationFailure creditHash=[{fields[0]}]");
            credit.Settle()?.Invoke(code, text);
        }
        else if (type is NativeMessageType.ValidationSuccess && credit.validationSuccess is { } success)
        {
            EngineLog.Info($"{me}ValidationSuccess, creditHash=[{fields[0]}]");
            var reward = Reward.FindOrCreateReward(CreateRewardWithNativeMessage(fields[1]));
            credit.Settle();
            success(reward);
        }

        static (string Code, string Text) ReadError(string error)
        {
            if (error.Split('-') is [var code, var text, ..]) return (code, text);
            EngineLog.Error(error == "" ? $"{me}error message is empty." : $"{me}unexpected format of error message [{error}]");
            return ("Unknown", "System error");
        }
    }

    /// <summary>Removes the callbacks, because there is only one result. Returns the callback for a failure.</summary>
    Action<string, string>? Settle()
    {
        var failure = validationFailure;
        (validationSuccess, validationFailure) = (null, null);
        processingCredits.Remove(this);
        return failure;
    }
}

/// <summary>The result of validating a credit.</summary>
public abstract class CreditEventArgs(string? slotName, string? surfaceName)
{
    public string? SlotName => slotName;
    public string? SurfaceName => surfaceName;
}

public sealed class CreditSuccessEventArgs(string? slotName, string? surfaceName, string? rewardType, string? rewardValue, string? rewardValidity, string? rewardValiditySignature)
    : CreditEventArgs(slotName, surfaceName)
{
    public string? RewardType => rewardType;
    public string? RewardValue => rewardValue;
    public string? RewardValidity => rewardValidity;
    public string? RewardValiditySignature => rewardValiditySignature;
}

public sealed class CreditFailureEventArgs(string? slotName, string? surfaceName, string? errorCode, string? errorMessage) : CreditEventArgs(slotName, surfaceName)
{
    public string? ErrorCode => errorCode;
    public string? ErrorMessage => errorMessage;
}
