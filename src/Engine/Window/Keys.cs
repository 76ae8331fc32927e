using SDL;

namespace GinRummy.Engine;

/// <summary>The keys that the game reacts to; text arrives as text.</summary>
public enum Key
{
    Unknown, Escape, Enter, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End,
    A, C, V, X, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
}

/// <remarks>Command and Option are keys of a Mac.</remarks>
[Flags]
public enum KeyModifiers { None = 0, Shift = 1, Control = 2, Command = 4, Option = 8 }

/// <summary>Translates the keys that the window reports into the engine's own.</summary>
static class Keys
{
    public static Key Of(SDL_Keycode code) => code switch
    {
        SDL_Keycode.SDLK_ESCAPE or SDL_Keycode.SDLK_AC_BACK => Key.Escape,
        SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER => Key.Enter,
        SDL_Keycode.SDLK_TAB => Key.Tab,
        SDL_Keycode.SDLK_BACKSPACE => Key.Backspace,
        SDL_Keycode.SDLK_DELETE => Key.Delete,
        SDL_Keycode.SDLK_LEFT => Key.Left,
        SDL_Keycode.SDLK_RIGHT => Key.Right,
        SDL_Keycode.SDLK_UP => Key.Up,
        SDL_Keycode.SDLK_DOWN => Key.Down,
        SDL_Keycode.SDLK_HOME => Key.Home,
        SDL_Keycode.SDLK_END => Key.End,
        SDL_Keycode.SDLK_A => Key.A,
        SDL_Keycode.SDLK_C => Key.C,
        SDL_Keycode.SDLK_V => Key.V,
        SDL_Keycode.SDLK_X => Key.X,
        >= SDL_Keycode.SDLK_F1 and <= SDL_Keycode.SDLK_F12 => Key.F1 + (int)(code - SDL_Keycode.SDLK_F1),
        _ => Key.Unknown,
    };

    /// <summary>
    /// On Windows, Control and Alt together are AltGr. With it, players write letters such as the Polish "ą", which mustn't select all.
    /// </summary>
    public static KeyModifiers Of(SDL_Keymod keys) =>
        ((keys & SDL_Keymod.SDL_KMOD_SHIFT) != 0 ? KeyModifiers.Shift : 0)
        | ((keys & SDL_Keymod.SDL_KMOD_CTRL) != 0 && (keys & SDL_Keymod.SDL_KMOD_ALT) == 0 ? KeyModifiers.Control : 0)
        | ((keys & SDL_Keymod.SDL_KMOD_GUI) != 0 ? OperatingSystem.IsMacOS() ? KeyModifiers.Command : KeyModifiers.Control : 0)
        | ((keys & SDL_Keymod.SDL_KMOD_ALT) != 0 && OperatingSystem.IsMacOS() ? KeyModifiers.Option : 0);
}
