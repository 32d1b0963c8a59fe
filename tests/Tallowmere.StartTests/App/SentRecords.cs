using Quarro.Core.Util;
using Quarro.Qdk.Services.Log;

namespace Tallowmere.Tests.App;

/// <summary>A remote log that stores the entries it receives, so that tests can check them.</summary>
public sealed class SentRecords : LogServiceBase
{
    public readonly List<Dictionary<string, string>> Sent = [];

    public LogPackageBase Package => new FakePackage(this);

    public override Task<Result> Log(string level, Dictionary<string, string> entry)
    {
        Sent.Add(entry);
        return Task.FromResult(Result.Success());
    }

    public override Task<LogBatchResult> Log(IEnumerable<LogEntry> entries, IDictionary<string, string>? batchModifiers = null) => throw new NotSupportedException();
    public override Task<Result> LogPerformance(IPerformanceMetric metric) => throw new NotSupportedException();
    public override Task<LogBatchResult> LogPerformance(IEnumerable<IPerformanceMetric> metrics) => throw new NotSupportedException();

    protected override void Dispose(bool disposing) { }

    sealed class FakePackage(LogServiceBase service) : LogPackageBase
    {
        public override LogServiceBase Service => service;
        public override BatcherSettings LogBatcherSettings => null!;
        public override BatcherSettings PerformanceBatcherSettings => null!;
    }
}
