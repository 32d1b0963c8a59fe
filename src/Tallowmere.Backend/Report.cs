namespace Tallowmere.Backend;

/// <summary>Something that a game has reported about itself.</summary>
/// <param name="Id">A number that increases with each report.</param>
/// <param name="Kind">"event" for an analytics event, "log" for a log record, "metric" for a measurement, or "failed purchase".</param>
/// <param name="Text">The content as JSON.</param>
public sealed record Report(long Id, string Kind, string Text);
