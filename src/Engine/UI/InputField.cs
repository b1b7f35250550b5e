using System.Globalization;
using System.Numerics;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

public enum TypingEnd { Done, Cancelled, LostFocus }

/// <summary>A text field. A tap on it starts typing. Enter or a tap elsewhere ends typing, and Escape cancels it.</summary>
public sealed class InputField : Control
{
    private string _text = "", _before = "";

    /// <summary>Index of the caret, and of the other end of the selection.</summary>
    private int _caret, _anchor;
    private double _moved;

    /// <summary>True if Escape was pressed and the input method is still composing text. Another Escape cancels typing.</summary>
    private bool _escaped;
    private UIRect? _room;

    public InputField() => Feel = Feel.None with { Cursor = Cursor.Text };

    /// <summary>Text in the field, including characters that an input method is still composing.</summary>
    public string Text
    {
        get => Composition.Text is { Length: > 0 } composed ? With(_caret, _caret, Fitting(composed)) : _text;
        set
        {
            if (Typing)
                App.TextInput.Forget();
            _text = Cut(Clean(value ?? ""), Limit);
            Select(Math.Min(_anchor, _text.Length), Math.Min(_caret, _text.Length));
        }
    }

    /// <summary>Maximum number of characters. An emoji or a letter with its accents counts as one. 0 for no limit.</summary>
    public int CharacterLimit { get; set; }

    /// <summary>Maximum length of typed text in UTF-16 units, including all accents. Servers count in the same way. 0 for no limit.</summary>
    public int LengthLimit { get; set; }

    /// <summary>Function that removes or replaces typed characters which the field doesn't allow.</summary>
    public Func<string, string>? Filter { get; set; }

    /// <summary>Whether Enter begins a new line instead of ending typing.</summary>
    public bool ManyLines { get; init; }

    public Label Label { get; private set; } = null!;

    /// <summary>Text that is shown while the field is empty.</summary>
    public Label Hint { get; private set; } = null!;

    public Color SelectionColor { get; set; } = Color.Hex("#4FA9D8").WithAlpha(0.4f);
    public bool Typing { get; private set; }

    public event Action? TypingBegan;

    /// <summary>Raised after each change by the player, but not by setting <see cref="Text"/>.</summary>
    public event Action<string>? Changed;

    /// <summary>Raised when typing has ended. If it was cancelled, the former text has already been restored.</summary>
    public event Action<TypingEnd>? TypingEnded;

    /// <summary>Space between the edges of the field and its text.</summary>
    public Edges Margin
    {
        get;
        set
        {
            field = value;
            _room?.Fill(value);
        }
    } = new(30, 20);

    protected override void OnCreated()
    {
        Object.Add<TouchArea>();
        _room = Rect.AddRect("Room").Fill(Margin);
        _room.Add<Mask>();
        Hint = AddLabel("Hint");
        Hint.Color = Color.Black.WithAlpha(0.4f);
        Label = AddLabel("Text");
        Label.Color = Color.Black;
        Label.Object.Add(new Marks(this));
        Select(0, 0);

        Label AddLabel(string name) => _room.AddRect(name).Fill().Add(new Label
        {
            Align = ManyLines ? Align.TopLeft : Align.Left,
            Wrap = ManyLines,
        });
    }

    /// <summary>Starts typing, optionally with all text selected.</summary>
    public void Focus(bool selectAll = false)
    {
        if (Typing)
            App.TextInput.Finish();
        else
        {
            App.TextInput.Start(() => ShownCaret.Transform(Label.Object.ToWorld));
            Typing = true;
            _before = _text;
            App.TextInput.Typed += Insert;
            App.TextInput.Composed += ShowComposition;
            App.TextInput.KeyPressed += PressKey;
            App.TextInput.Changed += FollowInput;
            App.Pointer.Pressing += FollowPointer;
            TypingBegan?.Invoke();
        }
        Select(selectAll ? 0 : _text.Length, _text.Length);
    }

    public void End(TypingEnd how)
    {
        if (Typing && how != TypingEnd.Cancelled)
            App.TextInput.Finish();
        if (!Typing)
            return;
        Typing = false;
        App.TextInput.Typed -= Insert;
        App.TextInput.Composed -= ShowComposition;
        App.TextInput.KeyPressed -= PressKey;
        App.TextInput.Changed -= FollowInput;
        App.Pointer.Pressing -= FollowPointer;
        App.TextInput.Stop();
        if (how == TypingEnd.Cancelled)
            Text = _before;
        Select(0, 0);
        TypingEnded?.Invoke(how);
    }

    protected override void Use()
    {
        if (Typing)
            App.TextInput.Finish();
        // Find the tapped character first, because Focus scrolls a long text to its end.
        var index = Boundary(Label.IndexAt(Label.Object.ToLocal(App.Pointer.World)), 0);
        if (!Typing)
            Focus();
        Select(index, index);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        End(TypingEnd.LostFocus);
    }

    /// <summary>Ends typing when another field starts to receive keyboard input.</summary>
    private void FollowInput()
    {
        if (!App.TextInput.Active)
            End(TypingEnd.LostFocus);
    }

    private void FollowPointer(SceneObject? hit)
    {
        for (var at = hit; at is not null; at = at.Parent)
            if (at == Object)
                return;
        End(TypingEnd.LostFocus);
    }

    // Editing

    private (int First, int Last) Selected => (Math.Min(_anchor, _caret), Math.Max(_anchor, _caret));

    /// <summary>Unfinished text of an input method, shown at the caret. While there is any, nothing is selected.</summary>
    private Composition Composition => Typing ? App.TextInput.Composition : Composition.None;

    private void ShowComposition()
    {
        _escaped = false;
        var (first, last) = Selected;
        _text = With(first, last, "");
        Select(first, first);
        Changed?.Invoke(Text);
    }

    private void Insert(string typed)
    {
        var (first, last) = Selected;
        Replace(first, last, Fitting(typed));
    }

    /// <summary>Returns the part of typed text that fits the limits. Text that is already in the field is never cut.</summary>
    private string Fitting(string typed)
    {
        var (first, last) = Selected;
        var rest = _text.Remove(first, last - first);
        typed = Filtered(Cut(Clean(typed), Limit - new StringInfo(rest).LengthInTextElements));
        return LengthLimit > 0 ? Accents.Cut(typed, LengthLimit - rest.Length) : typed;
    }

    private string With(int first, int last, string by) => Filtered(_text.Remove(first, last - first).Insert(first, by));

    private string Filtered(string text) => Filter?.Invoke(text) ?? text;

    private void Replace(int first, int last, string by)
    {
        if (first == last && by.Length == 0)
        {
            // Nothing has changed, but the label may still show a composition that didn't fit. Update it.
            Select(first, last);
            return;
        }
        _text = With(first, last, by);
        var caret = Math.Min(first + by.Length, _text.Length);
        Select(caret, caret);
        Changed?.Invoke(Text);
    }

    private void PressKey(EditKey key, bool select)
    {
        // Some systems also report keys meant for the input method. Ignore them, except a second Escape, as the input method may hang.
        if (Composition.Text.Length > 0 && !(_escaped && key == EditKey.Escape))
        {
            _escaped = key == EditKey.Escape;
            return;
        }
        var (first, last) = Selected;
        switch (key)
        {
            case EditKey.Enter when ManyLines: Insert("\n"); break;
            case EditKey.Enter: End(TypingEnd.Done); break;
            case EditKey.Escape: End(TypingEnd.Cancelled); break;
            case EditKey.Backspace: Replace(first == last ? Boundary(first, -1) : first, last, ""); break;
            case EditKey.Delete: Replace(first, first == last ? Boundary(last, 1) : last, ""); break;
            case EditKey.Left: Go(select || first == last ? Boundary(_caret, -1) : first); break;
            case EditKey.Right: Go(select || first == last ? Boundary(_caret, 1) : last); break;
            case EditKey.Home: Go(LineEnd(-1)); break;
            case EditKey.End: Go(LineEnd(1)); break;
            case EditKey.Up: Go(Vertical(1)); break;
            case EditKey.Down: Go(Vertical(-1)); break;
            case EditKey.SelectAll: Select(0, _text.Length); break;
            case EditKey.Copy or EditKey.Cut when first < last:
                App.Device.CopyText(_text[first..last]);
                if (key == EditKey.Cut)
                    Replace(first, last, "");
                break;
        }

        void Go(int to) => Select(select ? _anchor : to, to);
    }

    private int LineEnd(int way)
    {
        var caret = Label.CaretAt(_caret).Centre;
        return Boundary(Label.IndexAt(caret with { X = way * float.MaxValue }), 0);
    }

    private int Vertical(int way)
    {
        var caret = Label.CaretAt(_caret);
        var to = Label.IndexAt(caret.Centre + new Vector2(0, way * caret.Size.Y));
        return Boundary(to, 0) is var index && index == _caret ? (way > 0 ? 0 : _text.Length) : index;
    }

    /// <summary>Nearest index that doesn't split a character: before the given one (-1), after it (1), or at or before it (0).</summary>
    private int Boundary(int index, int way)
    {
        int[] places = [.. StringInfo.ParseCombiningCharacters(_text), _text.Length];
        return way > 0 ? places.FirstOrDefault(place => place > index, _text.Length)
            : places.LastOrDefault(place => place < index || way == 0 && place == index);
    }

    private void Select(int anchor, int caret)
    {
        (_anchor, _caret) = (anchor, caret);
        if (Object is null)
            return;
        _moved = App.Clock.Seconds;
        var shown = _text.Insert(caret, Composition.Text);
        Label.Text = Markup.Literal(shown);
        Hint.Object.Active = shown.Length == 0;
        KeepInView();
    }

    /// <summary>Scrolls a text that is larger than the field, so that the caret stays visible.</summary>
    private void KeepInView()
    {
        var (room, text) = (_room!.Size, Label.Measure());
        var place = Label.Rect.AnchoredPosition;
        if (text.X <= room.X && text.Y <= room.Y || !Typing)
            place = Vector2.Zero;
        else
        {
            var (caret, view) = (ShownCaret, _room.Bounds);
            place += Vector2.Max(view.Min - caret.Min - place, Vector2.Zero) + Vector2.Min(view.Max - caret.Max - place, Vector2.Zero);
        }
        Label.Rect.AnchoredPosition = place;
    }

    private Box ShownCaret => Label.CaretAt(_caret + Composition.Caret);

    private string Clean(string text)
    {
        var clean = new StringBuilder(text.Length);
        foreach (var c in text.ReplaceLineEndings("\n"))
            clean.Append(c == '\n' && ManyLines ? c : char.IsControl(c) ? ' ' : c);
        return clean.ToString();
    }

    private int Limit => CharacterLimit > 0 ? CharacterLimit : int.MaxValue;

    /// <summary>Returns the first characters of a text. An emoji or a letter with its accents counts as one, and is never split.</summary>
    private static string Cut(string text, int limit)
    {
        var end = 0;
        for (var count = 0; count < limit && end < text.Length; count++)
            end += StringInfo.GetNextTextElementLength(text, end);
        return text[..end];
    }

    /// <summary>Draws the caret, the selection, and the line under text that an input method is composing.</summary>
    private sealed class Marks(InputField field) : Visual
    {
        public override Box Bounds => Rect.Bounds;

        protected internal override void Draw(Painter painter)
        {
            if (!field.Typing)
                return;
            var (first, last) = field.Selected;
            foreach (var box in field.Label.BoxesOf(first, last))
                painter.DrawBox(box.Drawn, field.SelectionColor);
            var composition = field.Composition;
            Underline(0, composition.Text.Length, 0.04f);
            if (composition.Caret - composition.First < composition.Text.Length)
                Underline(composition.First, composition.Caret, 0.09f);
            if (first < last || (App.Clock.Seconds - field._moved) % 1 > 0.6)
                return;
            var caret = field.ShownCaret;
            painter.DrawBox(new Box(caret.Min - new Vector2(2, 0), caret.Max + new Vector2(2, 0)).Drawn, field.Label.Color);

            void Underline(int from, int to, float height)
            {
                foreach (var box in field.Label.BoxesOf(field._caret + from, field._caret + to))
                    painter.DrawBox((box with { Max = new(box.Max.X, box.Min.Y + height * field.Label.FittedSize) }).Drawn, field.Label.Color);
            }
        }
    }
}
