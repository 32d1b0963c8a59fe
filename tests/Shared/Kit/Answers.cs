using Quarro.Core.Util;

/// <summary>Checks that a service's answer is a success. If it is not, the test fails with the text of the error.</summary>
static class Answers
{
    public static TValue Value<TValue, TError>(this Result<TValue, TError> answer)
    {
        answer.AssertSuccess();
        return answer.SuccessValue;
    }

    public static void AssertSuccess(this Result answer)
    {
        if (!answer.IsSuccessful) Assert.Fail(answer.ToString());
    }
}
