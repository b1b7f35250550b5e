using System.Globalization;
using System.Numerics;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

public enum TypingEndReason { Done, Cancelled, LostFocus }

/// <summary>A text field. A tap on it starts typing. Enter or a tap elsewhere ends typing, Escape cancels it, and Tab goes to the next field.</summary>
public sealed class InputField : Control
{
    private string _text = "", _textBeforeTyping = "";

    /// <summary>Index of the character after the caret. The selection lies between the caret and <see cref="_selectionAnchorIndex"/>.</summary>
    private int _caretIndex;

    /// <summary>Index at which the selection began. The same as <see cref="_caretIndex"/> if nothing is selected.</summary>
    private int _selectionAnchorIndex;

    /// <summary>Value of <see cref="Clock.ElapsedSeconds"/> when the caret last moved. The caret's blinking restarts at this time.</summary>
    private double _lastCaretMoveTime;

    /// <summary>Whether the last key was an Escape that was left to the input method. The next Escape then cancels typing.</summary>
    private bool _wasEscapeIgnored;
    private UIRect? _textArea;

    public InputField() => ControlFeedback = ControlFeedback.None with { Cursor = Cursor.Text };

    /// <summary>Text in the field, including characters that an input method is still composing.</summary>
    public string Text
    {
        get => Composition.Text is { Length: > 0 } composed ? GetEditedText(_caretIndex, _caretIndex, TruncateToLimits(composed)) : _text;
        set
        {
            if (IsTyping)
                App.TextInput.DiscardComposition();
            _text = Truncate(RemoveControlCharacters(value ?? ""), EffectiveMaxCharacters);
            Select(Math.Min(_selectionAnchorIndex, _text.Length), Math.Min(_caretIndex, _text.Length));
        }
    }

    /// <summary>Maximum number of characters. An emoji or a letter with its accents counts as one. 0 for no limit.</summary>
    public int MaxCharacters { get; set; }

    /// <summary>Maximum length of typed text in UTF-16 units, including all accents. Servers count the same way. 0 for no limit.</summary>
    public int MaxLength { get; set; }

    /// <summary>Function that removes or replaces typed characters which the field doesn't allow.</summary>
    public Func<string, string>? Filter { get; set; }

    /// <summary>Whether Enter inserts a line break. If false, Enter ends typing.</summary>
    public bool IsMultiline { get; init; }

    /// <summary>
    /// Whether the tap that starts typing selects the whole text, so that the player can replace it at once. The next tap places the caret.
    /// </summary>
    public bool SelectsAllOnFirstTap { get; set; }

    public Label Label { get; private set; } = null!;

    /// <summary>Text that is shown while the field is empty.</summary>
    public Label HintLabel { get; private set; } = null!;

    public Color SelectionColor { get; set; } = Color.FromHex("#4FA9D8").WithAlpha(0.4f);
    public bool IsTyping { get; private set; }

    public event Action? TypingBegan;

    /// <summary>Raised after each change by the player, including the return to the previous text by Escape, but not by setting <see cref="Text"/>.</summary>
    public event Action<string>? TextChanged;

    /// <summary>Raised when typing has ended. If it was cancelled, the previous text has already been restored.</summary>
    public event Action<TypingEndReason>? TypingEnded;

    /// <summary>Space between the edges of the field and its text.</summary>
    public Edges Padding
    {
        get;
        set
        {
            field = value;
            _textArea?.Fill(value);
        }
    } = new(30, 20);

    protected override void OnCreated()
    {
        Object.Add<TouchArea>();
        _textArea = Rect.AddRect("Room").Fill(Padding);
        _textArea.Add<Mask>();
        HintLabel = AddLabel("Hint");
        HintLabel.Color = Color.Black.WithAlpha(0.4f);
        Label = AddLabel("Text");
        Label.Color = Color.Black;
        Label.Object.Add(new CaretVisual(this));
        Select(0, 0);

        Label AddLabel(string name) => _textArea.AddRect(name).Fill().Add(new Label
        {
            Align = IsMultiline ? Align.TopLeft : Align.Left,
            WordWrap = IsMultiline,
        });
    }

    /// <summary>Gives the field the keyboard focus, optionally with all text selected.</summary>
    public void Focus(bool selectAll = false)
    {
        if (IsTyping)
            App.TextInput.CommitComposition();
        else
        {
            App.TextInput.Start(() => CaretBounds.Transform(Label.Object.WorldMatrix));
            IsTyping = true;
            _textBeforeTyping = _text;
            App.TextInput.TextTyped += Insert;
            App.TextInput.CompositionChanged += ShowComposition;
            App.TextInput.KeyPressed += HandleKey;
            App.TextInput.ActiveChanged += OnTextInputChanged;
            App.Pointer.Pressing += OnPointerDown;
            TypingBegan?.Invoke();
        }
        Select(selectAll ? 0 : _text.Length, _text.Length);
    }

    public void EndTyping(TypingEndReason reason)
    {
        if (IsTyping && reason != TypingEndReason.Cancelled)
            App.TextInput.CommitComposition();
        if (!IsTyping)
            return;
        var typedText = Text;
        IsTyping = false;
        App.TextInput.TextTyped -= Insert;
        App.TextInput.CompositionChanged -= ShowComposition;
        App.TextInput.KeyPressed -= HandleKey;
        App.TextInput.ActiveChanged -= OnTextInputChanged;
        App.Pointer.Pressing -= OnPointerDown;
        App.TextInput.Stop();
        if (reason == TypingEndReason.Cancelled)
            Text = _textBeforeTyping;
        Select(0, 0);
        if (Text != typedText)
            TextChanged?.Invoke(Text);
        TypingEnded?.Invoke(reason);
    }

    protected override void OnTapped()
    {
        if (SelectsAllOnFirstTap && !IsTyping)
        {
            Focus(selectAll: true);
            return;
        }
        if (IsTyping)
            App.TextInput.CommitComposition();
        // Find the tapped character before calling Focus, which scrolls a long text to its end.
        var index = FindCharacterBoundary(Label.GetCaretIndexAt(Label.Object.WorldToLocal(App.Pointer.WorldPosition)), 0);
        if (!IsTyping)
            Focus();
        Select(index, index);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        EndTyping(TypingEndReason.LostFocus);
    }

    /// <summary>Ends typing when another field starts to receive keyboard input.</summary>
    private void OnTextInputChanged()
    {
        if (!App.TextInput.Active)
            EndTyping(TypingEndReason.LostFocus);
    }

    private void OnPointerDown(SceneObject? hitObject)
    {
        for (var at = hitObject; at is not null; at = at.Parent)
            if (at == Object)
                return;
        EndTyping(TypingEndReason.LostFocus);
    }

    // Editing

    private (int First, int Last) Selection => (Math.Min(_selectionAnchorIndex, _caretIndex), Math.Max(_selectionAnchorIndex, _caretIndex));

    /// <summary>Text that an input method is composing, shown at the caret. During a composition, nothing is selected.</summary>
    private Composition Composition => IsTyping ? App.TextInput.Composition : Composition.None;

    private void ShowComposition()
    {
        _wasEscapeIgnored = false;
        var (first, last) = Selection;
        _text = GetEditedText(first, last, "");
        Select(first, first);
        TextChanged?.Invoke(Text);
    }

    private void Insert(string typedText)
    {
        var (first, last) = Selection;
        Replace(first, last, TruncateToLimits(typedText));
    }

    /// <summary>Returns the part of typed text that fits the limits. Text that is already in the field is never cut.</summary>
    private string TruncateToLimits(string typedText)
    {
        var (first, last) = Selection;
        var rest = _text.Remove(first, last - first);
        typedText = ApplyFilter(Truncate(RemoveControlCharacters(typedText), EffectiveMaxCharacters - new StringInfo(rest).LengthInTextElements));
        return MaxLength > 0 ? Accents.TruncateText(typedText, MaxLength - rest.Length) : typedText;
    }

    private string GetEditedText(int first, int last, string replacement) => ApplyFilter(_text.Remove(first, last - first).Insert(first, replacement));

    private string ApplyFilter(string text) => Filter?.Invoke(text) ?? text;

    private void Replace(int first, int last, string replacement)
    {
        if (first == last && replacement.Length == 0)
        {
            // The text hasn't changed, but the label may still show a composition that was too long for the field. Update the label.
            Select(first, last);
            return;
        }
        _text = GetEditedText(first, last, replacement);
        var caret = Math.Min(first + replacement.Length, _text.Length);
        Select(caret, caret);
        TextChanged?.Invoke(Text);
    }

    private void HandleKey(EditKey key, bool extendSelection)
    {
        // Some systems also report keys meant for the input method. Ignore them, except for a second Escape, in case the input method hangs.
        if (Composition.Text.Length > 0 && !(_wasEscapeIgnored && key == EditKey.Escape))
        {
            _wasEscapeIgnored = key == EditKey.Escape;
            return;
        }
        // In Hebrew and Arabic, the next character is on the left. The first letter of a line decides for the whole line, even if it mixes directions.
        if (key is EditKey.Left or EditKey.Right)
        {
            var (lineStart, lineEnd) = Label.GetRangeOfLineAt(_caretIndex);
            if (TextDirections.StartsRightToLeft(_text[lineStart..lineEnd]))
                key = key == EditKey.Left ? EditKey.Right : EditKey.Left;
        }
        var (first, last) = Selection;
        switch (key)
        {
            case EditKey.Enter when IsMultiline: Insert("\n"); break;
            case EditKey.Enter: EndTyping(TypingEndReason.Done); break;
            case EditKey.Escape: EndTyping(TypingEndReason.Cancelled); break;
            case EditKey.Backspace: Replace(first == last ? FindCharacterBoundary(first, -1) : first, last, ""); break;
            case EditKey.Delete: Replace(first, first == last ? FindCharacterBoundary(last, 1) : last, ""); break;
            case EditKey.Left: MoveCaret(extendSelection || first == last ? FindCharacterBoundary(_caretIndex, -1) : first); break;
            case EditKey.Right: MoveCaret(extendSelection || first == last ? FindCharacterBoundary(_caretIndex, 1) : last); break;
            case EditKey.Home: MoveCaret(FindCharacterBoundary(Label.GetRangeOfLineAt(_caretIndex).Start, 0)); break;
            case EditKey.End: MoveCaret(FindCharacterBoundary(Label.GetRangeOfLineAt(_caretIndex).End, 0)); break;
            case EditKey.Up: MoveCaret(GetIndexInAdjacentLine(1)); break;
            case EditKey.Down: MoveCaret(GetIndexInAdjacentLine(-1)); break;
            case EditKey.SelectAll: Select(0, _text.Length); break;
            case EditKey.Tab: FocusAdjacentField(extendSelection ? -1 : 1); break;
            case EditKey.Copy or EditKey.Cut when first < last:
                App.Device.CopyToClipboard(_text[first..last]);
                if (key == EditKey.Cut)
                    Replace(first, last, "");
                break;
        }

        void MoveCaret(int to) => Select(extendSelection ? _selectionAnchorIndex : to, to);
    }

    /// <summary>Gives the keyboard focus to the next or previous text field that the player can see and use. After the last field comes the first.</summary>
    /// <param name="direction">1 for the next field, -1 for the previous one.</param>
    private void FocusAdjacentField(int direction)
    {
        var root = Object;
        while (root.Parent is { } parent)
            root = parent;
        var fields = root.GetBehavioursInTree<InputField>();
        fields.RemoveAll(field => field != this && (!field.IsActiveAndEnabled || !field.IsUsable || App.Pointer.IsCovered(field.Object)));
        var index = (fields.IndexOf(this) + direction + fields.Count) % fields.Count;
        if (fields[index] != this)
            fields[index].Focus(selectAll: true);
    }

    /// <summary>Returns the index above or below the caret. Above the first line, this is the start of the text, and below the last line its end.</summary>
    /// <param name="direction">1 is up, -1 down.</param>
    private int GetIndexInAdjacentLine(int direction)
    {
        var caret = Label.GetCaretBounds(_caretIndex);
        var to = Label.GetCaretIndexAt(caret.Centre + new Vector2(0, direction * caret.Size.Y));
        var index = FindCharacterBoundary(to, 0);
        if (index != _caretIndex)
            return index;
        return direction > 0 ? 0 : _text.Length;
    }

    /// <summary>Finds the nearest index that doesn't split a character.</summary>
    /// <param name="direction">
    /// -1 searches before the index, 1 after it. 0 returns the index itself if it is valid, and otherwise searches before it.
    /// </param>
    private int FindCharacterBoundary(int index, int direction)
    {
        int[] places = [.. StringInfo.ParseCombiningCharacters(_text), _text.Length];
        return direction > 0 ? places.FirstOrDefault(position => position > index, _text.Length)
            : places.LastOrDefault(position => position < index || direction == 0 && position == index);
    }

    private void Select(int anchor, int caret)
    {
        _selectionAnchorIndex = anchor;
        _caretIndex = caret;
        if (Object is null)
            return;
        _lastCaretMoveTime = App.Clock.ElapsedSeconds;
        var shown = _text.Insert(caret, Composition.Text);
        Label.Text = Markup.EscapeTagsOnly(shown);
        HintLabel.Object.Active = shown.Length == 0;
        ScrollToCaret();
    }

    /// <summary>Scrolls a text that is larger than the field, so that the caret stays visible.</summary>
    private void ScrollToCaret()
    {
        var room = _textArea!.Size;
        var text = Label.Measure();
        var position = Label.Rect.AnchoredPosition;
        if (text.X <= room.X && text.Y <= room.Y || !IsTyping)
            position = Vector2.Zero;
        else
        {
            var caret = CaretBounds;
            var view = _textArea.Bounds;
            position += Vector2.Max(view.Min - caret.Min - position, Vector2.Zero) + Vector2.Min(view.Max - caret.Max - position, Vector2.Zero);
        }
        Label.Rect.AnchoredPosition = position;
    }

    private Box CaretBounds => Label.GetCaretBounds(_caretIndex + Composition.Caret);

    private string RemoveControlCharacters(string text)
    {
        var clean = new StringBuilder(text.Length);
        foreach (var c in text.ReplaceLineEndings("\n"))
        {
            var isAllowed = !char.IsControl(c) || c == '\n' && IsMultiline;
            clean.Append(isAllowed ? c : ' ');
        }
        return clean.ToString();
    }

    private int EffectiveMaxCharacters => MaxCharacters > 0 ? MaxCharacters : int.MaxValue;

    /// <summary>Returns the first characters of a text. An emoji or a letter with its accents counts as one, and is never split.</summary>
    private static string Truncate(string text, int limit)
    {
        var end = 0;
        for (var count = 0; count < limit && end < text.Length; count++)
            end += StringInfo.GetNextTextElementLength(text, end);
        return text[..end];
    }

    /// <summary>Draws the caret, the selection, and the line under text that an input method is composing.</summary>
    private sealed class CaretVisual(InputField field) : Visual
    {
        public override Box Bounds => Rect.Bounds;

        protected internal override void Draw(Painter painter)
        {
            if (!field.IsTyping)
                return;
            var (first, last) = field.Selection;
            foreach (var box in field.Label.GetTextBounds(first, last))
                painter.DrawBox(box.SkiaRect, field.SelectionColor);
            var composition = field.Composition;
            Underline(0, composition.Text.Length, 0.04f);
            if (composition.Caret - composition.SelectionStart < composition.Text.Length)
                Underline(composition.SelectionStart, composition.Caret, 0.09f);
            if (first < last || (App.Clock.ElapsedSeconds - field._lastCaretMoveTime) % 1 > 0.6)
                return;
            var caret = field.CaretBounds;
            painter.DrawBox(new Box(caret.Min - new Vector2(2, 0), caret.Max + new Vector2(2, 0)).SkiaRect, field.Label.Color);

            void Underline(int from, int to, float height)
            {
                foreach (var box in field.Label.GetTextBounds(field._caretIndex + from, field._caretIndex + to))
                    painter.DrawBox((box with { Max = new(box.Max.X, box.Min.Y + height * field.Label.FittedFontSize) }).SkiaRect, field.Label.Color);
            }
        }
    }
}
