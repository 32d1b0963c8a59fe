/*
 * Checks how a log line is turned into records for the log service, without sending anything.
 * Write passes one line to a new appender whose service is the nested Records class, and returns
 * what that class has stored. The tests then look at the fields of the records, at the batch
 * modifiers with the device information, and at lines that must create no record. The last test
 * checks the table that assigns a package of the kit to the name of a logger.
 */
using System.Reflection;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Log;
using Quarro.Qdk.Services.Storage;

namespace Quarro.Services.Tests.Log;

public sealed class LogServiceAppenderTests : EngineTest
{
    static readonly DateTime evening = new(2026, 12, 1, 18, 0, 0, DateTimeKind.Utc);

    readonly Records records = new();

    List<Dictionary<string, string>> Write(string name, string message = "dark", Exception? exception = null, string? stackTrace = null, LogSampler? sampler = null)
    {
        // The same list is cleared and returned each time, so a result must be checked before the
        // next call empties it.
        records.All.Clear();
        new LogServiceAppender(sampler, records).WriteMessage(LogLevel.Error, name, message, exception, stackTrace, evening);
        return records.All;
    }

    [Fact]
    public void A_line_becomes_a_record_with_its_package_and_device()
    {
        // The logger's name is the full name of a type, from whose namespace the package is found.
        // The stack trace of 6000 characters is cut to 5000.
        var record = Write(typeof(StorageService).FullName!, stackTrace: new string('x', 6000)).Single();
        Assert.Equal(5000, record["stackTrace"].Length);
        // Removed so that the remaining fields can be compared as a whole, which also reveals any
        // unexpected field.
        record.Remove("stackTrace");
        Assert.Equal(new Dictionary<string, string>
        {
            ["logName"] = "Quarro.Qdk.Services.Storage.StorageService",
            ["logLevel"] = "error",
            ["message"] = "dark",
            ["occurredAtTime"] = "2026-12-01 18:00:00+00:00",
            ["PackageName"] = "Quarro.Qdk.Services.Storage",
            ["PackageVersion"] = "1.1.24",
        }, record);
        Assert.Equal("error", records.Level);
        // The device information is passed once for the whole batch and not repeated in each
        // record.
        Assert.Equal(11, records.Modifiers!.Count);
        Assert.Equal(Vessel.Device.EngineVersion, records.Modifiers["VesselVersion"]);
    }

    [Fact]
    public void An_exception_is_recorded_with_the_message_of_its_innermost_cause()
    {
        var cause = new FormatException("cause");
        var record = Write("Game", exception: new InvalidOperationException("outer", cause), stackTrace: "here").Single();
        // The types are joined from the outside in, but the message is that of the innermost
        // exception. The exception's own stack trace replaces the given "here", and it is null
        // because the exception was never thrown.
        Assert.Equal(("InvalidOperationException-FormatException", "cause", "null"), (record["exceptionType"], record["exceptionMessage"], record["stackTrace"]));
        var several = new AggregateException(new Exception("one"), new AggregateException(new Exception("two"), new Exception("three")));
        // Nested aggregates are flattened, so three causes give three records. They are sorted by
        // text, which puts "three" before "two".
        Assert.Equal(["one", "three", "two"], Write("Game", exception: several).Select(static inner => inner["exceptionMessage"]).Order());
    }

    /// <summary>
    /// A record about a failed sending would have to be sent as well and could fail in turn, so
    /// such lines would keep producing new ones. The last case has an ordinary name and is
    /// recognised by its message.
    /// </summary>
    [Theory]
    [InlineData("Quarro.Qdk.Services.Log.BatchedLogService", "dark")]
    [InlineData("Quarro.Qdk.Services.Common.FileJobStorageLog", "Error while opening stream for new batch: 1")]
    [InlineData("Quarro.Core.Net.VesselWebRequest", "Post http://services/log/v1/app/7/levels failed")]
    [InlineData("Game", "Exception occurred while sending logs to the Log service.  Dropping log messages.")]
    public void Lines_about_sending_records_create_no_records(string name, string message) => Assert.Empty(Write(name, message));

    [Fact]
    public void A_sampler_can_drop_lines()
    {
        // A rate of 0 drops the line and a rate of 1 keeps it, so neither result depends on
        // chance.
        Assert.Empty(Write("Game", sampler: new(0, false)));
        Assert.Single(Write("Game", sampler: new(1, false)));
    }

    [Fact]
    public void Every_package_of_the_kit_is_known_by_its_namespace()
    {
        Assert.Equal(typeof(Quarro.Core.VesselUtil.PackageInfo), KitPackages.Infos["Quarro.Core.VesselUtil"]);
        Assert.Equal(typeof(Quarro.Authentication.PackageInfo), KitPackages.Infos["Quarro.Authentication"]);
        // The two fields are read by reflection, so each package class must have them as public
        // static fields with exactly these names. A missing one ends the test with an exception.
        foreach (var info in KitPackages.Infos.Values)
            Assert.All(["PackageName", "PackageVersion"], name => Assert.NotEmpty((string)info.GetField(name, BindingFlags.Public | BindingFlags.Static)!.GetValue(null)!));

        // The first name lies in a deeper namespace and is assigned to the package above it. Names
        // outside the kit give an empty package name.
        Assert.Equal(("Quarro.Authentication", "", ""), (PackageOf("Quarro.Authentication.Impl.CodeExchange"), PackageOf("Tallowmere.App.AppManager"), PackageOf("Game")));

        static string PackageOf(string logName)
        {
            LogNameToPackageInfoCache.GetInfo(logName, out var name, out _);
            return name;
        }
    }

    /// <summary>Stores the records that the appender logs.</summary>
    sealed class Records : LogServiceBase
    {
        public List<Dictionary<string, string>> All { get; } = [];
        public string? Level { get; private set; }
        public IDictionary<string, string>? Modifiers { get; private set; }

        public override Task<LogBatchResult> Log(IEnumerable<LogEntry> entries, IDictionary<string, string>? batchModifiers = null)
        {
            foreach (var entry in entries)
            {
                All.Add(entry.Entry);
                // Keeps the level of the last entry, which is enough for a line that gives one
                // record.
                Level = entry.Level;
            }
            Modifiers = batchModifiers;
            return Answer(1, null);
        }

        /// <summary>
        /// The appender is expected to use the overload for several entries, so the others throw
        /// instead of quietly storing nothing.
        /// </summary>
        public override Task<Result> Log(string level, Dictionary<string, string> entry) => throw new NotSupportedException();
        public override Task<Result> LogPerformance(IPerformanceMetric metric) => throw new NotSupportedException();
        public override Task<LogBatchResult> LogPerformance(IEnumerable<IPerformanceMetric> metrics) => throw new NotSupportedException();
        protected override void Dispose(bool disposing) { }
    }
}
