using SDL;

namespace Morvane.Engine;

/// <summary>Maps SDL's key codes to the actions of the program.</summary>
internal static class Keys
{
    /// <summary>Whether Control (Command on a Mac) is held without Alt.</summary>
    private static bool Command(SDL_Keymod held) => (held & (SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI)) != 0
        && (held & SDL_Keymod.SDL_KMOD_ALT) == 0;

    public static bool IsFullScreen(SDL_Keycode key, SDL_Keymod held) =>
        key == SDL_Keycode.SDLK_F11 || (key == SDL_Keycode.SDLK_RETURN && (held & SDL_Keymod.SDL_KMOD_ALT) != 0);

    /// <summary>Whether the key presses the main button of a screen. Doesn't apply while the player types text.</summary>
    public static bool IsMain(SDL_Keycode key) =>
        key is SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER or SDL_Keycode.SDLK_SPACE;

    public static bool IsPaste(SDL_Keycode key, SDL_Keymod held) =>
        (key == SDL_Keycode.SDLK_V && Command(held)) || (key == SDL_Keycode.SDLK_INSERT && (held & SDL_Keymod.SDL_KMOD_SHIFT) != 0);

    /// <summary>Returns how the key scrolls a list. Null for other keys. Doesn't apply while the player types text.</summary>
    public static PageKey? Page(SDL_Keycode key) => key switch
    {
        SDL_Keycode.SDLK_PAGEUP => PageKey.Up,
        SDL_Keycode.SDLK_PAGEDOWN => PageKey.Down,
        SDL_Keycode.SDLK_HOME => PageKey.Home,
        SDL_Keycode.SDLK_END => PageKey.End,
        _ => null,
    };

    public static EditKey? Edit(SDL_Keycode key, SDL_Keymod held) => key switch
    {
        SDL_Keycode.SDLK_LEFT => EditKey.Left,
        SDL_Keycode.SDLK_RIGHT => EditKey.Right,
        SDL_Keycode.SDLK_UP => EditKey.Up,
        SDL_Keycode.SDLK_DOWN => EditKey.Down,
        SDL_Keycode.SDLK_HOME => EditKey.Home,
        SDL_Keycode.SDLK_END => EditKey.End,
        SDL_Keycode.SDLK_BACKSPACE => EditKey.Backspace,
        SDL_Keycode.SDLK_DELETE => EditKey.Delete,
        SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER => EditKey.Enter,
        SDL_Keycode.SDLK_A when Command(held) => EditKey.SelectAll,
        SDL_Keycode.SDLK_C when Command(held) => EditKey.Copy,
        SDL_Keycode.SDLK_X when Command(held) => EditKey.Cut,
        _ => null,
    };
}
