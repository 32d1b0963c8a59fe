using Tallowmere.App;

namespace Tallowmere.Account;

/// <summary>Remembers which terms the player has accepted.</summary>
public abstract class TermsOfServiceManager : BaseManager
{
    /// <summary>Whether there are terms that the player has not accepted yet.</summary>
    public abstract bool ShouldPrompt();
}
