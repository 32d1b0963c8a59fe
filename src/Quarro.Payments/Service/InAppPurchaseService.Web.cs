/*
 * Sends the web store's card requests and turns the answers into values. MakeWebPurchase and
 * GetWebConfig pass their request to Answer, which yields either an error or the value that their
 * reader makes from the response. DeleteSavedCard handles its own answer: it logs failures and
 * returns an empty option. The requests go through RequestJson, which adds the service name and
 * the header and uses the same client and settings as the rest of the class.
 */
using System.Collections.ObjectModel;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Payments.IAP.Impl;

// Card payments in web stores.
public sealed partial class InAppPurchaseService
{
    const string WebPurchaseResource = "/v3/purchases";
    const string DeleteResource = "/v3/cards";
    const string WebConfigResource = "/v3/config";

    public override Task<Result<MakeWebPurchaseResult, ErrorInfo>> MakeWebPurchase(
        string id, string? email, string requestId, string productId, bool isUsingSavedCard, bool shouldSaveCard, Option<ReadOnlyDictionary<string, object?>> metadata)
    {
        // The id goes under one of two keys: "card_to_charge" for a saved card,
        // "payment_source_id" for a new one. A saved card is not saved again, so save_card is
        // false even when both flags are true.
        var body = new Dictionary<string, object?>
        {
            ["device"] = DeviceArgs,
            ["product_id"] = productId,
            ["request_id"] = requestId,
            ["client_id"] = Client,
            ["save_card"] = shouldSaveCard && !isUsingSavedCard,
            [isUsingSavedCard ? "card_to_charge" : "payment_source_id"] = id,
        };
        if (!string.IsNullOrEmpty(email)) body["receipt_email"] = email;
        if (metadata.IsSet) body["metadata"] = metadata.Value;
        // A success can still be unfinished, as with 201 or 202, so the status is handed on for
        // the caller to check.
        return Answer(RequestJson(WebPurchaseResource, WebMethod.Post, body), "MakeWebPurchase",
            static result => new MakeWebPurchaseResult(result.Response!.Status, result.ResponseValue));
    }

    public override Task<Result<WebConfigResult, ErrorInfo>> GetWebConfig() => serviceClient.HasUserAuth
        ? Answer(RequestJson(WebConfigResource + "?store=" + inAppPurchaseSettings.ActiveStoreName, WebMethod.Get), "GetWebConfig",
            static result => WebConfigResult.FromDictionary(result.ResponseValue))
        : Task.FromResult(Error<WebConfigResult>("No session is available to request the IAP SDK web config info."));

    /// <summary>
    /// The operation name serves just the message for a task that did not finish; an error from the
    /// service keeps its own ErrorInfo.
    /// </summary>
    static Task<Result<T, ErrorInfo>> Answer<T>(
        Task<ServiceClientResult<Dictionary<string, object?>>> request, string operation,
        Func<ServiceClientResult<Dictionary<string, object?>>, T> read) => request.Callback(call =>
        {
            // Checked first because reading Result of a faulted or cancelled task throws.
            if (!call.IsCompletedSuccessfully) return Error<T>(operation + " Web Request task was cancelled or faulted.");
            return call.Result.IsSuccessful ? Result<T, ErrorInfo>.Success(read(call.Result)) : Error<T>(call.Result.ErrorInfo);
        });

    public override Task<Option<ReadOnlyCollection<WebStoreCardInfo>>> DeleteSavedCard(ReadOnlyCollection<string> cardsToDelete)
    {
        Log<InAppPurchaseService>.Debug("Calling 'Delete saved card' endpoint {0}", ServiceName + DeleteResource);
        return RequestJson(DeleteResource, WebMethod.Post, new() { ["cards_to_delete"] = cardsToDelete }).Callback(static call =>
        {
            if (!call.IsCompletedSuccessfully) Log<InAppPurchaseService>.Error("Could not delete the saved card. Task was cancelled or faulted. code=delete_card_exception");
            else if (!call.Result.IsSuccessful)
                Log<InAppPurchaseService>.Error("Could not delete the saved card. Task was unsuccessful. code=delete_card_failed error=" + call.Result.ErrorInfo.Message);
            else return Option<ReadOnlyCollection<WebStoreCardInfo>>.Some(WebStoreCardInfo.ReadAll(call.Result.ResponseValue, "active_cards"));
            // Both failures end here, so a caller can tell them from a success that leaves no
            // cards, which gives an option with an empty collection.
            return Option<ReadOnlyCollection<WebStoreCardInfo>>.None();
        });
    }
}
