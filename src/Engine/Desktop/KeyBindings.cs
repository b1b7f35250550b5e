using SDL;

namespace Morvane.Engine;

/// <summary>Maps SDL's key codes to the program's actions.</summary>
internal static class KeyBindings
{
    /// <summary>Modifiers with which keys are shortcuts of the system or the program, and don't have their usual effect.</summary>
    private const SDL_Keymod ShortcutModifiers = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_ALT | SDL_Keymod.SDL_KMOD_GUI;

    /// <summary>Whether Control (Command on a Mac) is held without Alt.</summary>
    private static bool HasCommandModifier(SDL_Keymod modifiers) => (modifiers & (SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI)) != 0
        && (modifiers & SDL_Keymod.SDL_KMOD_ALT) == 0;

    public static bool IsFullScreenShortcut(SDL_Keycode key, SDL_Keymod modifiers) =>
        key == SDL_Keycode.SDLK_F11 || (key == SDL_Keycode.SDLK_RETURN && (modifiers & SDL_Keymod.SDL_KMOD_ALT) != 0);

    /// <summary>
    /// Whether the key presses the main button of a screen. Only valid while the player isn't typing text. Together with Control, Alt or the
    /// Windows key, Space switches the keyboard or opens the window's menu instead.
    /// </summary>
    public static bool PressesMainButton(SDL_Keycode key, SDL_Keymod modifiers) => IsMainButtonKey(key) && (modifiers & ShortcutModifiers) == 0;

    /// <summary>Whether the key can press the main button. Releasing the key releases the button, whatever modifiers are held by then.</summary>
    public static bool IsMainButtonKey(SDL_Keycode key) =>
        key is SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER or SDL_Keycode.SDLK_SPACE;

    public static bool IsPasteShortcut(SDL_Keycode key, SDL_Keymod modifiers) =>
        (key == SDL_Keycode.SDLK_V && HasCommandModifier(modifiers)) || (key == SDL_Keycode.SDLK_INSERT && (modifiers & SDL_Keymod.SDL_KMOD_SHIFT) != 0);

    /// <summary>Returns how the key scrolls a list, or null for other keys. Only valid while the player isn't typing text.</summary>
    public static PageKey? GetPageKey(SDL_Keycode key) => key switch
    {
        SDL_Keycode.SDLK_PAGEUP => PageKey.Up,
        SDL_Keycode.SDLK_PAGEDOWN => PageKey.Down,
        SDL_Keycode.SDLK_HOME => PageKey.Home,
        SDL_Keycode.SDLK_END => PageKey.End,
        _ => null,
    };

    public static EditKey? GetEditKey(SDL_Keycode key, SDL_Keymod modifiers) => key switch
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
        SDL_Keycode.SDLK_TAB when (modifiers & ShortcutModifiers) == 0 => EditKey.Tab,
        SDL_Keycode.SDLK_A when HasCommandModifier(modifiers) => EditKey.SelectAll,
        SDL_Keycode.SDLK_C when HasCommandModifier(modifiers) => EditKey.Copy,
        SDL_Keycode.SDLK_X when HasCommandModifier(modifiers) => EditKey.Cut,
        _ => null,
    };
}
