namespace Morvane.Engine;

/// <summary>Keys for editing a text. Typed characters are sent by <see cref="TextInput.Type"/> instead.</summary>
public enum EditKey { Left, Right, Up, Down, Home, End, Backspace, Delete, Enter, Escape, SelectAll, Copy, Cut, Tab }

/// <param name="extendsSelection">
/// True if Shift is held, so that the key extends the selection instead of only moving the caret. Tab then goes to the previous field.
/// </param>
public delegate void EditKeyHandler(EditKey key, bool extendsSelection);

/// <summary>
/// Text that an input method (IME) is still composing. Input methods combine several keys into one character, e.g. for Japanese or Korean.
/// </summary>
/// <param name="SelectionStart">
/// Index in the text at which the selected clause starts. The input method suggests other characters for this clause. Equal to
/// <paramref name="Caret"/> if no clause is selected.
/// </param>
/// <param name="Caret">Index of the caret in the text. The selected clause ends there.</param>
public readonly record struct Composition(string Text, int SelectionStart, int Caret)
{
    public static Composition None { get; } = new("", 0, 0);
}

/// <summary>
/// Keyboard input for text fields. A field calls <see cref="Start"/> to receive input. The window (or a test) sends text and
/// keys with <see cref="Type"/>, <see cref="SetComposition"/> and <see cref="PressKey"/>. While a field receives input, Escape is sent to
/// the field, and doesn't act as the back key.
/// </summary>
public sealed class TextInput
{
    private Func<Box>? _getCaretArea;

    public bool Active { get; private set; }

    /// <summary>Current position of the caret in world space. The operating system shows the suggestions of an input method there.</summary>
    public Box CaretArea => _getCaretArea?.Invoke() ?? default;

    public Composition Composition { get; private set; } = Composition.None;

    /// <summary>Raised when typing begins or ends.</summary>
    public event Action? ActiveChanged;

    /// <summary>Raised when the input method changes the <see cref="Composition"/>.</summary>
    public event Action? CompositionChanged;

    /// <summary>Raised before a composition is committed. The window must now request any text that the input method hasn't sent yet.</summary>
    public event Action? CommittingComposition;

    /// <summary>
    /// Raised when the program commits or cancels a composition, but not when the input method does. The window must then make the input method discard
    /// its text.
    /// </summary>
    public event Action? CompositionDiscarded;

    /// <summary>Raised with text from the keyboard, an input method or the clipboard.</summary>
    public event Action<string>? TextTyped;

    /// <summary>Raised when an editing key is pressed.</summary>
    public event EditKeyHandler? KeyPressed;

    /// <summary>Starts text input for a field. If another field is active, its input ends first.</summary>
    /// <param name="getCaretArea">Returns the current area of the field's caret in world space.</param>
    public void Start(Func<Box> getCaretArea)
    {
        CommitComposition();
        Stop();
        Active = true;
        _getCaretArea = getCaretArea;
        ActiveChanged?.Invoke();
    }

    public void Stop()
    {
        if (!Active)
            return;
        Active = false;
        _getCaretArea = null;
        DiscardComposition();
        ActiveChanged?.Invoke();
    }

    /// <summary>Ends the composition, and inserts its text as if it had been typed.</summary>
    public void CommitComposition()
    {
        if (!Active)
            return;
        CommittingComposition?.Invoke();
        var remainingText = Composition.Text;
        DiscardComposition();
        Type(remainingText);
    }

    public void DiscardComposition()
    {
        if (Composition == Composition.None)
            return;
        Composition = Composition.None;
        CompositionDiscarded?.Invoke();
    }

    /// <summary>Inserts text as if it had been typed. Also used for text pasted from the clipboard.</summary>
    public void Type(string text)
    {
        if (Active && text.Length > 0)
            TextTyped?.Invoke(text);
    }

    /// <summary>
    /// Sets the text that the input method is composing. To commit the text, call <see cref="Type"/> with the final text, and this method with an
    /// empty one.
    /// </summary>
    public void SetComposition(string text, int? selectionStart = null, int? caret = null)
    {
        var end = Math.Clamp(caret ?? text.Length, 0, text.Length);
        var composition = new Composition(text, Math.Clamp(selectionStart ?? end, 0, end), end);
        if (!Active || composition == Composition)
            return;
        Composition = composition;
        CompositionChanged?.Invoke();
    }

    public void PressKey(EditKey key, bool extendsSelection = false)
    {
        if (Active)
            KeyPressed?.Invoke(key, extendsSelection);
    }
}
