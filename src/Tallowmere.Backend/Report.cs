namespace Tallowmere.Backend;

/// <summary>Something that the game reported of itself.</summary>
/// <param name="Id">Grows with every report.</param>
/// <param name="Kind">What it is: "event" for what is counted, "log" for a log record, "metric" for a measurement.</param>
/// <param name="Text">The report itself, as JSON.</param>
public sealed record Report(long Id, string Kind, string Text);
