using System.Numerics;

namespace Morvane.Engine.Tests;

public class PointerTests
{
    private sealed class Diary(string name, List<string> lines) : Behaviour, IPointerTarget
    {
        public void Press(in Touch touch) => lines.Add(name + " press");
        public void Release(in Touch touch) => lines.Add(name + (touch.Cancelled ? " cancel" : " release"));
        public void Tap(in Touch touch) => lines.Add(name + " tap");
        public void Enter(in Touch touch) => lines.Add(name + " enter");
        public void Exit(in Touch touch) => lines.Add(name + " exit");
    }

    private static SceneObject Place(App app, string name, float x, int order, List<string> lines)
    {
        var thing = app.Scenes.Active!.Add(name);
        thing.Position = new Vector2(x, 0);
        thing.Add(new TouchArea { Area = Box.Around(Vector2.Zero, Vector2.One), Order = order });
        thing.Add(new Diary(name, lines));
        return thing;
    }

    [Fact]
    public void The_topmost_thing_takes_the_press_and_keeps_its_release()
    {
        using var app = TestApp.Start();
        var lines = new List<string>();
        Place(app, "low", 0, 0, lines);
        Place(app, "high", 0.5f, 1, lines);
        app.Pointer.Press(app.Camera.WorldToScreen(new Vector2(0.2f, 0)));
        app.Pointer.Move(app.Camera.WorldToScreen(new Vector2(-0.4f, 0)));
        app.Pointer.Release(app.Camera.WorldToScreen(new Vector2(-0.4f, 0)));
        Assert.Equal(["high enter", "high press", "high exit", "low enter", "high release", "low exit"], lines);
        lines.Clear();
        app.Pointer.Press(app.Camera.WorldToScreen(new Vector2(-0.4f, 0)));
        app.Pointer.Release(app.Camera.WorldToScreen(new Vector2(-0.3f, 0)));
        Assert.Equal(["low enter", "low press", "low release", "low tap", "low exit"], lines);
    }

    [Fact]
    public void A_hovering_pointer_touches_nothing()
    {
        using var app = TestApp.Start();
        var lines = new List<string>();
        Place(app, "thing", 0, 0, lines);
        app.Pointer.Move(app.Camera.WorldToScreen(Vector2.Zero));
        Assert.Empty(lines);
    }

    [Fact]
    public void What_is_shrunk_to_nothing_covers_nothing()
    {
        using var app = TestApp.Start();
        var lines = new List<string>();
        Place(app, "low", 0, 0, lines);
        Place(app, "high", 3, 1, lines).LocalScale = Vector2.Zero;
        app.Pointer.Press(app.Camera.WorldToScreen(Vector2.Zero));
        Assert.Equal(["low enter", "low press"], lines);
    }

    private sealed class Fleeting : Behaviour, IPointerTarget
    {
        public void Press(in Touch touch) => Destroy();
    }

    [Fact]
    public void A_press_reaches_the_neighbour_of_what_it_destroys()
    {
        using var app = TestApp.Start();
        var lines = new List<string>();
        var thing = app.Scenes.Active!.Add("thing");
        thing.Add(new TouchArea { Area = Box.Around(Vector2.Zero, Vector2.One) });
        thing.Add(new Fleeting());
        thing.Add(new Diary("neighbour", lines));
        app.Pointer.Press(app.Camera.WorldToScreen(Vector2.Zero));
        Assert.Equal(["neighbour enter", "neighbour press"], lines);
    }
}
