/*
 * Checks when queued work reports back to the frame loop. Results of asynchronous jobs and posted
 * actions are delivered by Step, so each test fills a list from its callbacks and compares it
 * after stepping.
 */
namespace Morvane.Engine.Tests;

public class JobsTests
{
    [Fact]
    public void Job_callbacks_run_in_the_order_in_which_the_jobs_were_started()
    {
        using var app = TestApp.Start();
        var lines = new List<string>();
        foreach (var delay in (int[])[30, 1, 15])
            app.Jobs.Run(async () => { await Task.Delay(delay); return delay; }, delay => lines.Add($"{delay}"));
        // The type argument is spelled out because a lambda that only throws gives the compiler no
        // result type to infer.
        app.Jobs.Run<int>(() => throw new IOException("lost"), _ => lines.Add("never"), error => lines.Add(error.Message));
        app.Step(0.01f);
        Assert.Equal(["30", "1", "15", "lost"], lines);
    }

    [Fact]
    public void Actions_posted_by_an_action_run_in_the_next_frame_and_exceptions_stop_no_others()
    {
        using var app = TestApp.Start();
        var lines = new List<string>();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        app.Jobs.Post(() =>
        {
            app.Jobs.Post(() => lines.Add("later"));
            throw new InvalidOperationException();
        });
        app.Jobs.Post(() => lines.Add("now"));
        app.Step(0.01f);
        Assert.Equal(["now"], lines);
        // The second step must run the nested action without reporting the first exception again.
        app.Step(0.01f);
        Assert.Equal(["now", "later"], lines);
        Assert.Single(errors);
    }
}
