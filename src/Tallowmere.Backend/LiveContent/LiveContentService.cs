using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.LiveContent;

/// <summary>Returns the game records that have changed since a build was made.</summary>
sealed class LiveContentService : Service
{
    public override Route[] Routes =>
    [
        new("GET", "kairo-tallowmere-kiln/{version}/content", static call => new(200, call.Options.LiveContent is { } file && File.Exists(file) ? File.ReadAllText(file) : "{}")),
    ];
}
