using Tallowmere.Rules.Language;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>A component that submits user actions and can say more about those that succeed.</summary>
public abstract class BaseActionController : Component
{
    /// <summary>The parameters under which a success is counted, or null for none.</summary>
    public abstract string?[]? GetActionSuccessStatsCountParams(Rule rule);
}
