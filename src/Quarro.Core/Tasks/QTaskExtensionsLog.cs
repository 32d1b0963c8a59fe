namespace Quarro.Core.Tasks;

/// <summary>The type under whose name messages about tasks can be logged.</summary>
public class QTaskExtensionsLog;
