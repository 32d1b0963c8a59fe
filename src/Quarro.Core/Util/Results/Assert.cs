using System.Collections;

namespace Quarro.Core.Util;

public sealed class AssertionException(string msg) : Exception(msg);

/// <summary>
/// Assertions for development. A failed assertion throws an <see cref="AssertionException"/>, or passes it to the callback if one is set.
/// </summary>
public class Assert
{
    static Action<AssertionException>? assertCallback;
    static readonly Lock lockObj = new();

    public static void True(bool b, string? msg = null, params object?[]? args)
    {
        if (!b) DoAssert("Statement not true.", msg, args);
    }

    public static void False(bool b, string? msg = null, params object?[]? args)
    {
        if (b) DoAssert("Statement not false.", msg, args);
    }

    public static void Null(object? o, string? msg = null, params object?[]? args)
    {
        if (o is not null) DoAssert("Object is not null, when it's supposed to be null.", msg, args);
    }

    public static void NotNull(object? o, string? msg = null, params object?[]? args)
    {
        if (o is null) DoAssert("Object is null, when it's suppose to be not null.", msg, args);
    }

    public static void Equal(object? expected, object? actual, string? msg = null, params object?[]? args)
    {
        if (!object.Equals(expected, actual)) DoAssert($"{Text(expected)} expected, but {Text(actual)} actual.", msg, args);
    }

    public static void NotEqual(object? notExpected, object? actual, string? msg = null, params object?[]? args)
    {
        if (object.Equals(notExpected, actual)) DoAssert($"{Text(actual)} is equal to expected.", msg, args);
    }

    public static void Same(object? expected, object? actual, string? msg = null, params object?[]? args)
    {
        if (!ReferenceEquals(expected, actual)) DoAssert($"{Text(expected)} expected, but is not same as {Text(actual)} actual.", msg, args);
    }

    public static void NotSame(object? expected, object? actual, string? msg = null, params object?[]? args)
    {
        if (ReferenceEquals(expected, actual)) DoAssert($"{Text(expected)} expected, but is same as {Text(actual)} actual.", msg, args);
    }

    public static void Fail() => Fail("");

    public static void Fail(string? msg, params object?[]? args) => DoAssert("Should not reach this point.", msg, args);

    /// <summary>Does nothing. Use <see cref="Equal"/> to compare values.</summary>
    public static void Equals(object? expected, object? actual, string? msg = null, params object?[]? args) { }

    /// <summary>Does nothing: returns an iterator without steps.</summary>
    public static IEnumerator Becomes(object? expected, Func<object?> check, float time, string? msg = null, params object?[]? args) =>
        Becomes(expected, check, TimeSpan.FromSeconds(time), msg, args);

    /// <inheritdoc cref="Becomes(object, Func{object}, float, string, object[])"/>
    public static IEnumerator Becomes(object? expected, Func<object?> check, TimeSpan time, string? msg = null, params object?[]? args)
    {
        yield break;
    }

    /// <summary>Sets a callback that receives failures, one at a time, instead of throwing them.</summary>
    public static void EnableAssertCallback(Action<AssertionException> callback)
    {
        lock (lockObj) assertCallback = callback;
    }

    public static void DisableAssertCallback()
    {
        lock (lockObj) assertCallback = null;
    }

    static void DoAssert(string defaultMsg, string? customMsg, object?[]? args)
    {
        var message = customMsg is null ? defaultMsg : StringUtil.FormatInvariant(customMsg, args);
        var failure = new AssertionException($"Assertion Failed! {message}");
        lock (lockObj)
        {
            if (assertCallback is not null)
            {
                assertCallback(failure);
                return;
            }
        }
        throw failure;
    }

    static string Text(object? value) => StringUtil.ToStringInvariant(value);
}
