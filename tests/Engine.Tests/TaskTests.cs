/*
 * Checks how tasks start, wait, pause, end and fail while a simulated app is stepped frame by
 * frame. Most of the tests run LogSteps, which writes an entry at its start, after each wait and
 * at its end, and then compare NewEntries with the expected order. Reading NewEntries empties the
 * log, so each comparison covers what happened since the one before. The order of reads and steps
 * is therefore part of each test.
 */
namespace Morvane.Engine.Tests;

public class TaskTests
{
    private const float Frame = 1 / 60f;
    private readonly List<string> _log = [];

    /// <summary>
    /// With two waits, the entries are "a 0, a 1, a 2, a end". The last one comes from a finally
    /// block, so it also appears when a started task is killed during a wait. A task that never
    /// started leaves no entry.
    /// </summary>
    private IEnumerator<Wait> LogSteps(string name, params Wait[] waits)
    {
        try
        {
            _log.Add($"{name} 0");
            for (var i = 0; i < waits.Length; i++)
            {
                yield return waits[i];
                _log.Add($"{name} {i + 1}");
            }
        }
        finally
        {
            _log.Add($"{name} end");
        }
    }

    /// <summary>
    /// Clears the log on every read, so a second read without a step in between gives an empty
    /// text.
    /// </summary>
    private string NewEntries
    {
        get
        {
            var entries = string.Join(", ", _log);
            _log.Clear();
            return entries;
        }
    }

    [Fact]
    public void A_task_runs_its_first_step_at_once_and_each_further_step_in_its_own_frame()
    {
        using var app = TestApp.Start();
        // A default wait behaves like Wait.NextFrame and takes one frame as well.
        var task = app.Tasks.Run(LogSteps("a", default, Wait.NextFrame));
        Assert.Equal("a 0", NewEntries);
        app.Step(Frame);
        Assert.Equal("a 1", NewEntries);
        Assert.True(task.IsRunning);
        app.Step(Frame);
        Assert.Equal("a 2, a end", NewEntries);
        Assert.False(task.IsRunning);
    }

    /// <summary>
    /// Even a wait of 0 s takes one frame. Otherwise the count is seconds x 60, as in 0.3 x 60 =
    /// 18, and rounding errors must not add up to an extra frame over 600 of them.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(0.01f, 1)]
    [InlineData(0.3f, 18)]
    [InlineData(10, 600)]
    public void Waiting_for_seconds_takes_the_matching_number_of_frames(float seconds, int frames)
    {
        using var app = TestApp.Start();
        var task = app.Tasks.Run(LogSteps("a", Wait.Seconds(seconds)));
        var count = 0;
        for (; task.IsRunning; count++)
            app.Step(Frame);
        Assert.Equal(frames, count);
    }

    [Fact]
    public void A_task_can_wait_for_a_condition_a_task_a_tween_or_a_routine()
    {
        using var app = TestApp.Start();
        var ready = false;
        app.Tasks.Run(LogSteps("condition", Wait.Until(() => ready)));
        // The inner task is an argument, so it starts before the task that waits for it. The
        // routine "part" below is started by its outer task and logs after it.
        app.Tasks.Run(LogSteps("task", Wait.For(app.Tasks.Run(LogSteps("inner", Wait.NextFrame)))));
        app.Tasks.Run(LogSteps("tween", Wait.For(app.Tweens.AnimateValue(0, 1, 0.02f, _ => { }))));
        app.Tasks.Run(LogSteps("outer", Wait.For(LogSteps("part", Wait.NextFrame))));
        Assert.Equal("condition 0, inner 0, task 0, tween 0, outer 0, part 0", NewEntries);
        app.Step(Frame);
        // A waiting task goes on in the same frame in which the thing it waits for ends.
        Assert.Equal("inner 1, inner end, task 1, task end, part 1, part end, outer 1, outer end", NewEntries);
        ready = true;
        app.Step(Frame);
        // The tween lasts 0.02 s, which is more than one frame of 1/60 s, so it ends in the
        // second.
        Assert.Equal("condition 1, condition end, tween 1, tween end", NewEntries);
    }

    [Fact]
    public void Fulfilled_waits_take_no_frame_but_an_endless_loop_of_them_cannot_hang_the_app()
    {
        using var app = TestApp.Start();
        app.Tasks.Run(LogSteps("a", Wait.For(app.Tasks.Run(LogSteps("b"))), Wait.Until(() => true)));
        // The task b has ended before a waits for it, and the condition is already true, so all of
        // a runs within the call.
        Assert.Equal("b 0, b end, a 0, a 1, a 2, a end", NewEntries);

        IEnumerator<Wait> Endless()
        {
            while (true)
                yield return Wait.Until(() => true);
        }
        // The call has to return although the routine never waits for anything real. The task
        // stays alive, and the step below has to return too.
        Assert.True(app.Tasks.Run(Endless()).IsRunning);
        app.Step(Frame);
    }

    /// <summary>
    /// Replace ends a before b starts, Drop never starts b, and Wait starts b after a has ended.
    /// </summary>
    [Theory]
    [InlineData(OverlapMode.Replace, "a 0, a end, b 0", "b 1, b end")]
    [InlineData(OverlapMode.Drop, "a 0", "a 1, a end")]
    [InlineData(OverlapMode.Wait, "a 0", "a 1, a end, b 0, b 1, b end")]
    public void A_second_task_with_the_same_tag_replaces_the_first_is_dropped_or_waits(OverlapMode overlapMode, string atOnce, string later)
    {
        using var app = TestApp.Start();
        app.Tasks.RunSingle("tag", () => LogSteps("a", Wait.Seconds(0.1f)), overlapMode);
        app.Tasks.RunSingle("tag", () => LogSteps("b", Wait.Seconds(0.1f)), overlapMode);
        Assert.Equal(atOnce, NewEntries);
        // Long enough for two waits of 0.1 s in a row, which the Wait mode needs.
        app.Run(0.3f);
        Assert.Equal(later, NewEntries);

        // A slot has to follow the same rules as a tag, so the same entries are expected.
        var slot = new TaskSlot(app);
        slot.Run(() => LogSteps("a", Wait.Seconds(0.1f)), overlapMode);
        slot.Run(() => LogSteps("b", Wait.Seconds(0.1f)), overlapMode);
        Assert.Equal(atOnce, NewEntries);
        Assert.True(slot.IsRunning);
        app.Run(0.3f);
        Assert.Equal(later, NewEntries);
        Assert.False(slot.IsRunning);
    }

    [Fact]
    public void Queued_tasks_can_be_killed_one_by_one_or_all_at_once()
    {
        using var app = TestApp.Start();
        var slot = new TaskSlot(app);
        var first = slot.Run(() => LogSteps("a", Wait.NextFrame), OverlapMode.Wait);
        // Kills b while it is queued, which must not touch the running task.
        slot.Run(() => LogSteps("b", Wait.NextFrame), OverlapMode.Wait).Kill();
        Assert.True(first.IsRunning);
        slot.Run(() => LogSteps("c", Wait.NextFrame), OverlapMode.Wait);
        slot.Kill();
        app.Run(0.1f);
        // Killing the slot ends a and removes c from the queue. As b and c never started, they
        // have no entries, not even an end.
        Assert.Equal("a 0, a end", NewEntries);
    }

    [Fact]
    public void A_task_bound_to_an_object_ends_when_the_object_is_hidden_or_destroyed()
    {
        using var app = TestApp.Start();
        var scene = app.Scenes.Active!;
        var hidden = scene.AddObject("1");
        var flickering = scene.AddObject("2");
        var destroyed = scene.AddObject("3");
        app.Tasks.Run(LogSteps("hidden", Wait.Seconds(1)), hidden);
        app.Tasks.Run(LogSteps("flickering", Wait.Seconds(1)), flickering);
        app.Tasks.Run(LogSteps("destroyed", Wait.Seconds(1)), destroyed);
        hidden.Active = false;
        flickering.Active = false;
        // Showing the object again before the next step doesn't save its task.
        flickering.Active = true;
        destroyed.Destroy();
        app.Tasks.Run(LogSteps("never"), hidden);
        // The tasks are still to log their ends, which come with the next step. "never" is missing
        // there because a task bound to a hidden object doesn't start.
        _log.Clear();
        app.Step(Frame);
        Assert.Equal("hidden end, flickering end, destroyed end", NewEntries);
    }

    [Fact]
    public void A_task_lasts_only_while_its_condition_holds()
    {
        using var app = TestApp.Start();
        var open = true;
        app.Tasks.Run(LogSteps("a", Wait.Seconds(1)), runWhile: () => open);
        open = false;
        app.Step(Frame);
        // The condition is checked in the next step, so the task ends long before its wait of 1 s
        // is over.
        Assert.Equal("a 0, a end", NewEntries);
    }

    [Fact]
    public void Fixed_step_tasks_run_several_times_in_a_slow_frame()
    {
        using var app = TestApp.Start();
        app.Tasks.Run(LogSteps("a", Wait.NextFrame, Wait.NextFrame, Wait.Seconds(0.04f)), usesFixedSteps: true);
        app.Step(0.0401f);
        // Both waits for a next frame end within a single frame, because to this task a frame is a
        // fixed step and several of them fit into 0.0401 s.
        Assert.Equal("a 0, a 1, a 2", NewEntries);
        app.Step(0.0401f);
        Assert.Equal("a 3, a end", NewEntries);
    }

    [Fact]
    public void A_paused_task_keeps_its_remaining_wait_and_pauses_the_task_that_it_waits_for()
    {
        using var app = TestApp.Start();
        var inner = app.Tasks.Run(LogSteps("inner", Wait.Seconds(0.1f)));
        var outer = app.Tasks.Run(LogSteps("outer", Wait.For(inner)));
        app.Run(0.05f);
        // Pausing the outer task has to stop the inner one too, or its 0.1 s would run out during
        // the next second.
        outer.Pause();
        app.Run(1);
        Assert.True(inner.IsRunning && outer.IsRunning);
        outer.Resume();
        app.Run(0.03f);
        // The inner task has waited 0.05 + 0.03 = 0.08 s of its 0.1 s. The paused second doesn't
        // count, and the next 0.02 s complete the wait.
        Assert.Equal("inner 0, outer 0", NewEntries);
        app.Run(0.02f);
        Assert.Equal("inner 1, inner end, outer 1, outer end", NewEntries);
    }

    [Fact]
    public void A_task_can_pause_itself()
    {
        using var app = TestApp.Start();
        var slot = new TaskSlot(app);
        IEnumerator<Wait> Pausing()
        {
            yield return Wait.Seconds(0.1f);
            // The task is paused in the middle of its own step, so it still reaches the next wait,
            // whose 0.1 s begin to count after Resume: 0.05 s are too few, 0.11 s are enough.
            slot.Pause();
            yield return Wait.Seconds(0.1f);
            _log.Add("on");
        }
        slot.Run(Pausing);
        app.Run(1);
        Assert.Equal("", NewEntries);
        slot.Resume();
        app.Run(0.05f);
        Assert.Equal("", NewEntries);
        app.Run(0.06f);
        Assert.Equal("on", NewEntries);
    }

    [Fact]
    public void Killing_a_task_kills_the_task_that_it_waits_for_unless_others_wait_for_it_too()
    {
        using var app = TestApp.Start();
        var own = app.Tasks.Run(LogSteps("own", Wait.Seconds(1)));
        var shared = app.Tasks.Run(LogSteps("shared", Wait.Seconds(1)));
        var outer = app.Tasks.Run(LogSteps("outer", Wait.For(LogSteps("part", Wait.For(own)))));
        var one = app.Tasks.Run(LogSteps("one", Wait.For(shared)));
        app.Tasks.Run(LogSteps("two", Wait.For(shared)));
        _log.Clear();
        outer.Kill();
        one.Kill();
        // The kill reaches through the routine to the innermost task, and the ends are logged from
        // the inside out, without a step. The shared task lives on because "two" still waits for
        // it.
        Assert.Equal("own end, part end, outer end, one end", NewEntries);
        Assert.True(shared.IsRunning);
    }

    [Fact]
    public void Tasks_can_be_killed_by_tag_or_all_at_once()
    {
        using var app = TestApp.Start();
        app.Tasks.Run(LogSteps("a", Wait.NextFrame), tag: "x");
        app.Tasks.Run(LogSteps("b", Wait.NextFrame), tag: "x", usesFixedSteps: true);
        app.Tasks.Run(LogSteps("c", Wait.NextFrame), tag: "y");
        app.Tasks.Run(LogSteps("over"), tag: "x");
        // The values are computed from left to right. The first kill finds a and b, since "over"
        // has already ended, the second finds none, and c is left for KillAll.
        Assert.Equal((2, 0, 1), (app.Tasks.Kill("x"), app.Tasks.Kill("x"), app.Tasks.KillAll()));
    }

    [Fact]
    public void A_task_can_kill_itself_and_ends_at_its_next_wait()
    {
        using var app = TestApp.Start();
        var slot = new TaskSlot(app);
        IEnumerator<Wait> KillItself()
        {
            try
            {
                yield return Wait.NextFrame;
                slot.Kill();
                // A routine can't be stopped in the middle of a step, so the code after Kill runs
                // up to the next yield. There the task ends and its finally block runs.
                _log.Add("still here");
                yield return Wait.NextFrame;
                _log.Add("too late");
            }
            finally
            {
                _log.Add("end");
            }
        }
        slot.Run(KillItself);
        app.Run(0.1f);
        Assert.Equal("still here, end", NewEntries);
    }

    [Fact]
    public void An_exception_in_a_task_is_reported_and_does_not_stop_other_tasks()
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        IEnumerator<Wait> Fail()
        {
            yield return Wait.NextFrame;
            throw new InvalidOperationException();
        }
        app.Tasks.Run(LogSteps("outer", Wait.For(Fail())));
        app.Tasks.Run(LogSteps("other", Wait.NextFrame));
        app.Step(Frame);
        Assert.Single(errors);
        // The exception of the inner routine ends the outer task as well, whose finally block
        // still runs. It is reported once, though two routines are involved.
        Assert.Equal("outer 0, other 0, outer end, other 1, other end", NewEntries);
    }

    [Fact]
    public void Delayed_calls_run_on_time_and_can_be_cancelled()
    {
        using var app = TestApp.Start();
        var thing = app.Scenes.Active!.AddObject("thing");
        // A delay of 0 runs the action within the call and doesn't wait for a frame.
        app.Tasks.RunDelayed(0, () => _log.Add("now"));
        Assert.Equal("now", NewEntries);
        app.Tasks.RunDelayed(0.1f, () => _log.Add("later"));
        app.Tasks.RunDelayed(0.1f, () => _log.Add("cancelled")).Kill();
        // Bound to the object, so destroying it cancels the call without a kill.
        app.Tasks.RunDelayed(0.1f, () => _log.Add("gone"), thing);
        thing.Destroy();
        app.Run(0.2f);
        Assert.Equal("later", NewEntries);
    }

    [Fact]
    public void Tasks_and_tweens_stand_still_while_the_app_is_paused()
    {
        using var app = TestApp.Start();
        var thing = app.Scenes.Active!.AddObject("thing");
        thing.MoveXTo(1, 0.05f);
        app.Tasks.Run(LogSteps("a", Wait.NextFrame));
        app.Paused = true;
        app.Run(1);
        Assert.Equal("a 0", NewEntries);
        Assert.Equal(0, thing.Position.X);
        app.Paused = false;
        app.Run(0.06f);
        Assert.Equal("a 1, a end", NewEntries);
        // The tween needs 0.05 s. None of the paused second counts, so it reaches its end in the
        // 0.06 s after the pause.
        Assert.Equal(1, thing.Position.X);
    }
}
