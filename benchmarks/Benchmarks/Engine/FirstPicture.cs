using System.Diagnostics;
using System.Globalization;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Benchmarks.Engine;

/// <summary>
/// Compares the time from the start of the process to the first picture: that of the game, and that of a minimal program
/// which uses the same libraries. Needs a screen.
/// </summary>
static unsafe class FirstPicture
{
    const int Starts = 9;

    /// <summary>The game in the output folder of its own project: only there is it compiled ahead of time, as for players.</summary>
    static readonly string gameFile = Path.Combine(
        AppContext.BaseDirectory.Replace(Path.Combine("benchmarks", "Benchmarks"), Path.Combine("src", "Tallowmere")), "Tallowmere.dll");

    public static void Compare()
    {
        var (bare, game) = (new double[Starts], new double[Starts]);
        for (var i = 0; i < Starts; i++)   // alternately, so that the load of the machine affects both
        {
            bare[i] = Start(typeof(FirstPicture).Assembly.Location, "first-picture bare");
            game[i] = Start(gameFile, "");
        }
        var (bareMedian, gameMedian) = (bare.Order().ElementAt(Starts / 2), game.Order().ElementAt(Starts / 2));
        Console.WriteLine($"The game shows its first picture after {gameMedian:0} ms, {gameMedian / bareMedian:0.00} times as long as a minimal program ({bareMedian:0} ms); medians of {Starts} starts");
    }

    /// <summary>Starts a program, returns the milliseconds to the first picture that it logs itself, and kills it.</summary>
    static double Start(string assembly, string arguments)
    {
        using var process = Process.Start(new ProcessStartInfo("dotnet", $"\"{assembly}\" {arguments}")
        {
            RedirectStandardError = true,
            Environment = { ["VESSEL_SOFTWARE"] = "0" },   // the minimal program draws with OpenGL, too, also without a graphics card
        })!;
        while (process.StandardError.ReadLine() is { } line)
        {
            if (!line.StartsWith("First picture after ", StringComparison.Ordinal)) continue;
            process.Kill();
            process.WaitForExit();
            return double.Parse(line.Split(' ')[3], CultureInfo.InvariantCulture);
        }
        throw new InvalidOperationException($"{assembly} has exited without a picture.");
    }

    /// <summary>The minimal program: fills a window with one colour, logs the time, and waits to be killed.</summary>
    public static void ShowBare()
    {
        SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO);
        var window = SDL_CreateWindow("Bare", 540, 960, SDL_WindowFlags.SDL_WINDOW_OPENGL);
        SDL_GL_CreateContext(window);
        using var graphics = GRContext.CreateGl(GRGlInterface.Create());
        using var target = new GRBackendRenderTarget(540, 960, 0, 8, new GRGlFramebufferInfo(0, SKColorType.Rgba8888.ToGlSizedFormat()));
        using var surface = SKSurface.Create(graphics, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
        surface.Canvas.Clear(SKColors.Purple);
        graphics.Flush();
        SDL_GL_SwapWindow(window);
        Console.Error.WriteLine($"First picture after {(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds:0} ms");
        Console.In.Read();
    }
}
