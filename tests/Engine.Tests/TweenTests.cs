/*
 * Checks tweens and sequences by stepping a windowless app and comparing the scene object's pose,
 * the callbacks and the reported errors with expected values. Time moves only through `Step` and
 * `Run`, so a test can state what must have happened after a given number of frames. Callbacks
 * made by `Log` write to a shared list, and reading `NewEntries` empties it, so each check sees
 * what was logged since the previous read. The easing tests at the end evaluate functions
 * directly, without the tween engine. xUnit builds a new instance, and so a new app and object,
 * for each case.
 */
using System.Numerics;

namespace Morvane.Engine.Tests;

public sealed class TweenTests : IDisposable
{
    /// <summary>
    /// Equals the step used by `TestApp.Run`, so single steps and runs can be mixed while counting
    /// frames.
    /// </summary>
    private const float Frame = 1 / 60f;
    private readonly App _app = TestApp.Start();
    private readonly SceneObject _thing;
    private readonly List<string> _log = [];

    public TweenTests() => _thing = _app.Scenes.Active!.AddObject("thing");

    public void Dispose() => _app.Dispose();

    /// <summary>
    /// Reading has a side effect: a second read in a row returns an empty string. Keep the value in
    /// a variable if it is needed twice.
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

    /// <summary>
    /// Returns a callback and logs nothing itself; the line is added when the tween or sequence
    /// invokes it.
    /// </summary>
    private Action Log(string line) => () => _log.Add(line);

    /// <summary>
    /// The position is changed after the tween is created, which shows that the start value is read
    /// at the first update. The way from 0.3 to 3.3 takes 18 frames, so one frame adds 3 / 18. The
    /// tween must still run after frame 17 and end in frame 18 despite float rounding. Y keeps its
    /// 7 because the tween writes only X.
    /// </summary>
    [Fact]
    public void A_tween_starts_at_the_current_position_and_ends_exactly_at_its_target()
    {
        _thing.LocalPosition = new Vector2(0.1f, 0);
        var tween = _thing.MoveXTo(3.3f, 0.3f).SetEase(Ease.Linear);
        _thing.LocalPosition = new Vector2(0.3f, 7);
        _app.Step(Frame);
        Assert.Equal(0.3f + 3 / 18f, _thing.LocalPosition.X, 4);
        _app.Run(16 * Frame);
        Assert.True(tween.IsRunning);
        _app.Step(Frame);
        Assert.False(tween.IsRunning);
        Assert.Equal(new Vector2(3.3f, 7), _thing.LocalPosition);
    }

    /// <summary>
    /// The expected list is -1, 1, -2, 2 and so on: in the shared last frame, the tween completes
    /// before the waiting task continues. The waits add up to 2.1 seconds plus less than a frame of
    /// rounding each, so 3 seconds suffice.
    /// </summary>
    [Fact]
    public void A_tween_is_complete_when_a_task_has_waited_for_the_same_duration()
    {
        var places = new List<float>();
        IEnumerator<Wait> Move()
        {
            yield return Wait.NextFrame;
            for (var i = 1; i <= 20; i++)
            {
                // The lambda reads the loop variable when it is invoked, so it logs the right
                // number only if it runs before the task continues and increments `i`.
                _thing.MoveXTo(i, 0.01f * i).OnComplete(() => places.Add(-i));
                yield return Wait.Seconds(0.01f * i);
                places.Add(_thing.Position.X);
            }
        }
        _app.Tasks.Run(Move());
        _app.Run(3);
        Assert.Equal(Enumerable.Range(1, 20).SelectMany(i => new float[] { -i, i }), places);
    }

    /// <summary>
    /// The task creates its tweens in the middle of a step, and their first values must show at the
    /// end of that same step. `From` applies despite the delay of one second, and a duration of 0
    /// reaches its target at once.
    /// </summary>
    [Fact]
    public void A_new_tween_applies_its_start_value_before_the_frame_is_drawn()
    {
        IEnumerator<Wait> Pop()
        {
            yield return Wait.NextFrame;
            _thing.ScaleTo(1, 0.2f).From(Vector2.Zero).SetDelay(1);
            _thing.MoveXTo(5, 0);
        }
        _app.Tasks.Run(Pop());
        _app.Step(Frame);
        Assert.Equal(Vector2.Zero, _thing.LocalScale);
        Assert.Equal(5, _thing.LocalPosition.X);
        _app.Run(1.3f);
        Assert.Equal(Vector2.One, _thing.LocalScale);
    }

    /// <summary>
    /// One step can span several loops. After 2.25 seconds, `Increment` has done two passes of 10
    /// and a quarter of the third, which gives 22.5. An even number of `YoYo` passes ends at the
    /// start, hence 0.
    /// </summary>
    [Theory]
    [InlineData(LoopMode.Restart, 2.5f, 5, 10)]
    [InlineData(LoopMode.YoYo, 1.25f, 7.5f, 0)]
    [InlineData(LoopMode.Increment, 2.25f, 22.5f, 40)]
    public void Loops_restart_a_tween_reverse_it_or_continue_from_its_end(LoopMode loop, float time, float there, float atEnd)
    {
        var tween = _thing.MoveXTo(10, 1).SetRelative().SetEase(Ease.Linear).SetLoops(4, loop);
        _app.Step(time);
        Assert.Equal(there, _thing.LocalPosition.X, 3);
        _app.Step(5);
        Assert.Equal(atEnd, _thing.LocalPosition.X, 3);
        Assert.False(tween.IsRunning);
    }

    /// <summary>
    /// Sixty seconds at -50 degrees give -3000. Creating an absolute rotation removes the eight
    /// full turns at once, before any step, and leaves the same pose at -120. The target itself is
    /// not reduced, so 720 is reached as 720.
    /// </summary>
    [Fact]
    public void An_absolute_rotation_does_not_unwind_earlier_full_turns()
    {
        _thing.RotateTo(-50, 1).SetRelative().SetLoops(-1, LoopMode.Increment).SetEase(Ease.Linear).SetId("sun");
        _app.Run(60);
        Assert.Equal(-3000, _thing.LocalRotation, 0);
        Assert.Equal(1, _app.Tweens.Kill("sun"));
        _thing.RotateTo(0, 1).SetEase(Ease.Linear);
        Assert.Equal(-120, _thing.LocalRotation, 0);
        _thing.RotateTo(720, 1);
        _app.Run(1);
        Assert.Equal(720, _thing.LocalRotation);
    }

    /// <summary>
    /// The joined scaling starts with the first move but waits 0.1, so it ends at 0.15, where
    /// "call" follows. After the interval the second move runs from 0.25 to 0.35, so only "done" is
    /// missing at 0.3.
    /// </summary>
    [Fact]
    public void A_sequence_plays_its_parts_in_order_even_in_one_long_frame()
    {
        Sequence Play() => _app.Tweens.CreateSequence()
            .Append(_thing.MoveXTo(1, 0.1f).OnStart(Log("right")).OnComplete(Log("there")))
            .Join(_thing.ScaleTo(2, 0.05f).SetDelay(0.1f).OnComplete(Log("big")))
            .AppendCallback(Log("call"))
            .AppendInterval(0.1f)
            .Append(_thing.MoveXTo(1, 0.1f).SetRelative().OnStart(Log("on")))
            .InsertCallback(0.02f, Log("early"))
            .OnComplete(Log("done"));
        Play();
        _app.Run(0.3f);
        Assert.Equal("right, early, there, big, call, on", NewEntries);
        _app.Run(0.1f);
        Assert.Equal(2, _thing.LocalPosition.X);
        Assert.Equal("done", NewEntries);
        _thing.LocalPosition = Vector2.Zero;
        _thing.LocalScale = Vector2.One;
        Play();
        // The first frame ends before 0.02, so the long second step has to deliver "early" and the
        // rest together.
        _app.Step(Frame);
        _app.Step(1);
        // Within one long step, the inserted callback may come after those of the tweens it
        // overlaps. `Replace` maps that order to the exact one, so both are accepted.
        Assert.Equal("right, early, there, big, call, on, done", NewEntries.Replace("right, there, big, early", "right, early, there, big"));
        Assert.Equal((2, 2), (_thing.LocalPosition.X, _thing.LocalScale.X));
    }

    /// <summary>
    /// One pass lasts 0.2 seconds. At its end, `Restart` already shows the start of the second
    /// pass, hence 0 and not 1. The backward pass of `YoYo` does not invoke the callback, so it
    /// counts one call.
    /// </summary>
    [Theory]
    [InlineData(LoopMode.Restart, "0.5 0 0.5 1", 2)]
    [InlineData(LoopMode.YoYo, "0.5 1 0.5 0", 1)]
    [InlineData(LoopMode.Increment, "0.5 1 1.5 2", 2)]
    public void A_sequence_supports_every_kind_of_loop(LoopMode loop, string places, int calls)
    {
        _app.Tweens.CreateSequence()
            .Append(_thing.MoveXTo(0.5f, 0.1f).SetRelative())
            .AppendCallback(Log("half"))
            .Append(_thing.MoveXTo(0.5f, 0.1f).SetRelative())
            .SetLoops(2, loop);
        var seen = new List<float>();
        for (var i = 0; i < 4; i++)
        {
            _app.Run(0.1f);
            seen.Add(MathF.Round(_thing.LocalPosition.X, 3));
        }
        // The invariant culture keeps the decimal point on machines that write a comma.
        Assert.Equal(places, string.Join(' ', seen.Select(x => x.ToString(System.Globalization.CultureInfo.InvariantCulture))));
        Assert.Equal(calls, _log.Count);
    }

    /// <summary>
    /// At speed 2 the first move takes half a second. Slowing evenly from 2 to 0 within a second
    /// averages 1, which is just enough sequence time for the second move. The remaining second
    /// changes nothing.
    /// </summary>
    [Fact]
    public void The_speed_of_a_sequence_can_be_tweened()
    {
        var sequence = _app.Tweens.CreateSequence().Append(_thing.MoveXTo(1, 1)).Append(_thing.MoveXTo(4, 1).SetEase(Ease.Linear));
        sequence.Speed = 2;
        _app.Run(0.5f);
        Assert.Equal(1, _thing.LocalPosition.X, 2);
        sequence.ChangeSpeedTo(0, 1).SetEase(Ease.Linear);
        _app.Run(2);
        Assert.Equal(4, _thing.LocalPosition.X, 1);
    }

    /// <summary>
    /// The sequence counts as one, so `Pause` returns 2. Paused tweens still count as running, and
    /// rewinding invokes no callbacks. `Complete` jumps to the end, delivers the outstanding
    /// callbacks and removes both, so `Kill` finds nothing afterwards.
    /// </summary>
    [Fact]
    public void Tweens_with_the_same_id_are_paused_rewound_and_completed_together()
    {
        var other = _app.Scenes.Active!.AddObject("other");
        _thing.MoveXTo(1, 1).SetId("x").OnComplete(Log("complete")).OnKill(Log("kill"));
        _app.Tweens.CreateSequence().Append(other.MoveXTo(1, 1)).AppendCallback(Log("call")).SetId("x");
        _app.Run(0.5f);
        Assert.Equal(2, _app.Tweens.Pause("x"));
        var place = _thing.LocalPosition.X;
        _app.Run(1);
        Assert.Equal(place, _thing.LocalPosition.X);
        Assert.True(_app.Tweens.IsRunning("x"));
        _app.Tweens.Rewind("x");
        Assert.Equal((0, 0), (_thing.LocalPosition.X, other.LocalPosition.X));
        _app.Tweens.Resume("x");
        _app.Run(0.5f);
        Assert.Equal(place, _thing.LocalPosition.X, 4);
        Assert.Equal("", NewEntries);
        Assert.Equal(2, _app.Tweens.Complete("x"));
        Assert.Equal("complete, kill, call", NewEntries);
        Assert.Equal((1, 1), (_thing.LocalPosition.X, other.LocalPosition.X));
        Assert.False(_app.Tweens.IsRunning("x"));
        Assert.Equal(0, _app.Tweens.Kill("x"));
    }

    [Fact]
    public void Killing_a_tween_leaves_its_target_in_place_unless_told_to_complete()
    {
        var move = _thing.MoveXTo(1, 1).OnComplete(Log("complete")).OnKill(Log("kill"));
        _app.Tweens.CreateSequence().Append(_thing.ScaleTo(5, 1)).Join(_thing.RotateTo(90, 1)).SetId("turn");
        _app.Run(0.5f);
        // Counts the move and both parts of the sequence, because all three target the object.
        Assert.Equal(3, _app.Tweens.Kill(_thing));
        Assert.Equal("kill", NewEntries);
        Assert.False(move.IsRunning);
        var position = _thing.LocalPosition;
        var scale = _thing.LocalScale;
        _app.Run(1);
        Assert.Equal((position, scale), (_thing.LocalPosition, _thing.LocalScale));
        Assert.False(_app.Tweens.IsRunning("turn"));

        _thing.MoveXTo(1, 1).SetId("x").OnComplete(Log("complete")).OnKill(Log("kill"));
        // With `complete`, the tween first jumps to its target and reports completion, then
        // reports its end.
        Assert.Equal(1, _app.Tweens.Kill("x", complete: true));
        Assert.Equal("complete, kill", NewEntries);
        Assert.Equal(1, _thing.LocalPosition.X);
    }

    /// <summary>
    /// The tween has ended before it is rewound, so the second "there" shows that it can run
    /// through again.
    /// </summary>
    [Fact]
    public void A_kept_tween_can_be_played_again()
    {
        var tween = _thing.MoveXTo(1, 0.1f).KeepAfterEnd().OnComplete(Log("there"));
        _app.Run(0.2f);
        Assert.False(tween.IsRunning);
        tween.Rewind();
        Assert.Equal(0, _thing.LocalPosition.X);
        tween.Resume();
        _app.Run(0.2f);
        Assert.Equal("there, there", NewEntries);
    }

    /// <summary>
    /// A destroyed target ends its tweens without their completion callbacks. A sequence goes on
    /// while another of its targets exists, so "other" is logged but "alone" is not, and the
    /// endless one stops only after both objects are gone.
    /// </summary>
    [Fact]
    public void A_tween_ends_without_errors_when_its_target_is_destroyed()
    {
        var errors = new List<Exception>();
        _app.Failed += errors.Add;
        var other = _app.Scenes.Active!.AddObject("other");
        _thing.MoveXTo(1, 1).OnComplete(Log("move"));
        // If the setter ran after the destruction, the assertion would throw inside the tween and
        // reach `errors` through `Failed`, where the last check finds it.
        _app.Tweens.AnimateValue(0, 1, 1, _ => Assert.False(_thing.IsDestroyed)).SetTarget(_thing);
        _app.Tweens.CreateSequence().Append(_thing.ScaleTo(2, 1)).AppendCallback(Log("alone"));
        _app.Tweens.CreateSequence().Append(_thing.ScaleTo(2, 1)).Append(other.ScaleTo(2, 0.1f)).AppendCallback(Log("other"));
        _app.Tweens.CreateSequence().Append(other.ScaleTo(2, 0.1f)).Append(_thing.ScaleTo(2, 0.1f)).SetLoops(-1, LoopMode.YoYo).SetId("endless");
        _app.Run(0.5f);
        _thing.Destroy();
        _app.Run(1);
        Assert.Equal("other", NewEntries);
        Assert.True(_app.Tweens.IsRunning("endless"));
        other.Destroy();
        _app.Run(0.5f);
        Assert.False(_app.Tweens.IsRunning("endless"));
        Assert.Empty(errors);
    }

    [Fact]
    public void Tweens_also_run_on_inactive_objects()
    {
        _thing.Active = false;
        _thing.MoveXTo(1, 0.1f);
        _app.Run(0.1f);
        Assert.Equal(1, _thing.LocalPosition.X);
    }

    /// <summary>
    /// The run lasts several frames, so exactly two errors mean that the throwing setter was called
    /// once and its tween then stopped. The error in `OnStart` is reported too, yet the move
    /// reaches its target.
    /// </summary>
    [Fact]
    public void An_exception_ends_a_tween_if_thrown_by_its_setter_but_not_by_its_callbacks()
    {
        var errors = new List<Exception>();
        _app.Failed += errors.Add;
        var bad = _app.Tweens.AnimateValue(0, 1, 1, _ => throw new InvalidOperationException());
        _thing.MoveXTo(1, 0.1f).OnStart(() => throw new InvalidOperationException());
        _app.Run(0.1f);
        Assert.Equal(2, errors.Count);
        Assert.False(bad.IsRunning);
        Assert.Equal(1, _thing.LocalPosition.X);
    }

    /// <summary>
    /// The start value is reported as well. The large target is not representable as a float, so
    /// the last number must come from the integer itself and not from interpolation.
    /// </summary>
    [Fact]
    public void AnimateNumber_reports_each_number_once_and_ends_exactly()
    {
        _app.Tweens.AnimateNumber(3, 0, 1, n => _log.Add($"{n}"));
        _app.Run(1);
        Assert.Equal("3, 2, 1, 0", NewEntries);
        _app.Tweens.AnimateNumber(0, 2_000_000_001, 0.1f, n => _log.Add($"{n}"));
        _app.Run(0.1f);
        Assert.EndsWith(", 2000000001", NewEntries);
    }

    /// <summary>
    /// `Watch` records the extremes of each axis over the frames. The backswing reaches 1 - 0.3 *
    /// 0.75 * 0.5 = 0.8875. Both effects must end at exactly 1, not just near it.
    /// </summary>
    [Fact]
    public void Punches_and_shakes_end_at_the_original_scale()
    {
        var widest = Vector2.One;
        var smallest = Vector2.One;
        void Watch()
        {
            widest = Vector2.Max(widest, _thing.LocalScale);
            smallest = Vector2.Min(smallest, _thing.LocalScale);
        }
        _thing.PunchScale(0.3f, 1, 2, 0.5f).OnUpdate(Watch);
        _app.Run(1);
        Assert.Equal(1.3f, widest.X, 2);
        Assert.Equal(1 - 0.3f * 0.75f * 0.5f, smallest.X, 2);
        Assert.Equal(Vector2.One, _thing.LocalScale);

        widest = smallest = Vector2.One;
        _thing.ShakeScale(0.1f, 0.4f, 3).OnUpdate(Watch);
        _app.Run(0.4f);
        Assert.InRange(Vector2.Distance(widest, smallest), 0.1f, 0.3f);
        Assert.Equal(Vector2.One, _thing.LocalScale);
    }

    /// <summary>
    /// Each new punch starts while the object is still displaced by the previous ones. If it took
    /// the current pose as its rest pose, the object would end up shifted.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Punches_that_interrupt_each_other_end_at_the_original_pose_without_a_jump(bool areInSequences)
    {
        _thing.LocalPosition = new Vector2(3, 4);
        _thing.LocalRotation = 5;
        var steps = new List<float>();
        // The first punch lasts longer than those that interrupt it.
        foreach (var seconds in (float[])[1.1f, 0.5f, 0.5f, 0.5f])
        {
            var scale = _thing.PunchScale(0.2f, seconds, 1);
            var position = _thing.PunchPosition(Vector2.One, seconds, 1);
            var rotation = _thing.PunchRotation(20, seconds, 1);
            if (areInSequences)
                _app.Tweens.CreateSequence().Append(scale).Join(position).Join(rotation);
            RecordSteps(7);
        }
        // Ninety more frames outlast the first punch, which takes 66 in all.
        RecordSteps(90);
        // The upper bound rules out a jump between frames; the lower one makes sure that the
        // object moved at all.
        Assert.InRange(steps.Max(), 0.01f, 0.05f);
        Assert.Equal((Vector2.One, new Vector2(3, 4), 5), (_thing.LocalScale, _thing.LocalPosition, _thing.LocalRotation));

        void RecordSteps(int frameCount)
        {
            for (var frame = 0; frame < frameCount; frame++)
            {
                var previousScale = _thing.LocalScale.X;
                _app.Step(Frame);
                steps.Add(MathF.Abs(_thing.LocalScale.X - previousScale));
            }
        }
    }

    /// <summary>
    /// A flicker would reverse the direction in almost every frame. The 40 frames outlast both
    /// effects.
    /// </summary>
    [Fact]
    public void Short_punches_and_shakes_do_not_flicker()
    {
        Assert.InRange(CountReversals(() => _thing.PunchScale(0.2f, 0.5f)), 1, 5);
        Assert.InRange(CountReversals(() => _thing.ShakeScale(0.2f, 0.2f, maxDeviationDegrees: 0)), 1, 3);

        int CountReversals(Action startSwing)
        {
            startSwing();
            var scales = new List<float>();
            for (var frame = 0; frame < 40; frame++)
            {
                _app.Step(Frame);
                scales.Add(_thing.LocalScale.X);
            }
            // Frames without a change are dropped, so resting does not count as a reversal. Scales
            // of 1, 1.1, 1.2 and 1.1 give the signs +, + and -, which is one reversal.
            var directions = scales.Zip(scales.Skip(1), static (a, b) => MathF.Sign(b - a)).Where(static direction => direction != 0).ToList();
            return directions.Zip(directions.Skip(1)).Count(static pair => pair.First != pair.Second);
        }
    }

    /// <summary>
    /// Two jumps in one second last half a second each, so the samples alternate between the top
    /// and the ground.
    /// </summary>
    [Fact]
    public void JumpTo_reaches_the_given_height_in_each_of_its_jumps()
    {
        _thing.JumpTo(new Vector2(4, 0), 3, 2, 1);
        var heights = new List<float>();
        for (var i = 0; i < 4; i++)
        {
            _app.Run(0.25f);
            heights.Add(MathF.Round(_thing.LocalPosition.Y, 2));
        }
        Assert.Equal([3, 0, 3, 0], heights);
        Assert.Equal(new Vector2(4, 0), _thing.LocalPosition);
    }

    /// <summary>
    /// The straight connections add up to 8 units, or about 0.067 per frame. A path through the
    /// corner therefore has a frame within about half of that, below the limit of 0.05. The ratio
    /// of the longest to the shortest step shows that corners do not change the speed.
    /// </summary>
    [Fact]
    public void FollowPath_passes_through_its_points_at_constant_speed()
    {
        _thing.FollowPath([new(1, 0), new(1, 3), new(5, 3)], 2).SetEase(Ease.Linear);
        var steps = new List<float>();
        var closest = float.MaxValue;
        for (var i = 0; i < 120; i++)
        {
            var before = _thing.LocalPosition;
            _app.Step(Frame);
            steps.Add(Vector2.Distance(before, _thing.LocalPosition));
            closest = Math.Min(closest, Vector2.Distance(_thing.LocalPosition, new Vector2(1, 3)));
        }
        Assert.InRange(steps.Max() / steps.Min(), 1, 1.05f);
        Assert.InRange(closest, 0, 0.05f);
        Assert.Equal(new Vector2(5, 3), _thing.LocalPosition);
    }

    /// <summary>
    /// `InOutCubic` at 0.25, for example, is 4 * 0.25³ = 0.0625. Back and elastic eases leave the
    /// range from 0 to 1, so results must not be clamped.
    /// </summary>
    [Theory]
    [InlineData(Ease.Linear, 0.25f, 0.25f)]
    [InlineData(Ease.OutQuad, 0.5f, 0.75f)]
    [InlineData(Ease.InOutCubic, 0.25f, 0.0625f)]
    [InlineData(Ease.OutCirc, 0.5f, 0.8660f)]
    [InlineData(Ease.InExpo, 0.5f, 0.03125f)]
    [InlineData(Ease.OutBack, 0.5f, 1.0877f)]
    [InlineData(Ease.InOutBack, 0.25f, -0.0997f)]
    [InlineData(Ease.OutElastic, 0.1f, 1.25f)]
    [InlineData(Ease.InOutElastic, 0.4f, -0.1170f)]
    [InlineData(Ease.OutBounce, 0.5f, 0.7656f)]
    public void Eases_match_the_standard_easing_functions(Ease ease, float time, float value) => Assert.Equal(value, ease.Evaluate(time), 3);

    [Fact]
    public void Every_ease_leads_from_0_to_1_without_a_jump()
    {
        foreach (var ease in Enum.GetValues<Ease>())
        {
            Assert.Equal((0, 1), (ease.Evaluate(0), ease.Evaluate(1)));
            // The limit has to admit steep but continuous eases: `OutCirc` rises by about 0.045 in
            // its first thousandth. The last sample may lie slightly above 1 because `t`
            // accumulates rounding.
            for (var t = 0f; t < 1; t += 0.001f)
                Assert.True(MathF.Abs(ease.Evaluate(t) - ease.Evaluate(t + 0.001f)) < 0.05f, $"{ease} at {t}");
        }
    }

    /// <summary>
    /// The highest of the 101 samples must be the point at 0.4 itself. Used as an ease, its value
    /// of 1.2 carries a move to 10 as far as 12.
    /// </summary>
    [Fact]
    public void A_curve_passes_through_its_points_without_overshooting_them()
    {
        var curve = new Curve((0, 0), (0.4f, 1.2f), (0.7f, 0.9f), (1, 1));
        Assert.Equal([0, 1.2f, 0.9f, 1], new[] { 0, 0.4f, 0.7f, 1 }.Select(curve.Evaluate));
        Assert.Equal(1.2f, Enumerable.Range(0, 101).Max(i => curve.Evaluate(i / 100f)), 4);
        _thing.MoveXTo(10, 1).SetEase(curve);
        _app.Run(0.4f);
        Assert.Equal(12, _thing.LocalPosition.X, 2);
    }

    [Fact]
    public void Running_tweens_allocate_nothing()
    {
        // Mixes long moves with scalings of 0.1 seconds, so the measured 0.2 seconds include
        // changes of direction. Endless loops keep the tweens from ending during the measurement.
        for (var i = 0; i < 50; i++)
            (i % 2 == 0 ? (Tween)_thing.MoveTo(new Vector2(i), 9) : _thing.ScaleTo(i, 0.1f)).SetLoops(-1, LoopMode.YoYo);
        // Lets the tweens start and loop first, so that one-time allocations are not measured.
        _app.Run(1);
        TestApp.AssertAllocatesNothing(() => _app.Run(0.2f));
    }
}
