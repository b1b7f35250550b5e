/*
 * Pins down which lifecycle callbacks run, in which order and how often, when behaviours destroy,
 * move, toggle or throw from within those same callbacks. Most tests get a running app from Start,
 * together with a list that collects what the app reports through Failed, and then add hooks to
 * objects of the active scene. A hook writes a line for each callback into a list that it shares
 * with the test, and then runs the action set for that callback, so the test can compare the whole
 * sequence. OnCreated, OnEnabled, OnDisabled and OnDestroyed are expected within the call that
 * causes them, while OnStart and the update callbacks wait for Step.
 */
using System.Diagnostics;

namespace Morvane.Engine.Tests;

/// <summary>Behaviours that change the scene, or throw, during their own lifecycle callbacks.</summary>
public class LifecycleTests
{
    /// <summary>Logs its lifecycle callbacks, and runs the actions that a test has set for them.</summary>
    private class Hook(string name = "", List<string>? lines = null) : Behaviour
    {
        /// <summary>
        /// Add runs OnCreated at once, and OnEnabled too if the object is active. Those two actions
        /// must therefore be set before Add, unless the object is still inactive; the other two can
        /// be set afterwards.
        /// </summary>
        public Action? Created, Enabling, Disabling, Destroying;

        protected override void OnCreated() => LogAndRun("created", Created);
        protected override void OnEnabled() => LogAndRun("enabled", Enabling);
        protected override void OnStart() => LogAndRun("start", null);
        protected override void OnDisabled() => LogAndRun("disabled", Disabling);
        protected override void OnDestroyed() => LogAndRun("destroyed", Destroying);

        /// <summary>
        /// The line is written before the action runs, so callbacks that the action sets off are
        /// logged after the one that caused them, and the line is kept even if the action throws.
        /// </summary>
        protected void LogAndRun(string callbackName, Action? action)
        {
            // Trim removes the space that an empty name leaves: "short" gives "short created", and
            // "" gives "created".
            lines?.Add($"{name} {callbackName}".Trim());
            action?.Invoke();
        }
    }

    /// <summary>
    /// Logs the three kinds of update in the same list as the lifecycle callbacks, so that a test
    /// can check their order relative to OnStart. Only Update can run an action.
    /// </summary>
    private sealed class UpdateHook(List<string> lines) : Hook("", lines), IUpdate, IFixedUpdate, ILateUpdate
    {
        public Action? Updating;
        public void Update(float seconds) => LogAndRun("update", Updating);
        public void FixedUpdate(float seconds) => LogAndRun("fixed", null);
        public void LateUpdate() => LogAndRun("late", null);
    }

    /// <summary>
    /// The caller must dispose the app. The error list is filled while the test goes on, so it has
    /// to be checked after the last step that could fail.
    /// </summary>
    private static (App App, List<Exception> Errors) Start()
    {
        var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        return (app, errors);
    }

    [Fact]
    public void A_behaviour_destroyed_before_its_first_frame_never_starts()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        // Destroy takes effect at once: "short disabled" and "short destroyed" come before "long
        // created". OnStart waits for the Step below, which is why only "long" gets it.
        app.Scenes.Active!.AddObject("short").Add(new Hook("short", lines)).Destroy();
        app.Scenes.Active!.AddObject("long").Add(new Hook("long", lines));
        app.Step(0.01f);
        Assert.Equal(["short created", "short enabled", "short disabled", "short destroyed", "long created", "long enabled", "long start"], lines);
        Assert.Empty(errors);
    }

    [Fact]
    public void Siblings_of_objects_that_destroy_themselves_still_get_their_callbacks()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var parent = app.Scenes.Active!.AddObject("parent");
        // While the parent is inactive, Add calls OnCreated but holds back OnEnabled. All
        // OnEnabled calls then come from the one activation at the end, which has to cope with a
        // behaviour and a child that vanish while it goes through them.
        parent.Active = false;
        var hook = parent.Add(new Hook());
        hook.Enabling = hook.Destroy;
        parent.Add(new Hook("behaviour", lines));
        var child = parent.AddChild("first");
        child.Add(new Hook { Enabling = child.Destroy });
        parent.AddChild("second").Add(new Hook("child", lines));
        parent.Active = true;
        Assert.Equal(["behaviour created", "child created", "behaviour enabled", "child enabled"], lines);
    }

    [Theory]
    [InlineData("destroys two siblings")]
    [InlineData("destroys itself and a sibling")]
    [InlineData("destroys a sibling and moves another")]
    public void Objects_become_inactive_with_their_parent_even_if_a_sibling(string reaction)
    {
        var (app, errors) = Start();
        using var _ = app;
        var parent = app.Scenes.Active!.AddObject("parent");
        var first = parent.AddChild("first");
        var second = parent.AddChild("second");
        var third = parent.AddChild("third");
        var last = parent.AddChild("last");
        var lines = new List<string>();
        last.Add(new Hook("last", lines));
        // All children are being deactivated when this action changes the list of children. A
        // plain forward loop by index would miss the last child in each case: third is at index 2,
        // and once first is gone, last moves from index 3 to 2, while the loop goes on with 3.
        // Moving last to index 0 hides it from such a loop just the same.
        third.Add(new Hook()).Disabling = () =>
        {
            first.Destroy();
            if (reaction == "destroys two siblings")
                second.Destroy();
            else if (reaction == "destroys itself and a sibling")
                third.Destroy();
            else
                last.SiblingIndex = 0;
        };
        parent.Active = false;
        Assert.False(last.ActiveInTree);
        // The exact list also rules out a second "last disabled", which could appear if the moved
        // child was visited twice.
        Assert.Equal(["last created", "last enabled", "last disabled"], lines);
        Assert.Empty(errors);
    }

    [Theory]
    [InlineData("enabled")]
    [InlineData("disabled")]
    [InlineData("destroyed")]
    public void An_exception_in_one_behaviour_does_not_stop_the_callbacks_of_others(string failingCallback)
    {
        var (app, errors) = Start();
        using var _ = app;
        var parent = app.Scenes.Active!.AddObject("parent");
        // The parent is inactive while the hooks are added, so a failing OnEnabled is run by the
        // activation below and not by Add.
        parent.Active = false;
        void Fail() => throw new InvalidOperationException();
        parent.Add(new Hook
        {
            Enabling = failingCallback == "enabled" ? Fail : null,
            Disabling = failingCallback == "disabled" ? Fail : null,
            Destroying = failingCallback == "destroyed" ? Fail : null,
        });
        var child = parent.AddChild("child");
        var good = child.Add(new Hook());
        parent.Active = true;
        Assert.True(good.IsActiveAndEnabled);
        parent.Active = false;
        Assert.False(good.IsActiveAndEnabled);
        parent.Destroy();
        Assert.False(good.IsAlive());
        Assert.Empty(app.Scenes.Active!.Root.Children);
        // The failing callback runs once in each case. The parent is already inactive when it is
        // destroyed, so a repeated OnDisabled would show up here as a second error.
        Assert.Single(errors);
    }

    [Fact]
    public void A_behaviour_that_throws_in_OnCreated_is_not_added()
    {
        var (app, errors) = Start();
        using var _ = app;
        var thing = app.Scenes.Active!.AddObject("thing");
        // Unlike exceptions in the other callbacks, this one reaches the caller of Add and is not
        // reported through Failed, hence the empty error list below.
        Assert.Throws<InvalidOperationException>(() => thing.Add(new Hook { Created = () => throw new InvalidOperationException() }));
        Assert.Empty(thing.Behaviours);
        Assert.Empty(errors);
    }

    [Fact]
    public void A_behaviour_that_destroys_itself_in_OnDisabled_is_destroyed_once()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var hook = app.Scenes.Active!.AddObject("thing").Add(new Hook("", lines));
        // The outer Destroy calls OnDisabled, whose action calls Destroy again before the first
        // call has finished. The nested call must not lead to a second "disabled" or "destroyed"
        // line.
        hook.Disabling = hook.Destroy;
        hook.Destroy();
        Assert.Equal(["created", "enabled", "disabled", "destroyed"], lines);
        Assert.Empty(errors);
    }

    [Fact]
    public void A_destroyed_object_cannot_be_added_to_the_scene_again()
    {
        var (app, errors) = Start();
        using var _ = app;
        var root = app.Scenes.Active!.Root;
        var other = root.AddChild("other");
        var thing = root.AddChild("thing");
        thing.Destroy();
        // Both calls must do nothing, without an exception: MoveToFront could put the object back
        // among the children of its old parent, SetParent among those of a new one.
        thing.MoveToFront();
        thing.SetParent(other);
        Assert.Equal([other], root.Children);
        Assert.Empty(other.Children);
        Assert.Empty(errors);
    }

    /// <summary>
    /// A response from the server may arrive after the screen that shows it was destroyed. Objects that are added to the screen then must not stay
    /// alive unseen.
    /// </summary>
    [Fact]
    public void Objects_added_to_a_destroyed_parent_are_destroyed()
    {
        var (app, errors) = Start();
        using var _ = app;
        var root = app.Scenes.Active!.Root;
        var screen = root.AddChild("screen");
        var moved = root.AddChild("moved");
        var late = new Hook();
        screen.Destroy();
        // Covers both ways into a destroyed parent: an existing object that is moved there, and a
        // new one created there. AddChild still returns an object, so a caller that goes on to add
        // behaviours to it doesn't fail, but none of them stays alive.
        moved.SetParent(screen);
        var added = screen.AddChild("added");
        added.Add(late);
        Assert.False(moved.IsAlive() || added.IsAlive() || late.IsAlive());
        Assert.Empty(errors);
    }

    [Fact]
    public void An_object_that_leaves_its_parent_during_destruction_survives()
    {
        var (app, errors) = Start();
        using var _ = app;
        var root = app.Scenes.Active!.Root;
        var branch = root.AddChild("branch");
        var first = branch.AddChild("first");
        var rescued = branch.AddChild("rescued");
        var last = branch.AddChild("last");
        // The action runs in the middle of the destruction of the branch, when rescued, a later
        // sibling, is still alive. The last child shows that the destruction goes on after the
        // list of children has changed.
        first.Add(new Hook { Destroying = () => rescued.SetParent(root) });
        branch.Destroy();
        Assert.True(rescued.IsAlive() && rescued.ActiveInTree);
        Assert.False(last.IsAlive());
    }

    [Fact]
    public void Toggling_Enabled_in_OnCreated_calls_OnEnabled_once_afterwards()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var hook = new Hook("", lines) { Enabled = true };
        // Changes of Enabled during OnCreated have no callbacks of their own: "ready" is logged
        // before "enabled", and there is no "disabled", as the behaviour had not been enabled yet.
        // Only the final value counts.
        hook.Created = () =>
        {
            hook.Enabled = false;
            hook.Enabled = true;
            lines.Add("ready");
        };
        app.Scenes.Active!.AddObject("thing").Add(hook);
        Assert.Equal(["created", "ready", "enabled"], lines);
    }

    [Fact]
    public void OnStart_is_called_before_the_first_update()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var spawned = false;
        // The spawner logs to a list that nobody reads, so the expected lines come from the
        // spawned behaviour alone. It is created during the updates of the first frame and gets
        // OnStart and LateUpdate in that frame, but its first FixedUpdate and Update only in the
        // second.
        app.Scenes.Active!.AddObject("spawner").Add(new UpdateHook([])).Updating = () =>
        {
            if (!spawned)
                app.Scenes.Active!.AddObject("spawned").Add(new UpdateHook(lines));
            // Without this flag, the second step would spawn another behaviour, whose lines would
            // end up in the same list.
            spawned = true;
        };
        app.Step(0.05f);
        app.Step(0.02f);
        Assert.Equal(["created", "enabled", "start", "late", "fixed", "update", "late"], lines);
    }

    [Fact]
    public void Toggling_a_behaviour_within_a_frame_does_not_duplicate_its_updates()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var hook = app.Scenes.Active!.AddObject("thing").Add(new UpdateHook(lines));
        app.Step(0.01f);
        lines.Clear();
        // If enabling registered the behaviour anew each time, it would be updated several times
        // per frame. Two steps follow, so exactly two "update" lines are allowed; the other lines
        // are not counted.
        for (var i = 0; i < 3; i++)
        {
            hook.Enabled = false;
            hook.Enabled = true;
        }
        app.Step(0.01f);
        app.Step(0.001f);
        Assert.Equal(2, lines.Count(line => line == "update"));
    }

    [Fact]
    public void Disposing_the_app_destroys_the_behaviours_of_all_scenes()
    {
        // There is no using here, as Dispose is the call under test. Scenes are torn down in
        // reverse: the one loaded last comes first, the persistent scene at the end.
        var (app, errors) = Start();
        var lines = new List<string>();
        app.Scenes.PersistentScene.AddObject("manager").Add(new Hook("manager", lines));
        app.Scenes.Active!.AddObject("first").Add(new Hook("first", lines));
        app.Scenes.Register("Second", scene => scene.AddObject("second").Add(new Hook("second", lines)
        {
            Destroying = () => app.Scenes.Unload("Stage"),
        }));
        app.Scenes.Load("Second", SceneLoadMode.Additive);
        // Drops the lines for creation and enabling, so only those caused by Dispose remain.
        // During Dispose, the hook in the second scene also asks for a scene to be unloaded, which
        // must neither repeat nor skip a callback.
        lines.Clear();
        app.Dispose();
        Assert.Equal(["second disabled", "second destroyed", "first disabled", "first destroyed", "manager disabled", "manager destroyed"], lines);
        Assert.Empty(errors);
    }

    /// <summary>It is enough if one of five attempts is fast, as the machine may be busy.</summary>
    [Fact]
    public void Thousands_of_objects_can_be_enabled_and_disabled_quickly() =>
        Assert.Contains(Enumerable.Range(0, 5).Select(_ => MeasureEnablingAndDisabling(40_000)), time => time < 2000);

    /// <summary>
    /// Returns milliseconds for two frames and the disabling of all children between them; the
    /// setup is not measured.
    /// </summary>
    private static long MeasureEnablingAndDisabling(int count)
    {
        using var app = TestApp.Start();
        var things = new List<SceneObject>();
        for (var i = 0; i < count; i++)
        {
            things.Add(app.Scenes.Active!.AddObject("thing").AddChild("child"));
            things[^1].Add(new UpdateHook([]));
        }
        var watch = Stopwatch.StartNew();
        app.Step(0.02f);
        // Disables the objects in the reverse order of their creation, so a search from the start
        // of a list for each of them would take time that grows with the square of the count.
        for (var i = things.Count - 1; i >= 0; i--)
            things[i].Active = false;
        app.Step(0.02f);
        return watch.ElapsedMilliseconds;
    }

    [Fact]
    public void Returning_to_the_foreground_in_OnAppPaused_still_notifies_all_behaviours()
    {
        var (app, errors) = Start();
        using var _ = app;
        var notifiedCount = 0;
        for (var i = 0; i < 3; i++)
        {
            var hook = app.Scenes.Active!.AddObject("thing").Add(new PauseHook());
            // The first hook already destroys itself and returns the app to the foreground while
            // the others are still waiting for their notification. The count of 3 shows that
            // neither change cuts the round short.
            hook.Pausing = () =>
            {
                notifiedCount++;
                hook.Destroy();
                app.SetBackground(false);
            };
        }
        app.SetBackground(true);
        Assert.Equal(3, notifiedCount);
        Assert.Empty(errors);
    }

    private sealed class PauseHook : Behaviour, IAppEvents
    {
        public Action? Pausing;
        public void OnAppPaused() => Pausing?.Invoke();
    }
}
