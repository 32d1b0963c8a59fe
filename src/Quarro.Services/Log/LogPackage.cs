namespace Quarro.Qdk.Services.Log;

public abstract class LogPackageBase
{
    public abstract LogServiceBase? Service { get; }
}
