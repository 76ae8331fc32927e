using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>Draws with the graphics card.</summary>
sealed unsafe class GlScreen : Screen
{
    const int Rgba8 = 0x8058, StencilBits = 8;

    readonly SDL_Window* window;
    readonly SDL_GLContextState* context;
    readonly GRGlInterface gl;
    readonly GRContext graphics;
    GRBackendRenderTarget? target;

    /// <summary>The window's own surface forgets its picture as soon as that is shown, so another one keeps it.</summary>
    SKSurface? surface, picture;

    GlScreen(SDL_Window* window, SDL_GLContextState* context, GRGlInterface gl, GRContext graphics)
    {
        this.window = window;
        this.context = context;
        this.gl = gl;
        this.graphics = graphics;
        SDL_GL_SetSwapInterval(1);
    }

    public override GRContext Graphics => graphics;

    public override GraphicsCard Card
    {
        get
        {
            const uint Vendor = 0x1F00, Renderer = 0x1F01, Version = 0x1F02, TotalMemoryKilobytes = 0x9048;
            var text = (delegate* unmanaged<uint, nint>)SDL_GL_GetProcAddress("glGetString");
            var number = (delegate* unmanaged<uint, int*, void>)SDL_GL_GetProcAddress("glGetIntegerv");
            var memory = GraphicsCard.None.MemoryMegabytes;
            if (SDL_GL_ExtensionSupported("GL_NVX_gpu_memory_info")) memory = Number(TotalMemoryKilobytes) / 1024;
            return new(Text(Renderer), Text(Vendor), Text(Version), memory);

            string Text(uint name) => Marshal.PtrToStringUTF8(text(name)) ?? "";
            int Number(uint name)
            {
                var value = 0;
                number(name, &value);
                return value;
            }
        }
    }

    /// <summary>To be called before the window is made: Skia cuts out complicated shapes with a stencil, which has to be asked for.</summary>
    public static void AskForStencil() => SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, StencilBits);

    public static GlScreen? TryOpen(SDL_Window* window)
    {
        var context = SDL_GL_CreateContext(window);
        if (context == null) return null;
        // When asked for EGL's own functions, some drivers return ones that crash.
        var gl = GRGlInterface.Create(name => name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name));
        if (gl != null && GRContext.CreateGl(gl) is { } graphics) return new GlScreen(window, context, gl, graphics);
        gl?.Dispose();
        SDL_GL_DestroyContext(context);
        return null;
    }

    public override SKCanvas? Begin(int width, int height)
    {
        HoldsPicture = picture != null && target!.Width == width && target.Height == height;
        if (!HoldsPicture)
        {
            picture?.Dispose();
            surface?.Dispose();
            target?.Dispose();
            target = new GRBackendRenderTarget(width, height, 0, StencilBits, new GRGlFramebufferInfo(0, Rgba8));
            surface = SKSurface.Create(graphics, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
            picture = SKSurface.Create(graphics, true, new SKImageInfo(width, height, SKColorType.Rgba8888));
        }
        return surface == null ? null : picture?.Canvas;
    }

    public override SKImage? TakePicture() => picture?.Snapshot();

    public override bool Present(SKRectI area)
    {
        picture!.Draw(surface!.Canvas, 0, 0, null);
        graphics.Flush();
        return SDL_GL_SwapWindow(window) && !graphics.IsAbandoned;
    }

    public override void Dispose()
    {
        picture?.Dispose();
        surface?.Dispose();
        target?.Dispose();
        graphics.AbandonContext(true);
        graphics.Dispose();
        gl.Dispose();
        SDL_GL_DestroyContext(context);
    }
}
