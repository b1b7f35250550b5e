namespace Morvane.Engine.Tests;

public class TaskTests
{
    private const float Frame = 1 / 60f;
    private readonly List<string> _lines = [];

    private IEnumerator<Wait> Say(string name, params Wait[] waits)
    {
        try
        {
            _lines.Add($"{name} 0");
            for (var i = 0; i < waits.Length; i++)
            {
                yield return waits[i];
                _lines.Add($"{name} {i + 1}");
            }
        }
        finally
        {
            _lines.Add($"{name} end");
        }
    }

    private string Said
    {
        get
        {
            var said = string.Join(", ", _lines);
            _lines.Clear();
            return said;
        }
    }

    [Fact]
    public void The_first_step_runs_inside_the_call_and_each_next_one_in_its_own_frame()
    {
        using var app = TestApp.Start();
        var task = app.Tasks.Run(Say("a", default, Wait.Frame));
        Assert.Equal("a 0", Said);
        app.Step(Frame);
        Assert.Equal("a 1", Said);
        Assert.True(task.Running);
        app.Step(Frame);
        Assert.Equal("a 2, a end", Said);
        Assert.False(task.Running);
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(0.01f, 1)]
    [InlineData(0.3f, 18)]
    [InlineData(10, 600)]
    public void Seconds_last_as_many_frames_as_they_have(float seconds, int frames)
    {
        using var app = TestApp.Start();
        var task = app.Tasks.Run(Say("a", Wait.Seconds(seconds)));
        var count = 0;
        for (; task.Running; count++)
            app.Step(Frame);
        Assert.Equal(frames, count);
    }

    [Fact]
    public void Waits_end_with_a_condition_a_task_a_tween_or_a_routine()
    {
        using var app = TestApp.Start();
        var ready = false;
        app.Tasks.Run(Say("condition", Wait.Until(() => ready)));
        app.Tasks.Run(Say("task", Wait.For(app.Tasks.Run(Say("inner", Wait.Frame)))));
        app.Tasks.Run(Say("tween", Wait.For(app.Tweens.Value(0, 1, 0.02f, _ => { }))));
        app.Tasks.Run(Say("outer", Wait.For(Say("part", Wait.Frame))));
        Assert.Equal("condition 0, inner 0, task 0, tween 0, outer 0, part 0", Said);
        app.Step(Frame);
        Assert.Equal("inner 1, inner end, task 1, task end, part 1, part end, outer 1, outer end", Said);
        ready = true;
        app.Step(Frame);
        Assert.Equal("condition 1, condition end, tween 1, tween end", Said);
    }

    [Fact]
    public void What_is_over_already_costs_no_frame_but_cannot_hang_the_game()
    {
        using var app = TestApp.Start();
        app.Tasks.Run(Say("a", Wait.For(app.Tasks.Run(Say("b"))), Wait.Until(() => true)));
        Assert.Equal("b 0, b end, a 0, a 1, a 2, a end", Said);

        IEnumerator<Wait> Restless()
        {
            while (true)
                yield return Wait.Until(() => true);
        }
        Assert.True(app.Tasks.Run(Restless()).Running);
        app.Step(Frame);
    }

    [Theory]
    [InlineData(Busy.Replace, "a 0, a end, b 0", "b 1, b end")]
    [InlineData(Busy.Drop, "a 0", "a 1, a end")]
    [InlineData(Busy.Wait, "a 0", "a 1, a end, b 0, b 1, b end")]
    public void A_single_task_replaces_drops_or_waits(Busy busy, string atOnce, string later)
    {
        using var app = TestApp.Start();
        app.Tasks.RunSingle("tag", () => Say("a", Wait.Seconds(0.1f)), busy);
        app.Tasks.RunSingle("tag", () => Say("b", Wait.Seconds(0.1f)), busy);
        Assert.Equal(atOnce, Said);
        app.Run(0.3f);
        Assert.Equal(later, Said);

        var slot = new TaskSlot(app);
        slot.Run(() => Say("a", Wait.Seconds(0.1f)), busy);
        slot.Run(() => Say("b", Wait.Seconds(0.1f)), busy);
        Assert.Equal(atOnce, Said);
        Assert.True(slot.Running);
        app.Run(0.3f);
        Assert.Equal(later, Said);
        Assert.False(slot.Running);
    }

    [Fact]
    public void A_queue_can_lose_its_last_or_all()
    {
        using var app = TestApp.Start();
        var slot = new TaskSlot(app);
        var first = slot.Run(() => Say("a", Wait.Frame), Busy.Wait);
        slot.Run(() => Say("b", Wait.Frame), Busy.Wait).Kill();
        Assert.True(first.Running);
        slot.Run(() => Say("c", Wait.Frame), Busy.Wait);
        slot.Kill();
        app.Run(0.1f);
        Assert.Equal("a 0, a end", Said);
    }

    [Fact]
    public void A_bound_task_ends_silently_with_its_object()
    {
        using var app = TestApp.Start();
        var scene = app.Scenes.Active!;
        var (hidden, flickering, destroyed) = (scene.Add("1"), scene.Add("2"), scene.Add("3"));
        app.Tasks.Run(Say("hidden", Wait.Seconds(1)), hidden);
        app.Tasks.Run(Say("flickering", Wait.Seconds(1)), flickering);
        app.Tasks.Run(Say("destroyed", Wait.Seconds(1)), destroyed);
        hidden.Active = false;
        flickering.Active = false;
        flickering.Active = true;
        destroyed.Destroy();
        app.Tasks.Run(Say("never"), hidden);
        _lines.Clear();
        app.Step(Frame);
        Assert.Equal("hidden end, flickering end, destroyed end", Said);
    }

    [Fact]
    public void A_task_lasts_only_while_its_condition_holds()
    {
        using var app = TestApp.Start();
        var open = true;
        app.Tasks.Run(Say("a", Wait.Seconds(1)), runWhile: () => open);
        open = false;
        app.Step(Frame);
        Assert.Equal("a 0, a end", Said);
    }

    [Fact]
    public void The_fixed_step_comes_several_times_in_a_slow_frame()
    {
        using var app = TestApp.Start();
        app.Tasks.Run(Say("a", Wait.Frame, Wait.Frame, Wait.Seconds(0.04f)), fixedStep: true);
        app.Step(0.0401f);
        Assert.Equal("a 0, a 1, a 2", Said);
        app.Step(0.0401f);
        Assert.Equal("a 3, a end", Said);
    }

    [Fact]
    public void Pausing_keeps_the_rest_of_a_wait_and_holds_what_is_waited_for()
    {
        using var app = TestApp.Start();
        var inner = app.Tasks.Run(Say("inner", Wait.Seconds(0.1f)));
        var outer = app.Tasks.Run(Say("outer", Wait.For(inner)));
        app.Run(0.05f);
        outer.Pause();
        app.Run(1);
        Assert.True(inner.Running && outer.Running);
        outer.Resume();
        app.Run(0.03f);
        Assert.Equal("inner 0, outer 0", Said);
        app.Run(0.02f);
        Assert.Equal("inner 1, inner end, outer 1, outer end", Said);
    }

    [Fact]
    public void A_task_can_pause_itself()
    {
        using var app = TestApp.Start();
        var slot = new TaskSlot(app);
        IEnumerator<Wait> Pausing()
        {
            yield return Wait.Seconds(0.1f);
            slot.Pause();
            yield return Wait.Seconds(0.1f);
            _lines.Add("on");
        }
        slot.Run(Pausing);
        app.Run(1);
        Assert.Equal("", Said);
        slot.Resume();
        app.Run(0.05f);
        Assert.Equal("", Said);
        app.Run(0.06f);
        Assert.Equal("on", Said);
    }

    [Fact]
    public void Killing_ends_what_is_waited_for_unless_others_wait_too()
    {
        using var app = TestApp.Start();
        var own = app.Tasks.Run(Say("own", Wait.Seconds(1)));
        var shared = app.Tasks.Run(Say("shared", Wait.Seconds(1)));
        var outer = app.Tasks.Run(Say("outer", Wait.For(Say("part", Wait.For(own)))));
        var one = app.Tasks.Run(Say("one", Wait.For(shared)));
        app.Tasks.Run(Say("two", Wait.For(shared)));
        _lines.Clear();
        outer.Kill();
        one.Kill();
        Assert.Equal("own end, part end, outer end, one end", Said);
        Assert.True(shared.Running);
    }

    [Fact]
    public void Tasks_are_killed_and_counted_by_tag_or_all_together()
    {
        using var app = TestApp.Start();
        app.Tasks.Run(Say("a", Wait.Frame), tag: "x");
        app.Tasks.Run(Say("b", Wait.Frame), tag: "x", fixedStep: true);
        app.Tasks.Run(Say("c", Wait.Frame), tag: "y");
        app.Tasks.Run(Say("over"), tag: "x");
        Assert.Equal((2, 0, 1), (app.Tasks.Kill("x"), app.Tasks.Kill("x"), app.Tasks.KillAll()));
    }

    [Fact]
    public void A_task_can_kill_itself_and_ends_at_its_next_wait()
    {
        using var app = TestApp.Start();
        var slot = new TaskSlot(app);
        IEnumerator<Wait> Suicide()
        {
            try
            {
                yield return Wait.Frame;
                slot.Kill();
                _lines.Add("still here");
                yield return Wait.Frame;
                _lines.Add("too late");
            }
            finally
            {
                _lines.Add("end");
            }
        }
        slot.Run(Suicide);
        app.Run(0.1f);
        Assert.Equal("still here, end", Said);
    }

    [Fact]
    public void A_failing_task_ends_alone_and_is_reported()
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        IEnumerator<Wait> Fail()
        {
            yield return Wait.Frame;
            throw new InvalidOperationException();
        }
        app.Tasks.Run(Say("outer", Wait.For(Fail())));
        app.Tasks.Run(Say("other", Wait.Frame));
        app.Step(Frame);
        Assert.Single(errors);
        Assert.Equal("outer 0, other 0, outer end, other 1, other end", Said);
    }

    [Fact]
    public void Delayed_calls_come_in_time_and_can_be_cancelled()
    {
        using var app = TestApp.Start();
        var thing = app.Scenes.Active!.Add("thing");
        app.Tasks.Call(0, () => _lines.Add("now"));
        Assert.Equal("now", Said);
        app.Tasks.Call(0.1f, () => _lines.Add("later"));
        app.Tasks.Call(0.1f, () => _lines.Add("cancelled")).Kill();
        app.Tasks.Call(0.1f, () => _lines.Add("gone"), thing);
        thing.Destroy();
        app.Run(0.2f);
        Assert.Equal("later", Said);
    }

    [Fact]
    public void A_paused_program_stands_still()
    {
        using var app = TestApp.Start();
        var thing = app.Scenes.Active!.Add("thing");
        thing.MoveXTo(1, 0.05f);
        app.Tasks.Run(Say("a", Wait.Frame));
        app.Paused = true;
        app.Run(1);
        Assert.Equal("a 0", Said);
        Assert.Equal(0, thing.Position.X);
        app.Paused = false;
        app.Run(0.06f);
        Assert.Equal("a 1, a end", Said);
        Assert.Equal(1, thing.Position.X);
    }
}
