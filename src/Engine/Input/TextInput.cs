namespace Morvane.Engine;

/// <summary>The keys that edit a text; characters come as text.</summary>
public enum EditKey { Left, Right, Up, Down, Home, End, Backspace, Delete, Enter, Escape, SelectAll, Copy, Cut }

/// <summary>
/// Signs that an input method makes of several keys and has not finished, such as a syllable that may still get a letter.
/// </summary>
/// <param name="First">Where the part begins that the player is choosing signs for, if any.</param>
/// <param name="Caret">Stands at its end.</param>
public readonly record struct Composition(string Text, int First, int Caret)
{
    public static Composition None { get; } = new("", 0, 0);
}

/// <summary>
/// What the player types. A field starts it to get the keyboard; the window (or a test) hands over text and keys with
/// <see cref="Type"/>, <see cref="Compose"/> and <see cref="Press"/>. While it is active, Escape ends the typing and is no back key.
/// </summary>
public sealed class TextInput
{
    private Func<Box>? _area;

    public bool Active { get; private set; }

    /// <summary>The line being typed, in the world, where it is now: the system shows its suggestions beside it.</summary>
    public Box Area => _area?.Invoke() ?? default;

    public Composition Composition { get; private set; } = Composition.None;

    /// <summary>Began or ended.</summary>
    public event Action? Changed;

    /// <summary>The <see cref="Composition"/> is another one.</summary>
    public event Action? Composed;

    /// <summary>For the window: an input method that has not told what it is composing should hand it over now.</summary>
    public event Action? Finishing;

    /// <summary>For the window: the input method should forget what it was composing.</summary>
    public event Action? Forgotten;

    /// <summary>Characters from the keyboard, an input method or the clipboard.</summary>
    public event Action<string>? Typed;

    /// <summary>With true, the key extends the selection (Shift is held).</summary>
    public event Action<EditKey, bool>? KeyPressed;

    /// <summary>Whoever was typing before has ended then.</summary>
    public void Start(Func<Box> area)
    {
        Finish();
        Stop();
        Active = true;
        _area = area;
        Changed?.Invoke();
    }

    public void Stop()
    {
        if (!Active)
            return;
        Active = false;
        _area = null;
        Forget();
        Changed?.Invoke();
    }

    /// <summary>What is being composed counts as typed.</summary>
    public void Finish()
    {
        if (!Active)
            return;
        Finishing?.Invoke();
        var rest = Composition.Text;
        Forget();
        Type(rest);
    }

    /// <summary>What is being composed is given up.</summary>
    public void Forget()
    {
        if (Composition == Composition.None)
            return;
        Composition = Composition.None;
        Forgotten?.Invoke();
    }

    /// <summary>Pasting is typing too: the window reads the clipboard and calls this.</summary>
    public void Type(string text)
    {
        if (Active && text.Length > 0)
            Typed?.Invoke(text);
    }

    /// <summary>The input method shows this until it changes it, or types the signs that it becomes and takes it back with an empty text.</summary>
    public void Compose(string text, int? first = null, int? caret = null)
    {
        var end = Math.Clamp(caret ?? text.Length, 0, text.Length);
        var composition = new Composition(text, Math.Clamp(first ?? end, 0, end), end);
        if (!Active || composition == Composition)
            return;
        Composition = composition;
        Composed?.Invoke();
    }

    public void Press(EditKey key, bool select = false)
    {
        if (Active)
            KeyPressed?.Invoke(key, select);
    }
}
