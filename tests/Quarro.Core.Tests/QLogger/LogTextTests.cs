/*
 * Checks how LogText turns bodies, headers and named members into log text with the secrets
 * masked. The body cases pass through the string overload and then, as UTF-8 bytes, through the
 * other one, and both must give the same text. Masking depends on the name of a member, at any
 * depth.
 */
using System.Text;
using Quarro.Core.QLogger;

namespace Quarro.Core.Tests.QLogger;

public class LogTextTests
{
    /// <summary>
    /// JSON inside a string is masked as well and written back without its leading space. Text that
    /// is not a complete JSON object or array falls back to its length: {"pin":"1234 gives "(12
    /// characters)".
    /// </summary>
    [Theory]
    [InlineData(null, "")]
    [InlineData("""{"word":"käse","Password":"x","n":[1.50,{"token":{"a":1}}]}""", """{"word":"käse","Password":"***","n":[1.50,{"token":"***"}]}""")]
    [InlineData("""{"blob":"{\"pin\":\"1234\",\"n\":1}"}""", """{"blob":"{\"pin\":\"***\",\"n\":1}"}""")]
    [InlineData("""{"receipts":{"signature":{"a":1}},"n":1}""", """{"receipts":"***","n":1}""")]   // masked by its name with all that it contains
    [InlineData("""{"blob":" {\"pin\":\"1234\"}"}""", """{"blob":"{\"pin\":\"***\"}"}""")]
    [InlineData("""{"blob":"{\"pin\":\"1234"}""", """{"blob":"(12 characters)"}""")]
    [InlineData("""{"password":"ses""", "(16 characters)")]
    [InlineData("sesame", "(6 characters)")]
    [InlineData("\"sesame\"", "(8 characters)")]
    public void Secrets_in_a_logged_body_are_masked(string? text, string logged)
    {
        Assert.Equal(logged, LogText.Body(text));
        // Null has no byte form, so only the string overload is checked for it.
        if (text is not null) Assert.Equal(logged, LogText.Body(Encoding.UTF8.GetBytes(text), isCompressed: false));
    }

    [Fact]
    public void Of_a_compressed_body_only_the_length_is_logged() => Assert.Equal("(3 bytes)", LogText.Body([1, 2, 3], isCompressed: true));

    [Fact]
    public void Headers_and_members_are_masked_by_their_names()
    {
        Assert.Equal("***", LogText.Header("authorization", "token sesame"));
        Assert.Equal("json", LogText.Header("Content-Type", "json"));
        // The name decides before the value is looked at: even the number 12 becomes "***".
        Assert.Equal("***", LogText.Member("auth-code", 12));
        Assert.Equal("""{"secret":"***","n":1}""", LogText.Member("login", new Dictionary<string, object?> { ["secret"] = "sesame", ["n"] = 1 }));
        Assert.Equal("plain", LogText.Member("name", "plain"));
    }
}
