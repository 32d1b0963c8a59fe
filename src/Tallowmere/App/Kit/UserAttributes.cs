using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Tallowmere.App.Kit;

/// <summary>Reads what the maker's services store about the signed-in player, apart from the saved game.</summary>
public static class UserAttributes
{
    /// <summary>Requests attributes by name. Unknown ones are missing in the result, which is empty if the answer has an unexpected form.</summary>
    public static async Task<Result<Dictionary<string, object?>, WebErrorInfo<TransportError>>> Get(ServiceClientBase client, params List<string> names)
    {
        var (app, player) = (client.Settings!.QuarroAppId!, client.Session!.PlayerId);
        var question = Json.Serialize(new Dictionary<string, object?>
        {
            ["appIds"] = new List<object?> { app },
            ["qids"] = new List<object?> { player },
            ["userAttrs"] = names.ConvertAll(static name => (object?)name),
        });
        var answer = await client.RequestString("/userdata/getUserAttributesV2", WebMethod.Post, question);
        if (!answer.IsSuccessful) return Result<Dictionary<string, object?>, WebErrorInfo<TransportError>>.Error(answer.ErrorInfo);

        var players = Json.Deserialize(answer.ResponseValue) as Dictionary<string, object?> ?? [];
        var apps = CollectionsUtil.GetDictionaryOrDefault(players, player.ToString());
        return Result<Dictionary<string, object?>, WebErrorInfo<TransportError>>.Success(CollectionsUtil.GetDictionaryOrDefault(apps, app));
    }
}
