using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;

namespace Quarro.Core.QLogger;

/// <summary>
/// Creates an appender by the full name of its type. This project cannot reference the engine's appenders, which exist only in programs that use
/// the engine.
/// </summary>
public static class QLoggerReflectionHelper
{
    public static bool TryResolve<T>(string qualifiedTypeName, [NotNullWhen(true)] out T? result, params object?[]? args) =>
        TypeRegistry.TryCreate(qualifiedTypeName, out result, args);
}
