using Quarro.SocialEngine.Core;

namespace Tallowmere.App.Kit;

/// <summary>The game's one way to the maker's kit.</summary>
public class PackageProvider
{
    /// <summary>The open account dialog; null while there is none.</summary>
    public static IAuthCallbacksHandler? AuthCallbacksHandler { get; set; }

    /// <summary>Null once disposed, and without a network.</summary>
    public SocialEngine? SocialEngine { get; private set; }
}
