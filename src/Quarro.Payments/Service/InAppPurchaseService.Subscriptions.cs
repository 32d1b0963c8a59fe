/*
 * Sends the subscription requests of the purchase service: reclaiming store receipts, asking
 * whether an introductory price is available, and listing the player's subscriptions. Each public
 * method first checks what it needs and, if that is missing, returns a completed task with an
 * error and sends nothing. Otherwise RequestString or RequestJson makes the call, and a callback
 * turns the ended task into a result. The callbacks also receive faulted and cancelled tasks and
 * convert them to error results, so callers should inspect the result.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Payments.IAP.Impl;

// The player's subscriptions.
public sealed partial class InAppPurchaseService
{
    const string IOSReclaimResource = "/v3/subscriptions/ios/reclaim";
    const string AndroidReclaimResource = "/v3/subscriptions/google_play/reclaim";
    /// <summary>
    /// The placeholder takes the game SKU, which becomes a segment of the path.
    /// </summary>
    const string SubscriptionIntroductoryPricingEligibilityResource = "/v3/subscriptions/{0}/getSubscriptionIntroPriceEligible";
    /// <summary>
    /// The placeholder takes a bool, which .NET formats with a capital letter, so the query ends in
    /// active=True or active=False.
    /// </summary>
    const string UserSubscriptionInformation = "/v3/subscriptions/getUserSubscriptions?active={0}";

    // Prefixes of log lines.
    const string reclaim = "SubscriptionReclaim:: ";
    const string handle = "InAppPurchaseService.HandleSubscriptionReclaimTask:: ";
    const string status = "GetSubscriptionIntroductoryPricingStatus:: ";
    const string information = "GetUserSubscriptionsInformation:: ";

    public override Task<Result> SubscriptionReclaim(string? appReceipt)
    {
        Log<InAppPurchaseService>.Trace(reclaim + "Entered InAppPurchaseService.SubscriptionReclaim() receipt = {0}", LogText.Secret(appReceipt));
        // Authorization is tested before the receipt, so a call that lacks both reports the
        // missing authorization.
        if (!serviceClient.HasUserAuth) return NotAuthorized;
        return Preconditions.NotNullOrEmpty(appReceipt, "Receipt cannot be Null or Empty")
            ? Reclaim(IOSReclaimResource, "receipt", appReceipt)
            : Task.FromResult(Result.Error(new InvalidOperationException("Invalid Receipt"), $"Receipt is invalid. Receipt = {appReceipt}"));
    }

    public override Task<Result> SubscriptionReclaim(List<Dictionary<string, object?>> receiptsData)
    {
        Log<InAppPurchaseService>.Trace(reclaim + "Entered InAppPurchaseService.SubscriptionReclaim() receiptsData = {0}", LogText.Value(receiptsData));
        return serviceClient.HasUserAuth ? Reclaim(AndroidReclaimResource, "receipts", receiptsData) : NotAuthorized;
    }

    static Task<Result> NotAuthorized => Task.FromResult(Result.Error(new UnauthorizedAccessException("Not Authorized"), "Client does not have user authentication."));

    /// <summary>
    /// Both reclaim overloads end here. They differ only in the resource and in the key and shape
    /// of the receipts: one string under "receipt", or a list under "receipts".
    /// </summary>
    Task<Result> Reclaim(string resource, string key, object receipts)
    {
        Log<InAppPurchaseService>.Debug(reclaim + "ServiceName variable value = {0}", ServiceName);
        Log<InAppPurchaseService>.Debug(reclaim + "Calling Reclaim endpoint = {0}", ServiceName + resource);
        return RequestString(resource, new()
        {
            ["gameSku"] = inAppPurchaseSettings.GameSku,
            [key] = receipts,
            ["device"] = DeviceArgs,
            ["clientId"] = Client,
        }).Callback(HandleSubscriptionReclaimTask);
    }

    /// <summary>
    /// Maps the ended reclaim call to a plain result. Only status 200 is a success; the body of the
    /// response is not evaluated.
    /// </summary>
    static Result HandleSubscriptionReclaimTask(Task<ServiceClientResult<string>> task)
    {
        // Both tests must come before task.Result, which would throw for a faulted or cancelled
        // task. InnerException takes the actual cause out of the AggregateException that the task
        // wraps around it.
        if (task.IsFaulted) return Fail(handle + "Task is faulted.", task.Exception.InnerException);
        if (task.IsCanceled) return Fail(handle + "Task is cancelled.");

        var result = task.Result;
        // The outcome is decided below from the response and its status, without asking
        // IsSuccessful. GetUserSubscriptionsInformation does ask it, and makes no such call.
        result.PreventUncheckedError();
        Log<InAppPurchaseService>.Debug(handle + "Task Result = {0}", result);
        if (result.Response is not { } response)
        {
            Log<InAppPurchaseService>.Error(handle + "Task Result Response is null.");
            return Result.Error(null, "Task result response is null");
        }

        Log<InAppPurchaseService>.Debug(handle + "Task Result Response = {0}", response);
        switch (response.Status)
        {
            case 200:
                Log<InAppPurchaseService>.Info(handle + "Succeeded.");
                return Result.Success();
            case 403 or 404 or 422 or 500:
                return Fail(FormattableString.Invariant($"{handle}Something went wrong with code = {response.Status} "));
            // Other 2xx codes end here too: a 204 is returned as an error. The code itself appears
            // only in the log, whereas the case above also puts it into the returned message.
            default:
                Log<InAppPurchaseService>.Error(handle + "Not handled case for code = {0}", response.Status);
                return Result.Error(null, "Unhandled Status code.");
        }

        // Uses one text for the log and for the returned error, so the prefix in the message
        // reaches the caller as well.
        static Result Fail(string message, Exception? cause = null)
        {
            Log<InAppPurchaseService>.Error(cause, message);
            return Result.Error(cause, message, null, cause);
        }
    }

    public override Task<SubscriptionIntroductoryPricingEligibilityResult> GetSubscriptionIntroductoryPricingStatus()
    {
        Log<InAppPurchaseService>.Trace(status + "Entered InAppPurchaseService.GetSubscriptionIntroductoryPricingStatus()");
        // The SKU is part of the path, and an empty one would produce
        // "/v3/subscriptions//getSubscriptionIntroPriceEligible".
        if (string.IsNullOrEmpty(inAppPurchaseSettings.GameSku)) return Task.FromResult(Fail("Game SKU was null or empty."));

        var path = string.Format(CultureInfo.InvariantCulture, SubscriptionIntroductoryPricingEligibilityResource, inAppPurchaseSettings.GameSku);
        return RequestJson(path, WebMethod.Get).Callback(static call =>
        {
            // A cancelled task has no Exception, so the cause is null in that case and set only
            // for a fault.
            if (!call.IsCompletedSuccessfully) return Fail("Task is either cancelled or faulted.", call.Exception?.InnerException);

            var result = call.Result;
            result.PreventUncheckedError();
            Log<InAppPurchaseService>.Trace(status + "Result is {0}", LogText.Value(result.ResponseValue));
            // The checks run from the outside in: response, status, then body. A 500 without a
            // JSON body is therefore reported by its status and not as a parsing problem.
            if (result.Response is not { } response) return Fail("Task response was null.");
            if (response.Status != 200) return Fail(FormattableString.Invariant($"Default case with response status = {response.Status}"));
            if (result.ResponseValue is not { } eligibility) return Fail("The response is no JSON object.", result.ErrorInfo?.Exception);

            Log<InAppPurchaseService>.Trace(status + "Intro price dictionary = {0}", LogText.Value(eligibility));
            return new SubscriptionIntroductoryPricingEligibilityResult(eligibility);
        });

        // Adds the prefix itself, so callers pass the bare message.
        static SubscriptionIntroductoryPricingEligibilityResult Fail(string message, Exception? cause = null)
        {
            Log<InAppPurchaseService>.Error(cause, status + message);
            return new(new ErrorInfo(null, status + message, null, cause));
        }
    }

    /// <summary>
    /// The flag only goes into the query; the answer is not filtered by it here. ReadSubscriptions
    /// then reduces the returned list to one entry for each product.
    /// </summary>
    public override Task<Result<Dictionary<string, SubscriptionInfo>, ErrorInfo>> GetUserSubscriptionsInformation(bool active)
    {
        Log<InAppPurchaseService>.Trace(information + "Entered InAppPurchaseService.GetUserSubscriptionsInformation(active = {0})", active);
        if (string.IsNullOrEmpty(inAppPurchaseSettings.GameSku)) return Task.FromResult(Fail(information + "Game SKU was null or empty."));

        return RequestJson(string.Format(CultureInfo.InvariantCulture, UserSubscriptionInformation, active), WebMethod.Get).Callback(static call =>
        {
            if (!call.IsCompletedSuccessfully)
            {
                Log<InAppPurchaseService>.Info(information + "Either Faulted or cancelled");
                return Error<Dictionary<string, SubscriptionInfo>>("Task faulted or cancelled.", call.Exception?.InnerException);
            }

            var result = call.Result;
            Log<InAppPurchaseService>.Trace(information + "Result ResponseValue is {0}", LogText.Value(result.ResponseValue));
            // This check comes before ResponseValue is used, because the code below reads its
            // Count without a null test. The error of the call is handed on unchanged.
            if (!result.IsSuccessful)
            {
                Log<InAppPurchaseService>.Info(information + "Result is not successful. Message = {0}.", result.ErrorInfo.Message);
                return Error<Dictionary<string, SubscriptionInfo>>(result.ErrorInfo);
            }
            // A missing response fails here as well, since null is not equal to 200; the message
            // then ends without a number.
            if (result.Response?.Status != 200)
                return Fail(FormattableString.Invariant($"{information}Default case with response status = {result.Response?.Status}"));

            var answer = result.ResponseValue;
            Log<InAppPurchaseService>.Info(information + "Result is successful. Response dictionary = {0}, count = {1}", LogText.Value(answer), answer.Count);
            // The empty list is the default for a missing "subscriptions" entry, which thus gives
            // an empty dictionary and a success. A value that is not a list ends in Fail.
            return CollectionsUtil.GetObject(answer, "subscriptions", new List<object?>()) is List<object?> subscriptions
                ? Result<Dictionary<string, SubscriptionInfo>, ErrorInfo>.Success(ReadSubscriptions(subscriptions))
                : Fail("Could not parse subscription array. Array is null.");
        });

        // Logs and returns the message as given, without adding the prefix.
        static Result<Dictionary<string, SubscriptionInfo>, ErrorInfo> Fail(string message)
        {
            Log<InAppPurchaseService>.Error(message);
            return Error<Dictionary<string, SubscriptionInfo>>(message);
        }
    }

    /// <summary>Returns the subscriptions by product id; of several for one product, the one that expires last.</summary>
    static Dictionary<string, SubscriptionInfo> ReadSubscriptions(List<object?> responseArray)
    {
        Log<InAppPurchaseService>.Trace(information + "responseArray = {0}, size = {1}, type = {2}", LogText.Value(responseArray), responseArray.Count, "List");
        var subscriptions = new Dictionary<string, SubscriptionInfo>();
        foreach (var item in responseArray)
        {
            Log<InAppPurchaseService>.Trace(information + "Item = {0}", LogText.Value(item));
            // The try block is inside the loop, so an entry that is no JSON object or has a
            // malformed value is logged and skipped while the others are still read.
            try
            {
                var subscription = SubscriptionInfo.FromDictionary((Dictionary<string, object?>)item!);
                // The order of the list does not decide which expiry wins. For one product with
                // entries that expire on day 10, 30 and 20, the second replaces the first and the
                // third is ignored. With equal expiry times the earlier entry stays, as the
                // comparison is strict.
                if (!subscriptions.TryGetValue(subscription.ProductId!, out var known) || known.ExpiresAt < subscription.ExpiresAt)
                    subscriptions[subscription.ProductId!] = subscription;
            }
            catch (Exception e) when (e is FormatException or InvalidCastException or NullReferenceException)
            {
                Log<InAppPurchaseService>.Warn(e, information + "A subscription cannot be read.");
            }
        }
        return subscriptions;
    }
}
