/*
 * Checks how raw service answers become a typed result with an error value of the caller's own
 * enum. Answer, NoAnswer and Error build the input without any network, and Describe turns a
 * result into one line to compare. ExtractResponse and one form of CheckIfResponseSuccessful look
 * errors up in a table by the response headers; the other form takes them from the status in a
 * parsed body. ParseQsr reads an envelope that holds either data or an error.
 */
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Services.Tests.Common;

public class ServiceUtilsTests
{
    /// <summary>
    /// The errors are negative, but a code in a body may have either sign: 4 and -4 both give
    /// NameTaken.
    /// </summary>
    enum Trouble { None = 1, Unknown = -1, Internal = -2, Name = -3, NameTaken = -4 }

    /// <summary>
    /// A key may also match a part of the text: "user.name" is not listed and still gives Name.
    /// "name.taken" contains "name" as well, but must give the more specific NameTaken.
    /// </summary>
    static readonly Dictionary<string, Trouble> table = new() { ["name.taken"] = Trouble.NameTaken, ["name"] = Trouble.Name, ["full"] = Trouble.Unknown };

    /// <summary>
    /// A null leaves its header out, which is not the same as an empty one. The two header names
    /// differ in case, so the lookup must not depend on it.
    /// </summary>
    static ServiceClientResult<string> Answer(bool isSuccessful, string? category, string? message, string text = "5")
    {
        var headers = new Dictionary<string, string>();
        if (category is not null) headers["Error-Category"] = category;
        if (message is not null) headers["error-message"] = message;
        var response = new BasicWebResponse(isSuccessful ? 200 : 400, text, null, headers);
        return isSuccessful ? new(text, null, response) : new(TransportError.InternalError, null, response, "web", null, false);
    }

    static ServiceClientResult<string> NoAnswer => new(TransportError.Timeout, null, null, "late", null, true);

    static string Describe<TError>(Result<TError> result) => result.IsSuccessful ? "well" : $"{result.ErrorValue}: {result.ErrorInfo.Message}";

    /// <summary>
    /// The category is looked up first. Without one the message serves as the key, as "full" shows.
    /// If nothing matches, both are quoted around a bar, so a missing message leaves "odd|".
    /// </summary>
    [Theory]
    [InlineData("name.taken", "Tim", "NameTaken: Tim")]
    [InlineData("user.name", "Tim", "Name: Tim")]
    [InlineData(null, "full", "Unknown: full")]
    [InlineData("odd", null, "Unknown: Error unrecognized: odd|")]
    [InlineData(null, null, "Internal: Error occured, but no error headers were provided.")]
    public async Task The_error_is_read_from_the_headers(string? category, string? message, string expected)
    {
        var failure = Task.FromResult(Answer(false, category, message));
        Assert.Equal(expected, Describe(await ServiceUtils.ExtractResponse(failure, table, Trouble.Unknown, Trouble.Internal, int.Parse)));
        Assert.Equal(expected, Describe(await ServiceUtils.CheckIfResponseSuccessful(failure, table, Trouble.Unknown, Trouble.Internal)));
    }

    [Fact]
    public async Task Only_CheckIfResponseSuccessful_reads_the_error_headers_of_a_successful_response()
    {
        var success = Task.FromResult(Answer(true, "name", "Tim"));
        // The status is a success, so the body "5" is parsed and the headers are ignored. The
        // other method finds "name" in the headers and reports an error despite the 200.
        Assert.Equal(5, (await ServiceUtils.ExtractResponse(success, table, Trouble.Unknown, Trouble.Internal, int.Parse)).Value());
        Assert.Equal("Name: Tim", Describe(await ServiceUtils.CheckIfResponseSuccessful(success, table, Trouble.Unknown, Trouble.Internal)));
    }

    /// <summary>
    /// Failures of the request itself become the internal error, and a body that cannot be parsed
    /// becomes the unknown one. int.Parse throws on "five", and that exception must end up in the
    /// result, not reach the caller.
    /// </summary>
    [Fact]
    public async Task Canceled_faulted_and_unanswered_requests_are_returned_as_errors()
    {
        var canceled = Task.FromCanceled<ServiceClientResult<string>>(new(canceled: true));
        var faulted = Task.FromException<ServiceClientResult<string>>(new InvalidOperationException());
        Assert.Equal("Internal: ExtractResponse antecedent was canceled.", await Extract(canceled));
        Assert.Equal("Internal: ExtractResponse antecedent was faulted.", await Extract(faulted));
        Assert.Equal("Internal: No response.", await Extract(Task.FromResult(NoAnswer)));
        Assert.Equal("Unknown: An exception occured while parsing the response.", await Extract(Task.FromResult(Answer(true, null, null, "five"))));
        Assert.Equal("Internal: CheckIfResponseSuccessful antecedent was canceled.",
            Describe(await ServiceUtils.CheckIfResponseSuccessful(canceled, table, Trouble.Unknown, Trouble.Internal)));

        static async Task<string> Extract(Task<ServiceClientResult<string>> task) =>
            Describe(await ServiceUtils.ExtractResponse(task, table, Trouble.Unknown, Trouble.Internal, int.Parse));
    }

    /// <summary>
    /// A status of 0 means success even if status_code is 5, so status goes first. The details may
    /// stand under "error" or "error_data". 99 is not in the enum and is quoted as -99 in the
    /// message. Numbers are long, so a plain int here would test something else.
    /// </summary>
    public static TheoryData<Dictionary<string, object?>, string> Bodies => new()
    {
        { new() { ["status"] = 0L, ["status_code"] = 5L }, "well" },
        { [], "Internal: Unable to parse status/status_code from response data." },
        { new() { ["status_code"] = 7L }, "Internal: Unable to parse error info" },
        { new() { ["status"] = 1L, ["error"] = Error(4) }, "NameTaken: oh" },
        { new() { ["status"] = 1L, ["error_data"] = Error(-4) }, "NameTaken: oh" },
        { new() { ["status"] = 1L, ["error"] = Error(99) }, "Unknown: [Unknown Error Code: -99] oh" },
    };

    static Dictionary<string, object?> Error(long code) => new() { ["code"] = code, ["message"] = "oh" };

    [Theory]
    [MemberData(nameof(Bodies))]
    public async Task The_error_is_read_from_the_status_in_the_body(Dictionary<string, object?> body, string expected)
    {
        var answer = Task.FromResult(new ServiceClientResult<Dictionary<string, object?>>(body, null, null));
        Assert.Equal(expected, Describe(await ServiceUtils.CheckIfResponseSuccessful(answer, Trouble.Unknown, Trouble.Internal)));
    }

    /// <summary>
    /// The http_code decides which part is used: 404 takes error_data although data is there too,
    /// and a missing code counts as 0, an error. In the second row data comes before the code, so
    /// the order of the fields must not matter. Unknown fields are skipped, whatever they hold.
    /// </summary>
    [Theory]
    [InlineData("""{"success": [1], "http_code": 204, "odd": {"a": 1}, "status_code": 3, "data": {"n": 5}}""", "204 3 data 5")]
    [InlineData("""{"data": {"n": 5}, "http_code": 200}""", "200 0 data 5")]
    [InlineData("""{"http_code": 204}""", "204 0 data none")]
    [InlineData("""{"http_code": 404, "data": {"n": 5}, "error_data": {"n": 6}}""", "404 0 error 6")]
    [InlineData("""{"data": {"n": 5}}""", "0 0 error none")]
    public void An_envelope_holds_data_or_an_error(string text, string expected)
    {
        var envelope = ServiceUtils.ParseQsr(Answer(true, null, null, text), reader => "data " + Number(reader), reader => new Exception("error " + Number(reader)))!;
        Assert.Equal(expected, $"{envelope.HttpCode} {envelope.StatusCode} {envelope.Result!.Match(data => data, error => error.Message)}");

        // The reader is null when the envelope lacks the chosen part, which gives "none".
        static string Number(Quarro.Core.JsonUtil.JsonReader? reader) =>
            reader?.ReadDictionary() is { } data ? StringUtil.ToStringInvariant(data["n"]) : "none";
    }
}
