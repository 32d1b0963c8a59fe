using Tallowmere.App;

namespace Tallowmere.Account;

/// <summary>The player's say over their own data.</summary>
public abstract class ComplianceManager : BaseManager;
