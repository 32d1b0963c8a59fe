using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>A window and the surface on which its frames are drawn.</summary>
abstract unsafe class Screen(SDL_Window* window) : IDisposable
{
    public SDL_Window* Window { get; } = window;

    /// <summary>Called before the screen waits for the display to show a frame. Null for none.</summary>
    public Action? Waiting { get; set; }

    /// <summary>Draws what has changed in the scene, and shows it in the window. Width and height are in pixels.</summary>
    public abstract void Show(Scene scene, int width, int height);

    /// <summary>Marks the window's content as lost: the next call of <see cref="Show"/> shows the whole frame, even if nothing has changed.</summary>
    public abstract void Expose();

    public virtual void Dispose() => SDL_DestroyWindow(Window);

    /// <summary>Opens a window that draws with OpenGL or in memory, as <see cref="WindowOptions.WithoutOpenGL"/> describes.</summary>
    public static Screen Open(WindowOptions options, Area area, bool isMaximised)
    {
        var usual = SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        if (isMaximised) usual |= SDL_WindowFlags.SDL_WINDOW_MAXIMIZED;
        if (options.WithoutOpenGL != true && OpenWithOpenGL(options, area, usual) is { } screen) return screen;
        var plain = Create(options.Title, area, usual);
        return plain is not null ? new MemoryScreen(plain) : throw new NoWindowException($"No window can be opened: {SDL_GetError()}");
    }

    /// <summary>Opens a window that draws with OpenGL. Returns null if that does not work, or has no graphics card although the options require one.</summary>
    static OpenGLScreen? OpenWithOpenGL(WindowOptions options, Area area, SDL_WindowFlags flags)
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
        var window = Create(options.Title, area, flags | SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_HIDDEN);   // shown only if it is used
        if (window is null || OpenGLScreen.TryMake(window) is not { } screen)
        {
            EngineLog.Warning($"OpenGL does not answer ({SDL_GetError()}); frames are drawn in memory.");
            if (window is not null) SDL_DestroyWindow(window);
            return null;
        }
        if (options.WithoutOpenGL is null && !OpenGLDriver.HasCard(screen.Driver))
        {
            EngineLog.Info($"OpenGL has no graphics card ({screen.Driver}); frames are drawn in memory.");
            screen.Dispose();
            return null;
        }
        SDL_ShowWindow(window);
        return screen;
    }

    /// <summary>Returns the area in which a window opens.</summary>
    /// <param name="place">The stored place of the window; null if there is none.</param>
    public static Area Find(WindowOptions options, WindowPlace? place)
    {
        const int systemChooses = (int)SDL_WINDOWPOS_UNDEFINED;
        var displays = Displays();
        if (place?.On(displays) is { } known) return known;
        var (width, height) = (place?.Width ?? options.Width, place?.Height ?? options.Height);
        if (displays is [{ Room.Width: > 0 }, ..]) (width, height) = WindowPlace.Fit(width, height, displays[0]);
        return new(systemChooses, systemChooses, width, height);
    }

    static SDL_Window* Create(string title, Area area, SDL_WindowFlags flags)
    {
        var properties = SDL_CreateProperties();
        SDL_SetStringProperty(properties, SDL_PROP_WINDOW_CREATE_TITLE_STRING, title);
        SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_X_NUMBER, area.X);
        SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_Y_NUMBER, area.Y);
        SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_WIDTH_NUMBER, area.Width);
        SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_HEIGHT_NUMBER, area.Height);
        SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_FLAGS_NUMBER, (long)flags);
        var window = SDL_CreateWindowWithProperties(properties);
        SDL_DestroyProperties(properties);
        return window;
    }

    /// <summary>Returns all displays, the primary one first. Those that cannot be measured are empty, and come last.</summary>
    static Display[] Displays()
    {
        using var all = SDL_GetDisplays();
        var found = new Display[all?.Count ?? 0];
        var (count, primary) = (0, SDL_GetPrimaryDisplay());
        for (var i = 0; i < found.Length; i++)
        {
            if (Measure(all![i]) is not { } display) continue;
            found[count++] = display;
            if (all[i] == primary) (found[0], found[count - 1]) = (display, found[0]);
        }
        return found;
    }

    /// <summary>Returns a display's usable area and its content scale, or null if the system does not report them.</summary>
    public static Display? Measure(SDL_DisplayID display)
    {
        SDL_Rect room;
        if (!SDL_GetDisplayUsableBounds(display, &room)) return null;
        return new(new(room.x, room.y, room.w, room.h), SDL_GetDisplayContentScale(display) is > 0 and var scale ? scale : 1);
    }
}

/// <summary>Distinguishes the drivers of graphics cards from those that draw with the processor, as in virtual machines and remote desktops.</summary>
static class OpenGLDriver
{
    /// <summary>Parts of the names of drivers that draw with the processor. "LLVM" is none of them: the drivers of some cards contain it, too.</summary>
    static readonly string[] withoutCard = ["llvmpipe", "softpipe", "software", "SwiftShader", "Basic Render", "GDI Generic"];

    /// <summary>Whether a driver uses a graphics card, by the name that OpenGL reports for it.</summary>
    public static bool HasCard(string name) => !Array.Exists(withoutCard, part => name.Contains(part, StringComparison.OrdinalIgnoreCase));
}

/// <summary>Draws with OpenGL.</summary>
sealed unsafe class OpenGLScreen : Screen
{
    /// <summary>
    /// How long the graphics card keeps textures that no frame uses. Returning to a screen soon is fast, and long sessions do not fill the memory.
    /// </summary>
    const long KeptMilliseconds = 15_000;

    readonly SDL_GLContextState* context;
    readonly GRGlInterface opengl;
    readonly GRContext graphics;
    GRBackendRenderTarget? target;
    SKSurface? surface;
    bool isExposed;

    OpenGLScreen(SDL_Window* window, SDL_GLContextState* context, GRGlInterface opengl, GRContext graphics) : base(window)
    {
        this.context = context;
        (this.opengl, this.graphics) = (opengl, graphics);
    }

    /// <summary>Prepares a window for OpenGL. Returns null if that does not work.</summary>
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

    /// <summary>The name of the graphics card or of the program that draws instead; empty if unknown.</summary>
    public string Driver
    {
        get
        {
            const uint renderer = 0x1F01;   // GL_RENDERER
            var getString = (delegate* unmanaged<uint, nint>)SDL_GL_GetProcAddress("glGetString");
            return getString is null ? "" : Marshal.PtrToStringUTF8(getString(renderer)) ?? "";
        }
    }

    public override void Expose() => isExposed = true;

    public override void Show(Scene scene, int width, int height)
    {
        if (surface is null || target!.Width != width || target.Height != height) Fit(width, height);
        if (isExposed) scene.Draw(surface!.Canvas, width, height);
        else if (scene.Redraw(surface!.Canvas, width, height, holdsPicture: false).IsEmpty) return;
        isExposed = false;
        surface.Canvas.Flush();
        graphics.Flush();
        graphics.PurgeUnusedResources(KeptMilliseconds);
        Waiting?.Invoke();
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

/// <summary>Draws in memory, and copies what has changed into the window.</summary>
sealed unsafe class MemoryScreen : Screen
{
    SDL_Surface* picture;
    SKSurface? surface;

    /// <summary>Whether the window's content is lost, so that the whole frame has to be copied.</summary>
    bool isExposed;

    public MemoryScreen(SDL_Window* window) : base(window)
    {
        if (SDL_GetCurrentVideoDriver() == "x11") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");   // or SDL would copy with OpenGL, which is slow or broken here
        if (SDL_GetWindowSurface(window) is null) throw new NoWindowException($"Nothing can be shown in the window: {SDL_GetError()}");
        Drawing.Painter.DrawsInMemory = true;
        SDL_FlushEvents((uint)SDL_EventType.SDL_EVENT_WINDOW_FIRST, (uint)SDL_EventType.SDL_EVENT_WINDOW_LAST);   // events of the window for which OpenGL did not work
    }

    public override void Expose() => isExposed = true;

    public override void Show(Scene scene, int width, int height)
    {
        if (surface is null || picture->w != width || picture->h != height) Fit(width, height);
        var changed = scene.Redraw(surface!.Canvas, width, height);
        if (isExposed) changed.SetRect(new(0, 0, width, height));
        if (changed.IsEmpty) return;
        var target = SDL_GetWindowSurface(Window);
        isExposed = target is null;   // SDL may have a surface again for the next frame, which then copies everything
        if (isExposed) return;

        using var areas = changed.CreateRectIterator();
        while (areas.Next(out var area))
        {
            var rect = new SDL_Rect { x = area.Left, y = area.Top, w = area.Width, h = area.Height };
            SDL_BlitSurface(picture, &rect, target, &rect);
            SDL_UpdateWindowSurfaceRects(Window, &rect, 1);
        }
    }

    void Fit(int width, int height)
    {
        Free();
        picture = SDL_CreateSurface(width, height, SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888);
        if (picture is null) throw new OutOfMemoryException($"There is no room for a picture: {SDL_GetError()}");
        surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Premul), picture->pixels, picture->pitch);
        isExposed = true;
    }

    void Free()
    {
        surface?.Dispose();
        if (picture is not null) SDL_DestroySurface(picture);
    }

    public override void Dispose()
    {
        Free();
        base.Dispose();
    }
}
