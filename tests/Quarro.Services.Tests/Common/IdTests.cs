/*
 * Checks that ids and settings built from missing or malformed values fall back to a default or
 * keep what they were given, and that numeric ids and settings log the problem instead of
 * throwing.
 */
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Common;

namespace Quarro.Services.Tests.Common;

public class IdTests
{
    [Theory]
    [InlineData("42", 42, null)]
    [InlineData("0", 0, "Precondition Failed! Statement is not true. {0} > 0")]
    [InlineData("-5", 0, "Precondition Failed! Statement is not true. {0} > 0")]
    [InlineData("", 0, "Precondition Failed! Statement is not true. unable to parse '' as long")]
    [InlineData("4x", 0, "Precondition Failed! Statement is not true. unable to parse '4x' as long")]
    public void Only_numbers_above_zero_are_ids(string text, long value, string? logged)
    {
        // Pid is built before Qid, so the pid line comes first in the log, and {0} in a row is
        // replaced by each name in turn. "-5" can be parsed but is not above zero, so the value
        // becomes 0 and not -5.
        using var log = new CapturedLog();
        Assert.Equal((value, value), (new Pid(text).Value, new Qid(text).Value));
        Assert.Equal(logged is null ? [] : [logged.Replace("{0}", "pid"), logged.Replace("{0}", "qid")], log.Messages);
    }

    [Theory]
    [InlineData("fb12", "fb12")]
    [InlineData("0", "not set")]
    [InlineData("1", "not set")]
    [InlineData("", "not set")]
    [InlineData(null, "not set")]
    public void Empty_texts_and_the_numbers_0_and_1_are_no_network_ids(string? text, string expected)
    {
        Assert.Equal(expected, new Snuid(text).ToString());
        Assert.Equal(text == "fb12", new Snuid(text) != default);
    }

    [Fact]
    public void Settings_with_missing_values_are_built_and_the_missing_ones_logged()
    {
        using var log = new CapturedLog();
        var settings = new ServicesSettings.Builder { QuarroServiceUrl = "", MinimumCompressionLength = null }.Build();
        Assert.Equal(2, log.Lines.Count);
        // Build keeps the null id and the empty address as they are, and the timeout, which was
        // not set here, reads 10.
        Assert.Equal((null, "", 10f, null), (settings.QuarroAppId, settings.QuarroServiceUrl, settings.ServiceTimeout, settings.MinimumCompressionLength));
        Assert.Equal("snid = Facebook, pid = 42", new PidInfo(Snid.Facebook, new(42)).ToString());
    }
}
