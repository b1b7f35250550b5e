using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// A rectangle that always fills the camera's view. Its size is in design units: narrow windows always have the full width of
/// <see cref="AppOptions.Canvas"/>, wide windows its full height. The canvas and its descendants are drawn together, in tree order.
/// </summary>
public sealed class UICanvas : UIRect
{
    internal UICanvas(App app, string name, SceneObject parent, string layer, int order) : base(app, name, parent)
    {
        Group = Add(new SortingGroup { Layer = layer, Order = order });
        app.Scenes.Canvases.RemoveAll(static canvas => canvas.Destroyed);
        app.Scenes.Canvases.Add(this);
    }

    public SortingGroup Group { get; }

    public override Vector2 Size
    {
        get => App.Camera.CanvasSize;
        set => throw new InvalidOperationException("The size of a canvas can't be set, as it is always that of the view");
    }

    internal override Vector2 DesignSize => new(App.Options.Design.Width, App.Options.Design.Height);

    private Vector2 _lastSize;

    internal void ViewChanged()
    {
        Invalidate();
        if (_lastSize == Size)
            return;
        _lastSize = Size;
        Resized();
    }

    private protected override Vector2 InnerScale => new(App.Camera.ViewSize.Y / Size.Y);

    protected override Matrix3x2 LocalMatrix() =>
        Matrix3x2.CreateScale(InnerScale) * Matrix3x2.CreateTranslation(App.Camera.Position);
}
