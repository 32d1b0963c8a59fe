using System.Runtime.CompilerServices;
using BenchmarkDotNet.Attributes;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Benchmarks.Core;

/// <summary>
/// A million calls that have nothing to report: argument checks that pass, and log lines below the configured level. The baseline is the
/// same check, written as a plain <c>if</c>. No call may allocate.
/// </summary>
[MemoryDiagnoser]
public class QuietCalls
{
    const int Calls = 1_000_000;
    readonly string[] names = ["one", "two", "three", "four"];   // several, because the compiler could move the check of a single name out of the loop

    [GlobalSetup]
    public void Setup() => Config.Current = new([new(true, LogLevel.Warn, ".*", ["console"], null, safeMode: false)]);

    [Benchmark(Baseline = true)]
    public void PlainChecks()
    {
        for (var i = 0; i < Calls; i++)
            if (string.IsNullOrEmpty(Name(i))) Fail(i);
    }

    [Benchmark]
    public void PassingChecks()
    {
        for (var i = 0; i < Calls; i++) Preconditions.NotNullOrEmpty(Name(i), "{0}", i);
    }

    [Benchmark]
    public void PassingJoinedChecks()
    {
        var checks = new MultiPreconditions();
        for (var i = 0; i < Calls; i++) checks.NotNullOrEmpty(Name(i), "{0}", i);
    }

    [Benchmark]
    public void LinesBelowTheLevel()
    {
        for (var i = 0; i < Calls; i++) Log<QuietCalls>.Info("{0} {1}", i, Name(i));
    }

    string Name(int i) => names[i & 3];

    [MethodImpl(MethodImplOptions.NoInlining)]
    static void Fail(int i) => throw new InvalidOperationException(FormattableString.Invariant($"Name {i} is missing."));
}
