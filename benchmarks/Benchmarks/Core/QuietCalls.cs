using System.Runtime.CompilerServices;
using BenchmarkDotNet.Attributes;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Benchmarks.Core;

/// <summary>
/// What a million calls cost when there is nothing to tell: checks that pass, and lines below the level. Beside a million calls
/// of an empty method; none may allocate.
/// </summary>
[MemoryDiagnoser]
public class QuietCalls
{
    const int Calls = 1_000_000;
    readonly string name = "name";

    [GlobalSetup]
    public void Setup() => Config.Current = new([new(true, LogLevel.Warn, ".*", ["console"], null, safeMode: false)]);

    [Benchmark(Baseline = true)]
    public void EmptyMethod()
    {
        for (var i = 0; i < Calls; i++) Nothing(i, name);
    }

    [Benchmark]
    public void PassingChecks()
    {
        for (var i = 0; i < Calls; i++) Preconditions.NotNullOrEmpty(name, "{0}", i);
    }

    [Benchmark]
    public void PassingJoinedChecks()
    {
        var checks = new MultiPreconditions();
        for (var i = 0; i < Calls; i++) checks.True(i >= 0, "{0} {1}", i, name);
    }

    [Benchmark]
    public void LinesBelowTheLevel()
    {
        for (var i = 0; i < Calls; i++) Log<QuietCalls>.Info("{0} {1}", i, name);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    static void Nothing(int i, string name) { }
}
