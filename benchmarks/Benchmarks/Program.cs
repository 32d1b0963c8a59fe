/*
 * Runs the measurement that the arguments name, or leaves them to BenchmarkDotNet.
 */
using BenchmarkDotNet.Running;
using Benchmarks.App;
using Benchmarks.Engine;
using Benchmarks.Levels;

// A pattern without a slice fits only its exact number of arguments, so one word too many falls
// through to the switcher.
if (args is ["busy-minute"]) BusyMinute.Replay();
else if (args is ["busy-minute", "record", var file]) BusyMinute.Record(file);
else if (args is ["map-scroll"]) MapScroll.Compare();
else if (args is ["debug-menu"]) DebugMenuFrames.Compare();
else if (args is ["first-picture"]) FirstPicture.Compare();
else if (args is ["first-picture", "bare"]) FirstPicture.ShowBare();
else if (args is ["screen-openings", .. var names]) ScreenOpenings.Compare(names);
else if (args is ["way-to-play"]) WayToPlay.Compare();
else BenchmarkSwitcher.FromAssembly(typeof(BusyMinute).Assembly).Run(args);
