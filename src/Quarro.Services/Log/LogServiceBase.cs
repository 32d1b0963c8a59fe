using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Log;

/// <summary>Sends log records to the maker.</summary>
public abstract class LogServiceBase
{
    public abstract Task<Result> Log(string level, Dictionary<string, string> entry);
}
