using System.Numerics;

namespace Morvane.Engine.Tests;

public class PointerTests
{
    private sealed class EventLog(string name, List<string> log) : Behaviour, IPointerTarget
    {
        public void OnPress(in Touch touch) => log.Add(name + " press");
        public void OnRelease(in Touch touch) => log.Add(name + (touch.IsCancelled ? " cancel" : " release"));
        public void OnTap(in Touch touch) => log.Add(name + " tap");
        public void OnEnter(in Touch touch) => log.Add(name + " enter");
        public void OnExit(in Touch touch) => log.Add(name + " exit");
    }

    private static SceneObject AddObject(App app, string name, float x, int order, List<string> log)
    {
        var thing = app.Scenes.Active!.AddObject(name);
        thing.Position = new Vector2(x, 0);
        thing.Add(new TouchArea { InputArea = Box.FromCentre(Vector2.Zero, Vector2.One), SortingOrder = order });
        thing.Add(new EventLog(name, log));
        return thing;
    }

    [Fact]
    public void The_topmost_object_gets_the_press_and_its_release()
    {
        using var app = TestApp.Start();
        var log = new List<string>();
        AddObject(app, "low", 0, 0, log);
        AddObject(app, "high", 0.5f, 1, log);
        app.Pointer.Press(app.Camera.WorldToScreen(new Vector2(0.2f, 0)));
        app.Pointer.Move(app.Camera.WorldToScreen(new Vector2(-0.4f, 0)));
        app.Pointer.Release(app.Camera.WorldToScreen(new Vector2(-0.4f, 0)));
        Assert.Equal(["high enter", "high press", "high exit", "low enter", "high release", "low exit"], log);
        log.Clear();
        app.Pointer.Press(app.Camera.WorldToScreen(new Vector2(-0.4f, 0)));
        app.Pointer.Release(app.Camera.WorldToScreen(new Vector2(-0.3f, 0)));
        Assert.Equal(["low enter", "low press", "low release", "low tap", "low exit"], log);
    }

    [Fact]
    public void Moving_the_pointer_without_pressing_triggers_no_events()
    {
        using var app = TestApp.Start();
        var log = new List<string>();
        AddObject(app, "thing", 0, 0, log);
        app.Pointer.Move(app.Camera.WorldToScreen(Vector2.Zero));
        Assert.Empty(log);
    }

    [Fact]
    public void An_object_scaled_to_zero_does_not_block_presses()
    {
        using var app = TestApp.Start();
        var log = new List<string>();
        AddObject(app, "low", 0, 0, log);
        AddObject(app, "high", 3, 1, log).LocalScale = Vector2.Zero;
        app.Pointer.Press(app.Camera.WorldToScreen(Vector2.Zero));
        Assert.Equal(["low enter", "low press"], log);
    }

    private sealed class SelfDestroying : Behaviour, IPointerTarget
    {
        public void OnPress(in Touch touch) => Destroy();
    }

    [Fact]
    public void A_press_reaches_all_behaviours_of_an_object_even_if_one_destroys_itself()
    {
        using var app = TestApp.Start();
        var log = new List<string>();
        var thing = app.Scenes.Active!.AddObject("thing");
        thing.Add(new TouchArea { InputArea = Box.FromCentre(Vector2.Zero, Vector2.One) });
        thing.Add(new SelfDestroying());
        thing.Add(new EventLog("neighbour", log));
        app.Pointer.Press(app.Camera.WorldToScreen(Vector2.Zero));
        Assert.Equal(["neighbour enter", "neighbour press"], log);
    }

    /// <param name="isPaused">Whether the app is paused, for example by an ad.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Two_fingers_can_tap_in_turn_and_a_resting_finger_does_not_block_the_other(bool isPaused)
    {
        using var app = TestApp.Start();
        app.Paused = isPaused;
        var log = new List<string>();
        AddObject(app, "left", -1, 0, log);
        AddObject(app, "right", 1, 0, log);
        var left = app.Camera.WorldToScreen(new Vector2(-1, 0));
        var right = app.Camera.WorldToScreen(new Vector2(1, 0));
        var fingers = new TouchInput(app);
        fingers.Press(1, left);
        fingers.Press(2, right);
        fingers.Release(1, left);
        fingers.Release(2, right);
        Assert.Equal(["left enter", "left press", "left release", "left tap", "left exit",
            "right enter", "right press", "right release", "right tap", "right exit"], log);

        fingers.Press(1, left);
        app.Run(0.5f);
        log.Clear();
        fingers.Press(2, right);
        fingers.Update();
        fingers.Release(2, right);
        fingers.Release(1, left);
        Assert.Equal(["left cancel", "left exit", "right enter", "right press", "right release", "right tap", "right exit"], log);
    }

    [Fact]
    public void A_palm_that_touches_the_screen_after_the_finger_does_not_tap()
    {
        using var app = TestApp.Start();
        var log = new List<string>();
        AddObject(app, "tapped", -1, 0, log);
        AddObject(app, "below the hand", 1, 0, log);
        var tapped = app.Camera.WorldToScreen(new Vector2(-1, 0));
        var below = app.Camera.WorldToScreen(new Vector2(1, 0));
        var fingers = new TouchInput(app);
        fingers.Press(1, tapped);
        fingers.Press(2, below);
        fingers.Release(1, tapped);
        app.Run(0.5f);
        fingers.Release(2, below);
        Assert.Contains("tapped tap", log);
        Assert.DoesNotContain("below the hand tap", log);
    }

    [Fact]
    public void A_touch_that_the_system_takes_for_a_gesture_is_cancelled()
    {
        using var app = TestApp.Start();
        var log = new List<string>();
        AddObject(app, "thing", 0, 0, log);
        var fingers = new TouchInput(app);
        fingers.Press(1, app.Camera.WorldToScreen(Vector2.Zero));
        fingers.Cancel();
        Assert.Equal(["thing enter", "thing press", "thing cancel", "thing exit"], log);
    }
}
