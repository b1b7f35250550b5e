namespace Morvane.Engine;

/// <summary>The keys that edit a text; characters come as text.</summary>
public enum EditKey { Left, Right, Up, Down, Home, End, Backspace, Delete, Enter, Escape, SelectAll, Copy, Cut }

/// <summary>
/// What the player types. A field starts it to get the keyboard; the window (or a test) hands over text and keys with
/// <see cref="Type"/> and <see cref="Press"/>. While it is active, Escape ends the typing and is no back key.
/// </summary>
public sealed class TextInput
{
    public bool Active { get; private set; }

    /// <summary>The line being typed, in the world: the system shows its suggestions beside it.</summary>
    public Box Area
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Changed?.Invoke();
        }
    }

    /// <summary>For the window: began, ended, or moved to another place.</summary>
    public event Action? Changed;

    /// <summary>Characters from the keyboard, an input method or the clipboard.</summary>
    public event Action<string>? Typed;

    /// <summary>With true, the key extends the selection (Shift is held).</summary>
    public event Action<EditKey, bool>? KeyPressed;

    /// <summary>Whoever was typing before has ended then.</summary>
    public void Start(Box area)
    {
        Stop();
        Active = true;
        Area = area;
        Changed?.Invoke();
    }

    public void Stop()
    {
        if (!Active)
            return;
        Active = false;
        Changed?.Invoke();
    }

    /// <summary>Pasting is typing too: the window reads the clipboard and calls this.</summary>
    public void Type(string text)
    {
        if (Active && text.Length > 0)
            Typed?.Invoke(text);
    }

    public void Press(EditKey key, bool select = false)
    {
        if (Active)
            KeyPressed?.Invoke(key, select);
    }
}
