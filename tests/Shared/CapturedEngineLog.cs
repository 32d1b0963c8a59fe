using Vessel;

/// <summary>Collects the entries of the engine's log from its creation until it is disposed.</summary>
sealed class CapturedEngineLog : IDisposable
{
    readonly List<LogEntry> entries = [];

    public CapturedEngineLog() => EngineLog.Written += entries.Add;

    public IReadOnlyList<LogEntry> Entries => entries;

    public IEnumerable<string> Texts => entries.Select(static entry => entry.Text);

    /// <summary>The entries with their kinds: "Warning: the text".</summary>
    public IEnumerable<string> Lines => entries.Select(static entry => $"{entry.Kind}: {entry.Text}");

    /// <summary>The texts of errors, failed assertions and exceptions.</summary>
    public IEnumerable<string> Errors => from entry in entries where entry.Kind is LogKind.Error or LogKind.Assert or LogKind.Exception select entry.Text;

    public void Clear() => entries.Clear();

    public void Dispose() => EngineLog.Written -= entries.Add;
}
