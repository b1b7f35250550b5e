/*
 * Checks scenes and their objects in a simulated app: the order of callbacks, transforms, canvas
 * layout, loading and drawing. Each test starts its own app and moves time on with Step or Run, so
 * no state passes between tests. The nested behaviours and the visual either write to a list that
 * the test owns or throw, and the tests collect what the app reports through its Failed event.
 */
using System.Numerics;

namespace Morvane.Engine.Tests;

public class SceneTests
{
    /// <summary>
    /// Writes to a list owned by the test, so the entries can still be read after the behaviour is
    /// destroyed.
    /// </summary>
    private sealed class CallbackLog(List<string> lines) : Behaviour, IUpdate
    {
        protected override void OnCreated() => lines.Add("created");
        protected override void OnEnabled() => lines.Add("enabled");
        protected override void OnStart() => lines.Add("start");
        protected override void OnDisabled() => lines.Add("disabled");
        protected override void OnDestroyed() => lines.Add("destroyed");
        public void Update(float seconds) => lines.Add("update");
    }

    [Fact]
    public void The_callbacks_of_a_behaviour_are_called_in_order()
    {
        using var app = TestApp.Start();
        var thing = app.Scenes.Active!.AddObject("thing");
        var lines = new List<string>();
        var log = thing.Add(new CallbackLog(lines));
        app.Step(0.01f);
        thing.Active = false;
        app.Step(0.01f);
        thing.Active = true;
        app.Step(0.01f);
        thing.Destroy();
        app.Step(0.01f);
        // The first step gives start and update. The step while the object is inactive adds
        // nothing. Activating it again gives a second enabled but no second start, and destroying
        // it gives disabled before destroyed.
        Assert.Equal(["created", "enabled", "start", "update", "disabled", "enabled", "update", "disabled", "destroyed"], lines);
        Assert.False(log.IsAlive());
        Assert.False(thing.IsAlive());
    }

    [Fact]
    public void An_exception_in_an_update_is_reported_and_other_behaviours_are_updated()
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        var lines = new List<string>();
        app.Scenes.Active!.AddObject("bad").Add(new Failing());
        // If the good behaviour is updated after the failing one, an exception that broke off the
        // frame would leave this list without an update.
        app.Scenes.Active!.AddObject("good").Add(new CallbackLog(lines));
        app.Step(0.01f);
        Assert.Single(errors);
        Assert.Contains("update", lines);
    }

    private sealed class Failing : Behaviour, IUpdate
    {
        public void Update(float seconds) => throw new InvalidOperationException();
    }

    [Fact]
    public void An_object_keeps_its_position_rotation_and_scale_when_its_parent_changes()
    {
        using var app = TestApp.Start();
        var scene = app.Scenes.Active!;
        var turned = scene.AddObject("turned");
        turned.Position = new Vector2(3, 4);
        turned.LocalRotation = 90;
        turned.LocalScale = new Vector2(2);
        var thing = scene.AddObject("thing");
        thing.Position = new Vector2(-1, 2);
        thing.SetParent(turned);
        // The world transform stays, so the local one has to make up for the parent: a scale of 1
        // under a parent scaled by 2 becomes 0.5, and a rotation of 0 under one of 90 becomes -90.
        Assert.Equal(-1, thing.Position.X, 4);
        Assert.Equal(2, thing.Position.Y, 4);
        Assert.Equal(0.5f, thing.LocalScale.X, 4);
        Assert.Equal(-90, thing.LocalRotation, 4);

        thing.SetParent(scene.AddCanvas("canvas", "UI"));
        Assert.Equal(1, thing.Scale.X, 4);
        // Measures a transformed unit vector, so the mapping itself is checked and not just the
        // Scale property.
        Assert.Equal(1, Vector2.Distance(thing.LocalToWorld(Vector2.Zero), thing.LocalToWorld(Vector2.UnitX)), 4);
    }

    /// <summary>
    /// The canvas keeps the aspect ratio of the screen but not its size: 621 x 1344 is doubled, and
    /// 900 x 1200 is multiplied by 1.84.
    /// </summary>
    [Theory]
    [InlineData(621, 1344, 1242, 2688)]
    [InlineData(900, 1200, 1656, 2208)]
    public void Canvases_fill_the_view_at_every_aspect_ratio(int width, int height, float canvasWidth, float canvasHeight)
    {
        using var app = TestApp.Start(width, height);
        var scene = app.Scenes.Active!;
        var corner = scene.AddCanvas("canvas", "UI").AddRect("corner");
        // With both anchors at (1, 1), the rect sits at the maximum corner of the canvas and so
        // has to coincide with the maximum of the camera's view.
        corner.AnchorMin = corner.AnchorMax = Vector2.One;
        var stone = scene.AddObject("stone");
        stone.Position = new Vector2(1, 1);
        Assert.Equal(new Vector2(canvasWidth, canvasHeight), ((UIRect)corner.Parent!).Size);
        Assert.Equal(app.Camera.ViewBounds.Max.X, corner.Position.X, 3);

        // No frame runs between these changes and the checks, so the corner has to follow the
        // camera as soon as its position is read. The stone belongs to the world and stays where
        // it is.
        app.Camera.ScreenSize = new Vector2(width * 2, height);
        app.Camera.HalfHeight = 7;
        Assert.Equal(app.Camera.ViewBounds.Max.X, corner.Position.X, 3);
        Assert.Equal(app.Camera.ViewBounds.Max.Y, corner.Position.Y, 3);
        Assert.Equal(new Vector2(1, 1), stone.Position);
    }

    [Fact]
    public void Loading_a_scene_stops_at_90_percent_until_it_may_be_activated()
    {
        using var app = TestApp.Start();
        app.Scenes.Register("Level", scene => scene.AddObject("board"));
        var load = app.Scenes.LoadAsync("Level", SceneLoadMode.Additive);
        load.Activate = false;
        app.Run(0.1f);
        // Frames have passed, but without permission to activate, the progress is held at 0.9 and
        // the scene doesn't count as loaded.
        Assert.Equal(0.9f, load.Progress);
        Assert.False(app.Scenes.IsLoaded("Level"));
        load.Activate = true;
        app.Run(0.1f);
        // The load is additive, so the scene that was there before stays loaded.
        Assert.True(load.IsDone && app.Scenes.IsLoaded("Level") && app.Scenes.IsLoaded("Stage"));
    }

    [Fact]
    public void Loading_a_scene_cancels_those_that_are_still_loading()
    {
        using var app = TestApp.Start();
        app.Scenes.Register("Level", _ => { });
        var load = app.Scenes.LoadAsync("Level", SceneLoadMode.Additive);
        app.Scenes.Load("Stage");
        app.Run(0.1f);
        // IsDone means that the loading has ended, not that it succeeded: the cancelled scene is
        // done but not loaded.
        Assert.Equal((true, false), (load.IsDone, app.Scenes.IsLoaded("Level")));
    }

    [Fact]
    public void An_exception_while_loading_a_scene_is_reported_and_ends_the_loading()
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        app.Scenes.Register("Level", _ => throw new InvalidOperationException());
        var load = app.Scenes.LoadAsync("Level", SceneLoadMode.Additive);
        app.Run(0.1f);
        Assert.Single(errors);
        // A failed load has to be done as well, or code that waits for it would wait forever.
        Assert.True(load.IsDone);
    }

    [Fact]
    public void Canvases_of_unloaded_scenes_are_removed()
    {
        using var app = TestApp.Start();
        app.Scenes.Register("Level", scene => scene.AddCanvas("canvas", "UI"));
        // The loads follow each other without a frame between them, so the canvas of each replaced
        // scene has to be gone without the help of a step.
        for (var i = 0; i < 10; i++)
            app.Scenes.Load("Level");
        Assert.Single(app.Scenes.Canvases);
    }

    private sealed class Broken : Visual
    {
        public override Box Bounds => default;
        protected internal override void Draw(Painter painter) => throw new InvalidOperationException();
    }

    [Fact]
    public void A_visual_that_throws_is_skipped_and_reported_once()
    {
        using var app = TestApp.Start(10, 10);
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        var canvas = app.Scenes.Active!.AddCanvas("canvas", "UI");
        canvas.AddRect("broken").Add(new Broken());
        // Added after the broken visual and filling the canvas, so the pixel in the middle is
        // white only if drawing goes on after the exception.
        canvas.AddBox(Color.White).Fill();
        using var first = app.RenderToImage();
        using var second = app.RenderToImage();
        Assert.Equal(SkiaSharp.SKColors.White, second.PeekPixels().GetPixelColor(5, 5));
        // The visual throws in two renderings but may be reported just once, or it would flood the
        // error handler with every frame.
        Assert.Single(errors);
    }
}
