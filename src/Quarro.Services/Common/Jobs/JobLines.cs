using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;
using Quarro.Core.QLogger;

namespace Quarro.Qdk.Services.Common;

/// <summary>Converts jobs to the lines of a file and back. Invalid lines and jobs are logged and skipped. Used only on the background thread.</summary>
sealed class JobLines<T>(IJobSerializer<T> serializer)
{
    const int checkedLength = 32;

    readonly ConditionalWeakTable<object, string> originalLines = [];   // by the job that was read from the line

    /// <summary>Stores the line from which a job was read, in case the job cannot be serialised again.</summary>
    public void Remember(T job, string line) => originalLines.AddOrUpdate(job!, line);

    public bool IsSound(string line, string file)
    {
        if (ProblemWith(line) is not { } problem) return true;
        Log<FileJobStorageLog>.Info("Corrupted data while validate saved call from line: {0} in file {1}. Reason: {2} -- skipping line.", LogText.Body(line), file, problem);
        return false;
    }

    /// <summary>Deserialises a valid line. Returns false if it holds no job.</summary>
    public bool TryRead(string line, string file, [MaybeNullWhen(false)] out T job)
    {
        job = default;
        try { job = serializer.ToJob(line); }
        catch (Exception e) { Log<FileJobStorageLog>.Error(e, "Error while deserializing saved call from line: {0} in file {1} -- skipping line.", LogText.Body(line), file); }
        return job is not null;
    }

    /// <summary>Returns the serialised job, or the line from which it was read if it cannot be serialised. Returns null if there is no such line either.</summary>
    /// <param name="file">The file that the line is for; only logged.</param>
    public string? Write(T job, string file)
    {
        var line = "";
        Exception? failure = null;
        try { line = serializer.Serialize(job); }
        catch (Exception e) { failure = e; }
        if (ProblemWith(line) is not { } problem) return line;
        if (originalLines.TryGetValue(job!, out var old)) return old;
        Log<FileJobStorageLog>.Error(failure, "Validation error while serialize job call from line: {0} for batch {1}. Reason: {2}",
            LogText.Body(line), Path.GetFileName(file), problem);
        return null;
    }

    /// <summary>
    /// Returns why a line is invalid, or null if it is valid. The first characters are checked because a crash may leave garbage at the
    /// beginning of a line.
    /// </summary>
    static string? ProblemWith(string line)
    {
        if (string.IsNullOrEmpty(line)) return "Serialized string is null or empty";
        if (line.Length < 3) return "Serialized string is too short";
        var start = line.AsSpan(0, Math.Min(checkedLength, line.Length));
        if (LastControlCharacter(start) is >= 0 and var position) return $"Serialized string contains wrong char with code {(int)start[position]} at position {position}";
        return line.Contains(',') ? null : "Serialized string does not contain 'comma' as separator";
    }

    static int LastControlCharacter(ReadOnlySpan<char> text)
    {
        var position = text.Length - 1;
        while (position >= 0 && (!char.IsControl(text[position]) || char.IsWhiteSpace(text[position]))) position--;
        return position;
    }
}
