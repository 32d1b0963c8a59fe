/*
 * Checks that log entries reach listeners even if the output throws, and which entries the output
 * shows. The output and its filter are static state, so they are put back after each test.
 */
using System.Text;

namespace Vessel.Tests;

public sealed class EngineLogTests : SceneTest
{
    /// <summary>
    /// Read when xUnit creates the instance for a test, hence before the test replaces the output.
    /// </summary>
    readonly TextWriter? before = EngineLog.Output;

    public override void Dispose()
    {
        (EngineLog.Output, EngineLog.ShowsErrorsOnly) = (before, false);
        base.Dispose();
    }

    /// <summary>Throws an exception, as a terminal does that was closed while the program runs.</summary>
    sealed class ClosedTerminal : TextWriter
    {
        public override Encoding Encoding => Encoding.UTF8;
        /// <summary>
        /// The other Write and WriteLine overloads of TextWriter end here by default, so overriding
        /// this one makes them fail too.
        /// </summary>
        public override void Write(char value) => throw new IOException("Input/output error");
    }

    [Fact]
    public void Listeners_receive_entries_also_when_the_output_fails()
    {
        using var log = new CapturedEngineLog();
        EngineLog.Output = new ClosedTerminal();
        EngineLog.Error("one");
        // The second entry shows that logging goes on after the first failed write.
        EngineLog.Info("two");
        Assert.Equal(["one", "two"], log.Texts);
    }

    [Theory]
    [InlineData(true, "Error: broken|Exception: InvalidOperationException: worse")]
    [InlineData(false, "news|Warning: odd|Error: broken|Exception: InvalidOperationException: worse")]
    public void Players_see_only_errors_and_developers_see_everything(bool showsErrorsOnly, string expected)
    {
        var shown = new StringWriter();
        (EngineLog.Output, EngineLog.ShowsErrorsOnly) = (shown, showsErrorsOnly);
        EngineLog.Info("news");
        EngineLog.Warning("odd");
        EngineLog.Error("broken");
        // Exceptions count as errors, so they pass the filter as well.
        EngineLog.Exception(new InvalidOperationException("worse"));
        Assert.Equal(expected, string.Join('|', shown.ToString().Split(Environment.NewLine, StringSplitOptions.RemoveEmptyEntries)));
    }
}
