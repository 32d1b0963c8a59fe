using System.Diagnostics;
using BenchmarkDotNet.Attributes;
using Benchmarks.Levels;
using Tallowmere.App;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.Rules.Runtime;

namespace Benchmarks.Rules;

/// <summary>Checks twelve engine rules, none of which applies. That may take at most a thousandth of a frame (the baseline), and may not allocate.</summary>
[MemoryDiagnoser]
public class RulePass
{
    IngameManager engine = null!;

    [GlobalSetup]
    public void SetUp()
    {
        BusyMinute.Begin();
        engine = AppManager.singleton.InGameManager;
        QuietRules.Enter(engine);
    }

    [Benchmark(Baseline = true)]
    public void ThousandthOfAFrame()
    {
        var end = Stopwatch.GetTimestamp() + Stopwatch.Frequency / 60_000;
        while (Stopwatch.GetTimestamp() < end) { }
    }

    [Benchmark]
    public bool Pass() => engine.checkAllRules(engine.GameState);
}
