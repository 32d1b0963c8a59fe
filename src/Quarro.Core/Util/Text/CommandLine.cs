using System.Diagnostics;
using System.Runtime.ExceptionServices;
using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>Runs other programs, without a shell, and waits until they have ended.</summary>
public sealed class CommandLine
{
    const int kMaxCommandLine = 1536;

    public static CommandLineResults Run(string command, string arguments) => RunSpecific(command, arguments, showCmdWindow: false);

    /// <summary>Runs a program. Throws only if the arguments are too long; the results contain any other error.</summary>
    public static CommandLineResults RunSpecific(string command, string arguments, bool showCmdWindow)
    {
        const string tooLong = "Command line argument string is too long!";
        if (!Preconditions.True(arguments.Length <= kMaxCommandLine, tooLong)) throw new ArgumentException(tooLong);

        try
        {
            using var process = Process.Start(new ProcessStartInfo(command, arguments)
            {
                UseShellExecute = false,
                RedirectStandardOutput = true,
                RedirectStandardError = true,
                CreateNoWindow = !showCmdWindow,
            })!;
            var errors = process.StandardError.ReadToEndAsync();   // read at the same time as the output, because a full pipe would block the program
            var output = process.StandardOutput.ReadToEnd();
            process.WaitForExit();
            return new(process.ExitCode, output, errors.Result, Paragraph(output) + Paragraph(errors.Result));
        }
        catch (Exception e) { return new(e); }
    }

    /// <summary>Runs a program. Throws if it cannot be run, or if its exit code is not 0, with its output as the message.</summary>
    public static CommandLineResults RunAndThrowOnError(string command, string arguments)
    {
        var results = Run(command, arguments);
        if (results.ExitCode != 0) throw new Exception(results.CombinedOutput);
        if (results.Exception is not null) ExceptionDispatchInfo.Throw(results.Exception);
        return results;
    }

    static string Paragraph(string output) => output.Length == 0 ? "" : output.Trim('\n', '\r') + Environment.NewLine;
}

public sealed class CommandLineResults
{
    public CommandLineResults(int exitCode, string stdout, string stderr, string combinedOutput) =>
        (ExitCode, StdOut, StdErr, CombinedOutput) = (exitCode, stdout, stderr, combinedOutput);

    public CommandLineResults(Exception exception) => Exception = exception;

    public int ExitCode { get; }
    public string? StdOut { get; }
    public string? StdErr { get; }

    /// <summary>The exception if the program could not be run, otherwise null.</summary>
    public Exception? Exception { get; }

    /// <summary>The standard output, followed by the error output.</summary>
    public string? CombinedOutput { get; }
}
