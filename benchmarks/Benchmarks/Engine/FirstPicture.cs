using System.Diagnostics;
using System.Globalization;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Benchmarks.Engine;

/// <summary>
/// How long a player waits from the start of the process until the game's first picture, beside the barest program that
/// shows one with the same libraries. Needs a screen.
/// </summary>
static unsafe class FirstPicture
{
    const int Starts = 9;

    /// <summary>The game where players start it: only there it is compiled ahead.</summary>
    static readonly string gameFile = Path.Combine(
        AppContext.BaseDirectory.Replace(Path.Combine("benchmarks", "Benchmarks"), Path.Combine("src", "Tallowmere")), "Tallowmere.dll");

    public static void Compare()
    {
        var (bare, game) = (new double[Starts], new double[Starts]);
        for (var i = 0; i < Starts; i++)   // in turn, so that both meet the same machine
        {
            bare[i] = Start(typeof(FirstPicture).Assembly.Location, "first-picture bare");
            game[i] = Start(gameFile, "");
        }
        var (bareMedian, gameMedian) = (bare.Order().ElementAt(Starts / 2), game.Order().ElementAt(Starts / 2));
        Console.WriteLine($"The barest program: {bareMedian:0} ms. The game: {gameMedian:0} ms, {gameMedian / bareMedian:0.00} times as long.");
    }

    /// <summary>Starts a program that says when its first picture was there, and closes it then.</summary>
    static double Start(string assembly, string arguments)
    {
        using var process = Process.Start(new ProcessStartInfo("dotnet", $"\"{assembly}\" {arguments}") { RedirectStandardError = true })!;
        while (process.StandardError.ReadLine() is { } line)
        {
            if (!line.StartsWith("First picture after ", StringComparison.Ordinal)) continue;
            process.Kill();
            process.WaitForExit();
            return double.Parse(line.Split(' ')[3], CultureInfo.InvariantCulture);
        }
        throw new InvalidOperationException($"{assembly} ended without a picture.");
    }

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
