using BenchmarkDotNet.Running;
using Benchmarks.Levels;

if (args is ["busy-minute"]) BusyMinute.Replay();
else if (args is ["busy-minute", "record", var file]) BusyMinute.Record(file);
else BenchmarkSwitcher.FromAssembly(typeof(BusyMinute).Assembly).Run(args);
