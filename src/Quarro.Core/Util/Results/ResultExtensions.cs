namespace Quarro.Core.Util;

/// <summary>Converts and combines results, so that callers need not check first whether they are successful.</summary>
public static class ResultExtensions
{
    public static Result<TSuccessOut, TError> Map<TSuccess, TError, TSuccessOut>(this Result<TSuccess, TError> result, Func<TSuccess, TSuccessOut> mapper) =>
        result.IsSuccessful ? Result<TSuccessOut, TError>.Success(mapper(result.SuccessValue)) : Result<TSuccessOut, TError>.Error(result.ErrorInfo);

    /// <summary>Converts the error of a failure. Its message, inner error and exception are lost.</summary>
    public static Result<TSuccess, TErrorOut> MapError<TSuccess, TError, TErrorOut>(this Result<TSuccess, TError> result, Func<TError, TErrorOut> mapper) =>
        result.IsSuccessful ? Result<TSuccess, TErrorOut>.Success(result.SuccessValue) : Result<TSuccess, TErrorOut>.Error(mapper(result.ErrorInfo.Error));

    public static TOut Match<TSuccess, TError, TOut>(this Result<TSuccess, TError> result, Func<TSuccess, TOut> funcSuccess, Func<TError, TOut> funcError) =>
        result.IsSuccessful ? funcSuccess(result.SuccessValue) : funcError(result.ErrorValue);

    public static void Match<TSuccess, TError>(this Result<TSuccess, TError> result, Action<TSuccess> actionSuccess, Action<TError> actionError)
    {
        if (result.IsSuccessful) actionSuccess(result.SuccessValue);
        else actionError(result.ErrorValue);
    }

    public static TSuccess? SuccessOrDefault<TSuccess, TError>(this Result<TSuccess, TError> result) => result.GetValueOrDefaultOnError();

    public static TSuccess SuccessOrElse<TSuccess, TError>(this Result<TSuccess, TError> result, TSuccess other) =>
        result.IsSuccessful ? result.SuccessValue : other;

    public static TSuccess SuccessOrThrow<TSuccess, TError>(this Result<TSuccess, TError> result) =>
        result.IsSuccessful ? result.SuccessValue : throw new Exception("Result was not successful.");

    /// <summary>Returns this result if it is a failure, otherwise the other one.</summary>
    public static Result<TSuccess, TError> And<TSuccess, TError>(this Result<TSuccess, TError> result, Result<TSuccess, TError> other) =>
        result.IsSuccessful ? other : result;

    /// <summary>Returns this result if it is a success, otherwise the other one.</summary>
    public static Result<TSuccess, TError> Or<TSuccess, TError>(this Result<TSuccess, TError> result, Result<TSuccess, TError> other) =>
        result.IsSuccessful ? result : other;
}

public static class ResultHelper
{
    /// <summary>Marks the result as checked, for callers that ignore the outcome.</summary>
    public static TResult? DropErrors<TResult>(this TResult? result) where TResult : Result
    {
        result?.PreventUncheckedError();
        return result;
    }
}
