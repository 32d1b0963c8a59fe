using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;

namespace Quarro.Core.QLogger;

/// <summary>Finds the appenders that only exist beside the engine.</summary>
public static class QLoggerReflectionHelper
{
    public static bool TryResolve<T>(string qualifiedTypeName, [NotNullWhen(true)] out T? result, params object?[]? args) =>
        TypeRegistry.TryCreate(qualifiedTypeName, out result, args);
}
