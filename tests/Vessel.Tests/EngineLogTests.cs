using System.Text;

namespace Vessel.Tests;

public sealed class EngineLogTests : SceneTest
{
    readonly TextWriter? before = EngineLog.Output;

    public override void Dispose()
    {
        EngineLog.Output = before;
        base.Dispose();
    }

    /// <summary>What a terminal does when it is closed while the program runs.</summary>
    sealed class ClosedTerminal : TextWriter
    {
        public override Encoding Encoding => Encoding.UTF8;
        public override void Write(char value) => throw new IOException("Input/output error");
    }

    [Fact]
    public void Listeners_are_told_also_when_nothing_can_be_shown()
    {
        using var log = new CapturedEngineLog();
        EngineLog.Output = new ClosedTerminal();
        EngineLog.Error("one");
        EngineLog.Info("two");
        Assert.Equal(["one", "two"], log.Texts);
    }
}
