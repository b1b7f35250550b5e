using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// A rectangle that always fills the camera's view. Its size is in design units: see <see cref="AppOptions.MinCanvasSize"/>. The canvas and its
/// descendants are drawn together, in tree order.
/// </summary>
public sealed class UICanvas : UIRect
{
    internal UICanvas(App app, string name, SceneObject parent, string layer, int order) : base(app, name, parent)
    {
        SortingGroup = Add(new SortingGroup { SortingLayer = layer, SortingOrder = order });
        app.Scenes.Canvases.RemoveAll(static canvas => canvas.IsDestroyed);
        app.Scenes.Canvases.Add(this);
    }

    public SortingGroup SortingGroup { get; }

    public override Vector2 Size
    {
        get => App.Camera.CanvasSize;
        set => throw new InvalidOperationException("The size of a canvas can't be set, as it is always that of the view");
    }

    internal override Vector2 DesignSize => new(App.Options.DesignSize.Width, App.Options.DesignSize.Height);

    private Vector2 _lastSize;

    internal void OnViewChanged()
    {
        InvalidateMatrix();
        if (_lastSize == Size)
            return;
        _lastSize = Size;
        OnResized();
    }

    private protected override Vector2 ChildScale => new(App.Camera.ViewSize.Y / Size.Y);

    protected override Matrix3x2 CreateLocalMatrix() =>
        Matrix3x2.CreateScale(ChildScale) * Matrix3x2.CreateTranslation(App.Camera.Position);
}
