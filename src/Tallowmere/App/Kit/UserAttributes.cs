using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Tallowmere.App.Kit;

/// <summary>What the maker knows of the signed-in player beyond the save.</summary>
public static class UserAttributes
{
    /// <summary>Asks for attributes by their names. Those that are not known are missing; an answer of another kind has none.</summary>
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
