using Tallowmere.Rules.Language;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>A component that submits user actions and supplies analytics parameters for those that succeed.</summary>
public abstract class BaseActionController : Component
{
    /// <summary>
    /// Returns the parameters for the analytics count "player_action_succeeded"; the caller replaces the first with the
    /// action's name. Null for the name alone.
    /// </summary>
    public abstract string?[]? GetActionSuccessStatsCountParams(Rule rule);
}
