using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// A text in its object's rectangle; on an object without one it stands around the object's place. It may hold the tags of
/// <see cref="Markup"/>: what a player wrote has to go through <see cref="Markup.Escape"/>.
/// </summary>
public sealed class Label : Visual
{
    private string _text = "";
    private TextStyle _style = new();
    private Align _align = Align.Centre;
    private ShapedText? _shaped;
    private TextLayout? _layout;
    private TextPicture? _picture;
    private Vector2 _room;
    private int _fontsVersion;
    private long _drawnFrame;
    private SKMatrix _drawnAt;
    private bool _moving;

    public string Text { get => _text; set => Change(ref _text, value ?? "", reshape: true); }

    /// <summary>The text as a player reads it, without tags.</summary>
    public string PlainText => Markup.Plain(_text);

    /// <summary>All that decides how much room it takes, at once.</summary>
    public TextStyle Style { get => _style; set => Change(ref _style, value, reshape: true); }

    /// <summary>In units: capitals are 0.71 of it. Setting it ends an <see cref="AutoFit"/>.</summary>
    public float Size { get => _style.Size; set => Style = _style with { Size = value, MinSize = 0 }; }
    public Weight Weight { get => _style.Weight; set => Style = _style with { Weight = value }; }
    public bool Wrap { get => _style.Wrap; set => Style = _style with { Wrap = value }; }
    public float LineSpacing { get => _style.LineSpacing; set => Style = _style with { LineSpacing = value }; }
    public float LetterSpacing { get => _style.LetterSpacing; set => Style = _style with { LetterSpacing = value }; }
    public Align Align { get => _align; set => Change(ref _align, value); }
    public Outline? Outline { get; set; }
    public Shadow? Shadow { get; set; }

    /// <summary>In each line, from the top of its capitals to its baseline; multiplied by the label's colour.</summary>
    public Gradient? Gradient { get; set; }

    /// <summary>Takes the largest size between the two at which the text fits its rectangle.</summary>
    public Label AutoFit(float min, float max)
    {
        Style = _style with { Size = max, MinSize = min };
        return this;
    }

    /// <summary>The size that the text got in the end.</summary>
    public float FittedSize => Layout().FontSize;

    /// <summary>The room that the text takes now, on a hidden label too.</summary>
    public Vector2 Measure() => Layout().Size;

    /// <summary>The room that it would take if it were as wide as given.</summary>
    public Vector2 Measure(float width) => Measure(new Vector2(width, float.PositiveInfinity));

    /// <summary>The same for a rectangle of that size, which it may not need all of.</summary>
    public Vector2 Measure(Vector2 room) => new TextLayout(Shaped(), _style, room).Size;

    /// <summary>The line between two characters, in the object's own space.</summary>
    internal Box CaretAt(int index) => BoxFrom(Caret.Of(index), 0);

    /// <summary>What lies between two such lines: a box for each line of the text.</summary>
    internal IEnumerable<Box> BoxesOf(int first, int last) =>
        first == last ? [] : Caret.Between(first, last).Select(part => BoxFrom(part.Corner, part.Width));

    /// <summary>The place between two characters that is nearest to a point of the object's own space.</summary>
    internal int IndexAt(Vector2 local) => Caret.At(new Vector2(local.X - TextCorner.X, TextCorner.Y - local.Y));

    private Caret Caret => new(Layout(), Across, Bounds.Size.X);
    private Vector2 TextCorner => new(Bounds.Min.X, Bounds.Max.Y - Down * (Bounds.Size.Y - Layout().Size.Y));

    private Box BoxFrom(Vector2 corner, float width)
    {
        var min = TextCorner + new Vector2(corner.X, -corner.Y - Caret.Height);
        return new Box(min, min + new Vector2(width, Caret.Height));
    }

    public override Box Bounds
    {
        get
        {
            if (Object is UIRect rect)
                return rect.Bounds;
            var size = Measure();
            var min = new Vector2(-Across * size.X, (Down - 1) * size.Y);
            return new Box(min, min + size);
        }
    }

    /// <summary>0 at the left, 1 at the right.</summary>
    private float Across => _align.Part().X;

    /// <summary>0 at the top, 1 at the bottom.</summary>
    private float Down => _align.Part().Y;

    private void Change<T>(ref T field, T value, bool reshape = false)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Forget(reshape);
    }

    private void Forget(bool reshape)
    {
        if (reshape)
            _shaped = null;
        _layout = null;
        _picture?.Dispose();
        _picture = null;
        (Object as UIRect)?.ContentChanged();
    }

    /// <summary>Lays the text out anew, as it does by itself when the typefaces change.</summary>
    public void Refresh() => Forget(reshape: true);

    protected override void OnEnabled() => App.Fonts.Changed += Refresh;

    protected override void OnDisabled() => App.Fonts.Changed -= Refresh;

    protected override void OnDestroyed() => Refresh();

    private ShapedText Shaped()
    {
        if (_shaped is not null && _fontsVersion == App.Fonts.Version)
            return _shaped;
        _fontsVersion = App.Fonts.Version;
        _layout = null;
        return _shaped = App.Fonts.Shape(_text, _style);
    }

    private TextLayout Layout()
    {
        var shaped = Shaped();
        var room = Object is UIRect rect ? rect.Size : new Vector2(float.PositiveInfinity);
        if (_layout is not null && (room == _room || !_style.Wrap && _style.MinSize <= 0))
            return _layout;
        _room = room;
        _picture?.Dispose();
        _picture = null;
        return _layout = new TextLayout(shaped, _style, room);
    }

    protected internal override void Draw(Painter painter)
    {
        var layout = Layout();
        var picture = _picture ??= new TextPicture(layout, Across);
        var box = Bounds;
        var canvas = painter.Open();
        var start = new SKPoint(box.Min.X + Across * box.Size.X, -box.Max.Y + Down * (box.Size.Y - layout.Size.Y));
        canvas.Translate(start);
        var matrix = canvas.TotalMatrix;
        // A frame can be looked at more than once: it moves for all who look, or for none.
        if (App.Clock.Frame != _drawnFrame || matrix != _drawnAt)
            _moving = App.Clock.Frame == _drawnFrame + 1 && matrix != _drawnAt;
        (_drawnFrame, _drawnAt) = (App.Clock.Frame, matrix);
        painter.Note(matrix.TransX);
        painter.Note(matrix.TransY);
        var effects = new TextEffects(Outline, Shadow, Gradient);
        var place = picture.Reach(effects);
        place.Offset(start);
        painter.Touch(place);
        picture.Draw(painter, Color, effects, _moving ? null : matrix);
    }
}
