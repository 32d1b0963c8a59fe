using Quarro.Core.Util;

/// <summary>Takes the answers of services apart. Whoever expects a success sees the text of the error instead.</summary>
static class Answers
{
    /// <summary>Returns the value of a successful answer.</summary>
    public static TValue Value<TValue, TError>(this Result<TValue, TError> answer)
    {
        answer.AssertSuccess();
        return answer.SuccessValue;
    }

    /// <summary>Fails with the text of the answer if it is an error.</summary>
    public static void AssertSuccess(this Result answer) => Assert.True(answer.IsSuccessful, answer.ToString());
}
