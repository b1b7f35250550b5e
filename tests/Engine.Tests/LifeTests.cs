/*
 * Checks the order of lifecycle calls and that the tree stays consistent when a callback destroys,
 * moves, adds or throws. Hook writes each call to a list and then runs an action chosen by the
 * test, Busy adds the calls of each frame, and Sleeper reacts to the app going to the background.
 * Start collects the exceptions that the app reports, so a test can tell those from exceptions
 * thrown to the caller. Creating and enabling happen during Add, while the start and the updates
 * wait for Step.
 */
using System.Diagnostics;

namespace Morvane.Engine.Tests;

/// <summary>Behaviours that change the tree, or fail, while they are told of a change.</summary>
public class LifeTests
{
    /// <summary>Does what a test gives it, and keeps a diary.</summary>
    private class Hook(string name = "", List<string>? lines = null) : Behaviour
    {
        /// <summary>
        /// An action left null does nothing, so a test sets just the moment in which it wants to
        /// interfere.
        /// </summary>
        public Action? Created, Enabling, Disabling, Destroying;

        protected override void OnCreated() => Do("created", Created);
        protected override void OnEnabled() => Do("enabled", Enabling);
        protected override void OnStart() => Do("start", null);
        protected override void OnDisabled() => Do("disabled", Disabling);
        protected override void OnDestroyed() => Do("destroyed", Destroying);

        protected void Do(string what, Action? action)
        {
            // The entry is written before the action runs, so it is there even if the action
            // throws, and it precedes whatever the action adds. Trimming removes the leading space
            // when there is no name.
            lines?.Add($"{name} {what}".Trim());
            action?.Invoke();
        }
    }

    private sealed class Busy(List<string> lines) : Hook("", lines), IUpdate, IFixedUpdate, ILateUpdate
    {
        public Action? Updating;
        public void Update(float seconds) => Do("update", Updating);
        public void FixedUpdate(float seconds) => Do("fixed", null);
        public void LateUpdate() => Do("late", null);
    }

    /// <summary>
    /// The caller owns the app and has to dispose it.
    /// </summary>
    private static (App App, List<Exception> Errors) Start()
    {
        var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        return (app, errors);
    }

    [Fact]
    public void What_is_destroyed_before_its_first_frame_never_starts()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        // Destroy comes before the first step, so this hook is enabled and disabled again but
        // never reaches its start.
        app.Scenes.Active!.Add("short").Add(new Hook("short", lines)).Destroy();
        app.Scenes.Active!.Add("long").Add(new Hook("long", lines));
        app.Step(0.01f);
        Assert.Equal(["short created", "short enabled", "short disabled", "short destroyed", "long created", "long enabled", "long start"], lines);
        Assert.Empty(errors);
    }

    [Fact]
    public void Neighbours_of_what_destroys_itself_are_told_too()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var parent = app.Scenes.Active!.Add("parent");
        // While the parent is inactive, behaviours are created but not enabled. Activating it
        // below then enables them all in one pass, during which the hooks change the lists being
        // walked.
        parent.Active = false;
        var hook = parent.Add(new Hook());
        // This removes a behaviour from the parent during the pass. The child named first does the
        // same to the list of children, so both kinds of neighbour are covered.
        hook.Enabling = hook.Destroy;
        parent.Add(new Hook("behaviour", lines));
        var child = parent.AddChild("first");
        child.Add(new Hook { Enabling = child.Destroy });
        parent.AddChild("second").Add(new Hook("child", lines));
        parent.Active = true;
        Assert.Equal(["behaviour created", "child created", "behaviour enabled", "child enabled"], lines);
    }

    [Theory]
    [InlineData("enabled")]
    [InlineData("disabled")]
    [InlineData("destroyed")]
    public void One_failing_behaviour_does_not_leave_the_tree_half_told(string when)
    {
        var (app, errors) = Start();
        using var _ = app;
        var parent = app.Scenes.Active!.Add("parent");
        parent.Active = false;
        // Just one of the three callbacks fails in each run, chosen by the theory's argument,
        // although the test goes through all three stages.
        void Fail() => throw new InvalidOperationException();
        parent.Add(new Hook
        {
            Enabling = when == "enabled" ? Fail : null,
            Disabling = when == "disabled" ? Fail : null,
            Destroying = when == "destroyed" ? Fail : null,
        });
        var child = parent.AddChild("child");
        var good = child.Add(new Hook());
        parent.Active = true;
        // The failing behaviour is told before the child, so the child runs only if the pass goes
        // on after the exception.
        Assert.True(good.Running);
        parent.Active = false;
        Assert.False(good.Running);
        parent.Destroy();
        Assert.False(good.IsAlive());
        Assert.Empty(app.Scenes.Active!.Root.Children);
        // The exception is reported once through Failed and does not reach the code that changed
        // the tree.
        Assert.Single(errors);
    }

    [Fact]
    public void What_fails_while_it_is_created_is_not_added()
    {
        var (app, errors) = Start();
        using var _ = app;
        var thing = app.Scenes.Active!.Add("thing");
        // Here the exception goes to the caller of Add, who can deal with it, and is therefore not
        // reported through Failed as well.
        Assert.Throws<InvalidOperationException>(() => thing.Add(new Hook { Created = () => throw new InvalidOperationException() }));
        Assert.Empty(thing.Behaviours);
        Assert.Empty(errors);
    }

    [Fact]
    public void What_destroys_itself_while_it_is_disabled_is_destroyed_once()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var hook = app.Scenes.Active!.Add("thing").Add(new Hook("", lines));
        // Destroying disables first, so this calls Destroy again from within the outer call. The
        // nested call must not repeat either callback.
        hook.Disabling = hook.Destroy;
        hook.Destroy();
        Assert.Equal(["created", "enabled", "disabled", "destroyed"], lines);
        Assert.Empty(errors);
    }

    [Fact]
    public void A_destroyed_thing_does_not_come_back_into_the_tree()
    {
        var (app, errors) = Start();
        using var _ = app;
        var root = app.Scenes.Active!.Root;
        var other = root.AddChild("other");
        var thing = root.AddChild("thing");
        thing.Destroy();
        // Both calls on the destroyed object must do nothing, without an exception. Otherwise it
        // would return to the list of the root or of the other object.
        thing.MoveToFront();
        thing.SetParent(other);
        Assert.Equal([other], root.Children);
        Assert.Empty(other.Children);
        Assert.Empty(errors);
    }

    /// <summary>An answer from afar may arrive when its screen is gone. What it adds must not live on unseen.</summary>
    [Fact]
    public void Below_a_destroyed_thing_nothing_lives()
    {
        var (app, errors) = Start();
        using var _ = app;
        var root = app.Scenes.Active!.Root;
        var screen = root.AddChild("screen");
        // One object exists before the screen is destroyed and is moved there later, while the
        // hook is not attached to anything yet. With the child added below, this covers three ways
        // to get under a dead parent.
        var (moved, late) = (root.AddChild("moved"), new Hook());
        screen.Destroy();
        moved.SetParent(screen);
        // The call still returns an object, so late code can go on using it without a check for
        // null, but that object is already dead.
        var added = screen.AddChild("added");
        added.Add(late);
        Assert.False(moved.IsAlive() || added.IsAlive() || late.IsAlive());
        Assert.Empty(errors);
    }

    [Fact]
    public void What_leaves_a_dying_branch_lives_on()
    {
        var (app, errors) = Start();
        using var _ = app;
        var root = app.Scenes.Active!.Root;
        var branch = root.AddChild("branch");
        var (first, rescued, last) = (branch.AddChild("first"), branch.AddChild("rescued"), branch.AddChild("last"));
        // The first child is destroyed before its siblings, so it can move one of them out in
        // time. The walk over the branch must skip the one that left and still reach the last.
        first.Add(new Hook { Destroying = () => rescued.SetParent(root) });
        branch.Destroy();
        Assert.True(rescued.IsAlive() && rescued.ActiveInTree);
        Assert.False(last.IsAlive());
    }

    [Fact]
    public void Behaviours_begin_to_run_only_when_they_are_created()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var hook = new Hook("", lines) { Enabled = true };
        // Switching off and on within the creation callback must not cause any calls of its own.
        // The hook is enabled once, after the callback has returned, which is why ready comes
        // before enabled.
        hook.Created = () =>
        {
            hook.Enabled = false;
            hook.Enabled = true;
            lines.Add("ready");
        };
        app.Scenes.Active!.Add("thing").Add(hook);
        Assert.Equal(["created", "ready", "enabled"], lines);
    }

    [Fact]
    public void The_start_comes_before_every_other_call()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var spawned = false;
        // The spawner writes to a list of its own, so only the calls of the spawned behaviour are
        // compared. The flag limits it to one spawn over both steps.
        app.Scenes.Active!.Add("spawner").Add(new Busy([])).Updating = () =>
        {
            if (!spawned)
                app.Scenes.Active!.Add("spawned").Add(new Busy(lines));
            spawned = true;
        };
        app.Step(0.05f);
        app.Step(0.02f);
        // The first four entries belong to the frame of the spawn: the newcomer misses its fixed
        // and normal updates but is started in time for the late one. The last three are the
        // complete second frame.
        Assert.Equal(["created", "enabled", "start", "late", "fixed", "update", "late"], lines);
    }

    [Fact]
    public void Switching_off_and_on_in_one_frame_updates_once()
    {
        var (app, errors) = Start();
        using var _ = app;
        var lines = new List<string>();
        var busy = app.Scenes.Active!.Add("thing").Add(new Busy(lines));
        app.Step(0.01f);
        // This drops the entries of the first step, so the count below covers just the two steps
        // after the switching.
        lines.Clear();
        // A tuple assignment works from left to right, so each round switches off and then on. If
        // every round registered the behaviour again, it would be updated several times per frame.
        for (var i = 0; i < 3; i++)
            (busy.Enabled, busy.Enabled) = (false, true);
        app.Step(0.01f);
        app.Step(0.001f);
        Assert.Equal(2, lines.Count(line => line == "update"));
    }

    [Fact]
    public void The_end_of_the_program_ends_all_that_lives()
    {
        var (app, errors) = Start();
        // The app is not in a using declaration because disposing it is what this test examines.
        var lines = new List<string>();
        app.Scenes.Lasting.Add("manager").Add(new Hook("manager", lines));
        app.Scenes.Active!.Add("first").Add(new Hook("first", lines));
        // The scene is built when it is loaded below, not here. Its hook unloads a scene in the
        // middle of the shutdown, which must neither skip nor repeat the calls for the others.
        app.Scenes.Register("Second", scene => scene.Add("second").Add(new Hook("second", lines)
        {
            Destroying = () => app.Scenes.Unload("Stage"),
        }));
        app.Scenes.Load("Second", SceneMode.Additive);
        lines.Clear();
        app.Dispose();
        // Scenes end in the reverse order of loading and the lasting objects come last, so a
        // manager is still there while the scenes are taken down.
        Assert.Equal(["second disabled", "second destroyed", "first disabled", "first destroyed", "manager disabled", "manager destroyed"], lines);
        Assert.Empty(errors);
    }

    /// <summary>The best of some tries: the machine may be busy.</summary>
    [Fact]
    public void Thousands_come_and_go_within_a_frame() =>
        Assert.Contains(Enumerable.Range(0, 5).Select(_ => ComeAndGo(40_000)), time => time < 2000);

    /// <summary>
    /// Returns the milliseconds for starting and then switching off the given number of behaviours.
    /// Building the tree is not included, as the watch starts afterwards.
    /// </summary>
    private static long ComeAndGo(int count)
    {
        using var app = TestApp.Start();
        var things = new List<SceneObject>();
        for (var i = 0; i < count; i++)
        {
            things.Add(app.Scenes.Active!.Add("thing").AddChild("child"));
            things[^1].Add(new Busy([]));
        }
        var watch = Stopwatch.StartNew();
        app.Step(0.02f);
        // Going backwards is the worst case for a list searched from its front: 40,000 removals
        // would take about 800 million comparisons and miss the time limit.
        for (var i = things.Count - 1; i >= 0; i--)
            things[i].Active = false;
        app.Step(0.02f);
        return watch.ElapsedMilliseconds;
    }

    [Fact]
    public void Going_to_the_background_and_back_within_a_call_is_fine()
    {
        var (app, errors) = Start();
        using var _ = app;
        var told = 0;
        for (var i = 0; i < 3; i++)
        {
            // The variable is declared inside the loop, so each callback destroys its own hook.
            var hook = app.Scenes.Active!.Add("thing").Add(new Sleeper());
            hook.Pausing = () =>
            {
                told++;
                hook.Destroy();
                // This returns to the foreground while the outer call is still telling the others
                // about the background. All three must be told nevertheless, even though each also
                // removes itself.
                app.SetBackground(false);
            };
        }
        app.SetBackground(true);
        Assert.Equal(3, told);
        Assert.Empty(errors);
    }

    private sealed class Sleeper : Behaviour, IAppEvents
    {
        public Action? Pausing;
        public void AppPaused() => Pausing?.Invoke();
    }
}
