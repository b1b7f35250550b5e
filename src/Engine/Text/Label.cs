using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Shows a text in its object's rectangle, or around the object's position if the object isn't a rectangle. The text can contain
/// <see cref="Markup"/> tags, so anything written by players must go through <see cref="Markup.Escape"/>.
/// </summary>
public sealed class Label : Visual
{
    private string _text = "";
    private TextStyle _style = new();
    private Align _align = Align.Centre;
    private ShapedText? _shapedText;
    private TextLayout? _layout;
    private TextPicture? _picture;
    private Vector2 _availableSize;
    private int _fontsVersion;
    private long _lastDrawnFrame;
    private SKMatrix _lastDrawnMatrix;

    /// <summary>Whether the text has moved on the screen since the last frame.</summary>
    private bool _isMoving;

    public string Text { get => _text; set => SetField(ref _text, value ?? "", mustReshape: true); }

    /// <summary>The text as a player reads it, without tags.</summary>
    public string PlainText => Markup.RemoveTags(_text);

    /// <summary>Settings that affect the size of the text.</summary>
    public TextStyle Style { get => _style; set => SetField(ref _style, value, mustReshape: true); }

    /// <summary>Font size in local space. The height of capital letters is 0.71 times this size. Setting this ends <see cref="AutoFit"/>.</summary>
    public float FontSize { get => _style.FontSize; set => Style = _style with { FontSize = value, MinFontSize = 0 }; }
    public FontWeight Weight { get => _style.Weight; set => Style = _style with { Weight = value }; }
    public bool WordWrap { get => _style.WordWrap; set => Style = _style with { WordWrap = value }; }
    public float LineSpacing { get => _style.LineSpacing; set => Style = _style with { LineSpacing = value }; }
    public float LetterSpacing { get => _style.LetterSpacing; set => Style = _style with { LetterSpacing = value }; }
    public Align Align { get => _align; set => SetField(ref _align, value); }
    public Outline? Outline { get; set; }
    public Shadow? Shadow { get; set; }

    /// <summary>Gradient from the top of the capital letters to the baseline, repeated for each line. Multiplied by the label's colour.</summary>
    public Gradient? Gradient { get; set; }

    /// <summary>Uses the largest font size in this range at which the text fits its rectangle.</summary>
    public Label AutoFit(float minFontSize, float maxFontSize)
    {
        Style = _style with { FontSize = maxFontSize, MinFontSize = minFontSize };
        return this;
    }

    /// <summary>Actual font size after <see cref="AutoFit"/>.</summary>
    public float FittedFontSize => GetLayout().FontSize;

    /// <summary>Current size of the text. Also works for hidden labels.</summary>
    public Vector2 Measure() => GetLayout().Size;

    /// <summary>Returns the size that the text would have if it were wrapped at <paramref name="width"/>.</summary>
    public Vector2 Measure(float width) => Measure(new Vector2(width, float.PositiveInfinity));

    /// <summary>Returns the size that the text would have in a rectangle of the size <paramref name="availableSize"/>.</summary>
    public Vector2 Measure(Vector2 availableSize) => new TextLayout(GetShapedText(), _style, availableSize).Size;

    /// <summary>Box of the caret before a character, in local space.</summary>
    internal Box GetCaretBounds(int index) => GetLocalLineBox(CaretMap.GetCaretPosition(index), 0);

    /// <summary>Boxes around the text between two indices: one per line, or several if the line contains right-to-left text.</summary>
    internal IEnumerable<Box> GetTextBounds(int startIndex, int endIndex) =>
        startIndex == endIndex ? [] : CaretMap.GetTextAreas(startIndex, endIndex).Select(area => GetLocalLineBox(area.TopLeft, area.Width));

    /// <summary>Index of the caret position nearest to a point in local space.</summary>
    internal int GetCaretIndexAt(Vector2 localPosition) =>
        CaretMap.GetCaretIndexAt(new Vector2(localPosition.X - TextTopLeft.X, TextTopLeft.Y - localPosition.Y));

    /// <summary>Returns the caret indices at the start and the end of a line.</summary>
    /// <param name="caretIndex">Any caret index on the line.</param>
    internal (int Start, int End) GetRangeOfLineAt(int caretIndex) => CaretMap.GetRangeOfLineAt(caretIndex);

    private CaretMap CaretMap => new(GetLayout(), HorizontalAlignment, Bounds.Size.X);
    private Vector2 TextTopLeft => new(Bounds.Min.X, Bounds.Max.Y - VerticalAlignment * (Bounds.Size.Y - GetLayout().Size.Y));

    private Box GetLocalLineBox(Vector2 topLeft, float width)
    {
        var min = TextTopLeft + new Vector2(topLeft.X, -topLeft.Y - CaretMap.CaretHeight);
        return new Box(min, min + new Vector2(width, CaretMap.CaretHeight));
    }

    public override Box Bounds
    {
        get
        {
            if (Object is UIRect rect)
                return rect.Bounds;
            var size = Measure();
            var min = new Vector2(-HorizontalAlignment * size.X, (VerticalAlignment - 1) * size.Y);
            return new Box(min, min + size);
        }
    }

    /// <summary>Horizontal alignment: 0 is left, 1 right.</summary>
    private float HorizontalAlignment => _align.ToRelativePosition().X;

    /// <summary>Vertical alignment: 0 is top, 1 bottom.</summary>
    private float VerticalAlignment => _align.ToRelativePosition().Y;

    private void SetField<T>(ref T field, T value, bool mustReshape = false)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Invalidate(mustReshape);
    }

    private void Invalidate(bool mustReshape)
    {
        if (mustReshape)
            _shapedText = null;
        _layout = null;
        _picture?.Dispose();
        _picture = null;
        (Object as UIRect)?.OnContentChanged();
    }

    /// <summary>Lays out the text again. Called automatically when typefaces change.</summary>
    public void Refresh() => Invalidate(mustReshape: true);

    protected override void OnEnabled() => App.Fonts.Changed += Refresh;

    protected override void OnDisabled() => App.Fonts.Changed -= Refresh;

    protected override void OnDestroyed() => Refresh();

    private ShapedText GetShapedText()
    {
        if (_shapedText is not null && _fontsVersion == App.Fonts.Version)
            return _shapedText;
        _fontsVersion = App.Fonts.Version;
        _layout = null;
        return _shapedText = App.Fonts.Shape(_text, _style);
    }

    private TextLayout GetLayout()
    {
        var shapedText = GetShapedText();
        var availableSize = Object is UIRect rect ? rect.Size : new Vector2(float.PositiveInfinity);
        if (_layout is not null && (availableSize == _availableSize || !_style.WordWrap && _style.MinFontSize <= 0))
            return _layout;
        _availableSize = availableSize;
        _picture?.Dispose();
        _picture = null;
        return _layout = new TextLayout(shapedText, _style, availableSize);
    }

    protected internal override void Draw(Painter painter)
    {
        var layout = GetLayout();
        var picture = _picture ??= new TextPicture(layout, HorizontalAlignment);
        var box = Bounds;
        var canvas = painter.OpenCanvas();
        var start = new SKPoint(box.Min.X + HorizontalAlignment * box.Size.X, -box.Max.Y + VerticalAlignment * (box.Size.Y - layout.Size.Y));
        canvas.Translate(start);
        var matrix = canvas.TotalMatrix;
        // Decide only once per frame whether the text is moving: a frame can be drawn several times, and must look the same each time.
        if (App.Clock.FrameCount != _lastDrawnFrame || matrix != _lastDrawnMatrix)
            _isMoving = App.Clock.FrameCount == _lastDrawnFrame + 1 && matrix != _lastDrawnMatrix;
        _lastDrawnFrame = App.Clock.FrameCount;
        _lastDrawnMatrix = matrix;
        painter.AddToHash(matrix.TransX);
        painter.AddToHash(matrix.TransY);
        var effects = new TextEffects(Outline, Shadow, Gradient);
        var place = picture.GetBounds(effects);
        place.Offset(start);
        painter.AddDrawnArea(place);
        picture.Draw(painter, Color, effects, _isMoving ? null : matrix);
    }
}
