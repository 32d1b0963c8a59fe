using Tallowmere.App.Kit;
using Tallowmere.UI.Elements;

namespace Tallowmere.Account;

/// <summary>Tells players what happens to their data, or that their account is closed.</summary>
public abstract class ComplianceUIController : Dialog
{
    public abstract void Open(PackageProvider packageProvider, ComplianceState state);
}
