using System.Diagnostics;
using System.Runtime.ExceptionServices;
using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>Runs other programs to their end, without a shell between.</summary>
public sealed class CommandLine
{
    const int kMaxCommandLine = 1536;

    public static CommandLineResults Run(string command, string arguments) => RunSpecific(command, arguments, showCmdWindow: false);

    /// <summary>Fails only for arguments that are too long; what goes wrong in the run is told by the results.</summary>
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
            var errors = process.StandardError.ReadToEndAsync();   // beside the output: a full pipe would stop the program
            var output = process.StandardOutput.ReadToEnd();
            process.WaitForExit();
            return new(process.ExitCode, output, errors.Result, Paragraph(output) + Paragraph(errors.Result));
        }
        catch (Exception e) { return new(e); }
    }

    /// <summary>Fails when the program does, with what it wrote as the message.</summary>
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

    /// <summary>What kept the program from running to its end.</summary>
    public Exception? Exception { get; }

    /// <summary>Both outputs, one below the other.</summary>
    public string? CombinedOutput { get; }
}
