using Tallowmere.App;

namespace Tallowmere.Progress.Requirements;

/// <summary>Which of a feature's conditions are meant.</summary>
public enum RequirementSetType { Visible, Unlock, Active, Cost }

/// <summary>Tells whether the player meets conditions.</summary>
public class RequirementManager : BaseManager
{
    /// <summary>Whether all conditions hold; none is always met.</summary>
    /// <param name="requirements">The conditions.</param>
    /// <param name="failures">Receives those that do not hold, if given.</param>
    public virtual bool CheckRequirements(IReadOnlyList<RequirementData>? requirements, List<RequirementData>? failures = null)
    {
        if (requirements is null or []) return true;
        failures?.AddRange(requirements);
        return false;
    }
}
