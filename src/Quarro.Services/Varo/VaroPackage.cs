namespace Quarro.Qdk.Services.Varo;

public abstract class VaroPackageBase
{
    public abstract VaroServiceBase? Service { get; }
}
