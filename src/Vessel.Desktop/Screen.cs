using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>A window and the way in which frames get onto it.</summary>
abstract unsafe class Screen(SDL_Window* window) : IDisposable
{
    public SDL_Window* Window { get; } = window;

    public abstract void Show(Scene scene, int width, int height);

    public virtual void Dispose() => SDL_DestroyWindow(Window);

    /// <summary>Opens a window that draws with OpenGL, or in memory where there is none: the game starts in any case.</summary>
    public static Screen Open(WindowOptions options)
    {
        const SDL_WindowFlags usual = SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        var (width, height) = Fit(options.Width, options.Height);
        if (!options.WithoutOpenGL)
        {
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
            var window = SDL_CreateWindow(options.Title, width, height, usual | SDL_WindowFlags.SDL_WINDOW_OPENGL);
            if (window is not null && OpenGLScreen.TryMake(window) is { } screen) return screen;
            EngineLog.Warning($"OpenGL does not answer ({SDL_GetError()}); frames are drawn in memory.");
            if (window is not null) SDL_DestroyWindow(window);
        }
        var plain = SDL_CreateWindow(options.Title, width, height, usual);
        return plain is not null ? new MemoryScreen(plain) : throw new PlatformNotSupportedException($"No window can be opened: {SDL_GetError()}");
    }

    /// <summary>Makes a window that is too large for the desktop smaller, with the same proportions.</summary>
    static (int Width, int Height) Fit(int width, int height)
    {
        const float most = .92f;   // its title takes room too
        SDL_Rect room;
        if (!SDL_GetDisplayUsableBounds(SDL_GetPrimaryDisplay(), &room)) return (width, height);
        var scale = Math.Min(1, most * Math.Min(room.w / (float)width, room.h / (float)height));
        return ((int)(width * scale), (int)(height * scale));
    }
}

/// <summary>Draws on the graphics card.</summary>
sealed unsafe class OpenGLScreen : Screen
{
    /// <summary>How long the graphics card keeps what no picture shows. Coming back to a screen soon is fast, and long play does not fill the memory.</summary>
    const long KeptMilliseconds = 15_000;

    readonly SDL_GLContextState* context;
    readonly GRGlInterface opengl;
    readonly GRContext graphics;
    GRBackendRenderTarget? target;
    SKSurface? surface;

    OpenGLScreen(SDL_Window* window, SDL_GLContextState* context, GRGlInterface opengl, GRContext graphics) : base(window)
    {
        this.context = context;
        (this.opengl, this.graphics) = (opengl, graphics);
    }

    public static OpenGLScreen? TryMake(SDL_Window* window)
    {
        var context = SDL_GL_CreateContext(window);
        if (context is null) return null;
        SDL_GL_SetSwapInterval(1);
        if (GRGlInterface.Create() is { } opengl)
        {
            if (GRContext.CreateGl(opengl) is { } graphics) return new(window, context, opengl, graphics);
            opengl.Dispose();
        }
        SDL_GL_DestroyContext(context);
        return null;
    }

    public override void Show(Scene scene, int width, int height)
    {
        if (surface is null || target!.Width != width || target.Height != height) Fit(width, height);
        scene.Draw(surface!.Canvas, width, height);
        surface.Canvas.Flush();
        graphics.Flush();
        graphics.PurgeUnusedResources(KeptMilliseconds);
        SDL_GL_SwapWindow(Window);
    }

    void Fit(int width, int height)
    {
        surface?.Dispose();
        target?.Dispose();
        int samples, stencil;
        SDL_GL_GetAttribute(SDL_GLAttr.SDL_GL_MULTISAMPLESAMPLES, &samples);
        SDL_GL_GetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, &stencil);
        target = new(width, height, samples, stencil, new GRGlFramebufferInfo(0, SKColorType.Rgba8888.ToGlSizedFormat()));
        surface = SKSurface.Create(graphics, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888)
            ?? throw new PlatformNotSupportedException("The window's picture cannot be drawn on.");
    }

    public override void Dispose()
    {
        surface?.Dispose();
        target?.Dispose();
        graphics.Dispose();
        opengl.Dispose();
        SDL_GL_DestroyContext(context);
        base.Dispose();
    }
}

/// <summary>Draws in memory, and lets the system show the picture.</summary>
sealed unsafe class MemoryScreen : Screen
{
    readonly SDL_Renderer* renderer;
    SDL_Texture* texture;
    SKSurface? surface;
    int width, height;

    public MemoryScreen(SDL_Window* window) : base(window)
    {
        renderer = SDL_CreateRenderer(window, (string?)null);
        if (renderer is null) throw new PlatformNotSupportedException($"Nothing can be shown in the window: {SDL_GetError()}");
        SDL_SetRenderVSync(renderer, 1);
    }

    public override void Show(Scene scene, int width, int height)
    {
        if (surface is null || (this.width, this.height) != (width, height)) Fit(width, height);
        scene.Draw(surface!.Canvas, width, height);
        using (var pixels = surface.PeekPixels()) SDL_UpdateTexture(texture, null, pixels.GetPixels(), pixels.RowBytes);
        SDL_RenderTexture(renderer, texture, null, null);
        SDL_RenderPresent(renderer);
    }

    void Fit(int width, int height)
    {
        (this.width, this.height) = (width, height);
        surface?.Dispose();
        if (texture is not null) SDL_DestroyTexture(texture);
        surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Premul));
        texture = SDL_CreateTexture(renderer, SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888, SDL_TextureAccess.SDL_TEXTUREACCESS_STREAMING, width, height);
    }

    public override void Dispose()
    {
        surface?.Dispose();
        if (texture is not null) SDL_DestroyTexture(texture);
        SDL_DestroyRenderer(renderer);
        base.Dispose();
    }
}
