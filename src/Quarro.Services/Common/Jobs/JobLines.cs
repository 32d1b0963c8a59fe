using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;
using Quarro.Core.QLogger;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// Turns jobs into the lines of a file, and back. What makes no sense costs only itself: it is logged, and left out. Belongs to the
/// background.
/// </summary>
sealed class JobLines<T>(IJobSerializer<T> serializer)
{
    const int checkedLength = 32;

    readonly ConditionalWeakTable<object, string> known = [];   // of jobs that are still around

    /// <summary>Keeps the line that a job was made from, for when it cannot be written again.</summary>
    public void Remember(T job, string line) => known.AddOrUpdate(job!, line);

    public bool IsSound(string line, string file)
    {
        if (ProblemWith(line) is not { } problem) return true;
        Log<FileJobStorageLog>.Info("Corrupted data while validate saved call from line: {0} in file {1}. Reason: {2} -- skipping line.", LogText.Body(line), file, problem);
        return false;
    }

    /// <summary>Makes the job of a sound line. False when it makes none.</summary>
    public bool TryRead(string line, string file, [MaybeNullWhen(false)] out T job)
    {
        job = default;
        try { job = serializer.ToJob(line); }
        catch (Exception e) { Log<FileJobStorageLog>.Error(e, "Error while deserializing saved call from line: {0} in file {1} -- skipping line.", LogText.Body(line), file); }
        return job is not null;
    }

    /// <summary>The line of a job, or the one that it was made from. Null when there is neither.</summary>
    /// <param name="file">Where it is to go.</param>
    public string? Write(T job, string file)
    {
        var line = "";
        Exception? failure = null;
        try { line = serializer.Serialize(job); }
        catch (Exception e) { failure = e; }
        if (ProblemWith(line) is not { } problem) return line;
        if (known.TryGetValue(job!, out var old)) return old;
        Log<FileJobStorageLog>.Error(failure, "Validation error while serialize job call from line: {0} for batch {1}. Reason: {2}",
            LogText.Body(line), Path.GetFileName(file), problem);
        return null;
    }

    /// <summary>What is wrong with a line; null for nothing. A crash may leave rubbish where a line begins.</summary>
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
