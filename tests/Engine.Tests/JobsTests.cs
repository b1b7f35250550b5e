namespace Morvane.Engine.Tests;

public class JobsTests
{
    [Fact]
    public void Answers_come_in_the_order_of_the_jobs_however_long_each_takes()
    {
        using var app = TestApp.Start();
        var lines = new List<string>();
        foreach (var delay in (int[])[30, 1, 15])
            app.Jobs.Run(async () => { await Task.Delay(delay); return delay; }, took => lines.Add($"{took}"));
        app.Jobs.Run<int>(() => throw new IOException("lost"), _ => lines.Add("never"), error => lines.Add(error.Message));
        app.Step(0.01f);
        Assert.Equal(["30", "1", "15", "lost"], lines);
    }

    [Fact]
    public void What_is_posted_meanwhile_waits_for_the_next_frame_and_a_failure_for_nobody()
    {
        using var app = TestApp.Start();
        var (lines, errors) = (new List<string>(), new List<Exception>());
        app.Failed += errors.Add;
        app.Jobs.Post(() =>
        {
            app.Jobs.Post(() => lines.Add("later"));
            throw new InvalidOperationException();
        });
        app.Jobs.Post(() => lines.Add("now"));
        app.Step(0.01f);
        Assert.Equal(["now"], lines);
        app.Step(0.01f);
        Assert.Equal(["now", "later"], lines);
        Assert.Single(errors);
    }
}
