using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.UserData;

/// <summary>Returns the maker's data about a player, apart from the saved game. In local play, there is none.</summary>
sealed class UserDataService : Service
{
    public override Route[] Routes => [new("POST", "userdata/getUserAttributesV2", Attributes)];

    static Answer Attributes(Call call)
    {
        var session = Session.Of(call);
        var players = new JsonObject();
        foreach (var player in call.Json.List("qids"))
        {
            session.Require(player.Number() ?? 0);
            players[player.Text()!] = new JsonObject(call.Json.List("appIds").Select(app => KeyValuePair.Create(app.Text()!, (JsonNode?)new JsonObject())));
        }

        return Answer.Json(players);
    }
}
