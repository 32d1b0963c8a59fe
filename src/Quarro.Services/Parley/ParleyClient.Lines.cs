using System.Globalization;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

// Reads the lines that the service sends. Each begins with its type, followed by named fields whose values are not escaped.
public sealed partial class ParleyClient
{
    const int maxLoggedLength = 50;

    /// <summary>Errors that prevent a session and that no retry can solve, with their texts for the log.</summary>
    static readonly Dictionary<ErrorCode, string> sessionErrors = new()
    {
        [ErrorCode.SessionBadRequestMissingAccessToken] = "Access token is missing, manual retry necessary. errorMsg={0}",
        [ErrorCode.SessionBadRequestMissingClientId] = "Missing client ID, manual retry necessary. errorMsg={0}",
        [ErrorCode.SessionUnauhtorizedInvalidAuthenticationToken] = "Invalid auth credentials, manual retry necessary. errorMsg={0}",
        [ErrorCode.SessionBadRequestInvalidClientId] = "Invalid client ID, manual retry necessary. errorMsg={0}",
    };

    public override void SetHandler(string messageType, Action<string> handler)
    {
        if (!IsAlive("AddHandler")) return;

        if (monitor)
            Log<ParleyClient>.Warn("Registering handler for messageType={0} after message processing started. Messages of this may have already been dropped.", messageType);
        if (!handlers.TryAdd(messageType, handler))
            Log<ParleyClient>.Error("Handler for messageType={0} already exists. New handler not registered", messageType);
    }

    public override void RemoveHandler(string messageType)
    {
        if (IsAlive(nameof(RemoveHandler)) && !handlers.Remove(messageType)) Log<ParleyClient>.Warn("No handler to remove from messageType={0}", messageType);
    }

    void ProcessMessage(object? sender, MessageEventArgs args)
    {
        lastMessageReceived = Now();
        Log<ParleyClient>.Trace("Received message: {0}", args.Message);
        if (args.Message is not { } line)
        {
            Log<ParleyClient>.Warn("Unable to handle null response");
            return;
        }
        try { Process(line); }
        catch (Exception e) { Log<ParleyClient>.Error(e, "Unexpected exception in Parley::ProcessMessage msg={0}", line); }
    }

    void Process(string line)
    {
        if (line == "pong") PongReceived?.Invoke(this, EventArgs.Empty);
        else if (line.StartsWith("ipub ", StringComparison.Ordinal))
        {
            var readIndex = "ipub".Length;
            HandlePushedMessage(NextToken(line, " type:", ref readIndex), LastToken(line, " msg:", readIndex));
        }
        else if (line.StartsWith("session ", StringComparison.Ordinal))
        {
            var readIndex = "session".Length;
            HandleSession(long.Parse(NextToken(line, " gid:", ref readIndex), NumberStyles.Integer, CultureInfo.InvariantCulture), new(NextToken(line, " uid:", ref readIndex)));
        }
        else if (line.StartsWith("isys ", StringComparison.Ordinal))
        {
            var readIndex = 0;
            HandleError(NextToken(line, " close:", ref readIndex) == "1", ReadError(LastToken(line, " error:", readIndex)));
        }
        else Log<ParleyClient>.Error("Unhandled parley message received. msg={0}", line.Length > maxLoggedLength ? line[..maxLoggedLength] : line);
    }

    /// <summary>
    /// Returns the word after a key, and moves the index to its end. The key includes the blank before it. If there is no such key,
    /// returns an empty text and leaves the index.
    /// </summary>
    public static string NextToken(string text, string fullKey, ref int readIndex)
    {
        var key = text.IndexOf(fullKey, readIndex, StringComparison.Ordinal);
        if (key < 0) return "";

        var start = key + fullKey.Length;
        var end = text.IndexOf(' ', start);
        readIndex = end < 0 ? text.Length : end;
        return text[start..readIndex];
    }

    /// <summary>Returns all text after a key; empty if there is no such key.</summary>
    public static string LastToken(string text, string fullKey, int readIndex)
    {
        var key = text.IndexOf(fullKey, readIndex, StringComparison.Ordinal);
        return key < 0 ? "" : text[(key + fullKey.Length)..];
    }

    static ParleyServerError ReadError(string json)
    {
        var error = Json.Deserialize(json) as Dictionary<string, object?> ?? throw new FormatException("The error is not a JSON object.");
        return new(
            (ErrorCode)CollectionsUtil.GetInt(error, "errorCode", 0), CollectionsUtil.GetString(error, "errorMessage", null),
            CollectionsUtil.GetString(error, "cmd", null), CollectionsUtil.GetString(error, "payload", null));
    }

    void HandlePushedMessage(string type, string message)
    {
        if (!handlers.TryGetValue(type, out var handler))
        {
            if (handlersReportedError.Add(type)) Log<ParleyClient>.Warn("Missing handler for type={0}", type);
            return;
        }
        try { handler(message); }
        catch (Exception e) { Log<ParleyClient>.Error(e, "HandleCorvidResponse error for messageType={0} message={1}", type, message); }
    }

    void HandleSession(long appId, Pid playerId)
    {
        Log<ParleyClient>.Trace("New Parley session established successfully.");
        isAuthenticated = true;
        reestablishingSession = false;
        reestablishSessionAttemptsCount = reconnectionAttempts = 0;
        waitForSessionCompletionSource.TrySetResult(true);
        SessionEstablished?.Invoke(this, new(appId, playerId));
    }

    void HandleError(bool close, ParleyServerError error)
    {
        if (close) Disconnect();
        if (error.CommandName == "session") reestablishingSession = false;

        switch (error.Code)
        {
            case ErrorCode.Unauthorized:
                Log<ParleyClient>.Debug("Parley session has become inactive on the server side, attempting to reconnect...");
                if (isAuthenticated && (renewedAt is null || IsStable(renewedAt)))
                {
                    renewedAt = Now();
                    CreateSession();
                }
                else
                {
                    reestablishingSession = false;   // this error ends the last attempt, so the next one may use a new connection
                    AttemptToReestablishSession();
                }
                break;
            case var code when sessionErrors.TryGetValue(code, out var text):
                Log<ParleyClient>.Error(text, error.Message);
                OnEstablishingSessionFailed(error);
                break;
            case ErrorCode.SessionConflictAuthenticationInProgress:
                Log<ParleyClient>.Warn("Parley authentication is already in progress");
                break;
            case ErrorCode.SessionConflictAlreadyEstablished:
                Log<ParleyClient>.Warn("Parley session has already been established");
                break;
            default:
                Log<ParleyClient>.Warn("Received unhandled error. errorCode={0} errorMsg={1}", error.Code, error.Message);
                ErrorReceived?.Invoke(this, error);
                break;
        }
    }
}
