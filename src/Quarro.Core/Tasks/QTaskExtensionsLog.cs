namespace Quarro.Core.Tasks;

/// <summary>A name under which lines about tasks can be logged.</summary>
public class QTaskExtensionsLog;
