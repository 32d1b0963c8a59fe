namespace Quarro.Core.Util;

/// <summary>Ways to go on with a result without asking how it ended.</summary>
public static class ResultExtensions
{
    public static Result<TSuccessOut, TError> Map<TSuccess, TError, TSuccessOut>(this Result<TSuccess, TError> result, Func<TSuccess, TSuccessOut> mapper) =>
        result.IsSuccessful ? Result<TSuccessOut, TError>.Success(mapper(result.SuccessValue)) : Result<TSuccessOut, TError>.Error(result.ErrorInfo);

    /// <summary>Translates the error; its message, cause and exception stay behind.</summary>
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

    /// <summary>The first failure of the two, else the other's success.</summary>
    public static Result<TSuccess, TError> And<TSuccess, TError>(this Result<TSuccess, TError> result, Result<TSuccess, TError> other) =>
        result.IsSuccessful ? other : result;

    /// <summary>The first success of the two, else the other's failure.</summary>
    public static Result<TSuccess, TError> Or<TSuccess, TError>(this Result<TSuccess, TError> result, Result<TSuccess, TError> other) =>
        result.IsSuccessful ? result : other;
}

public static class ResultHelper
{
    /// <summary>Says that nobody needs to look at the outcome.</summary>
    public static TResult? DropErrors<TResult>(this TResult? result) where TResult : Result
    {
        result?.PreventUncheckedError();
        return result;
    }
}
