using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// A rectangle that always fills the camera's view, measured in the design's units: as wide as the design on narrow
/// windows, as high on broad ones. It and all below it are drawn together, in tree order.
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
        set => throw new InvalidOperationException("A canvas has the size of the view");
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
