using System.Diagnostics;

namespace Morvane.Game.Tests;

public sealed class BuiltInServerTests
{
    [Fact]
    public void A_response_does_not_wait_for_later_requests()
    {
        var home = Directory.CreateTempSubdirectory("server-");
        // Without a simulated clock, as frames would otherwise wait for all requests.
        using (var app = new App(TestGame.Options with { Home = home.FullName }))
        using (var server = new BuiltInServer(app))
        using (var firstResponse = new ManualResetEventSlim())
        {
            bool? wasFirstDelivered = null;
            server.Execute(_ => true, _ => firstResponse.Set());
            server.Execute(_ => firstResponse.Wait(TimeSpan.FromSeconds(20)), result => wasFirstDelivered = result);
            for (var watch = Stopwatch.StartNew(); wasFirstDelivered is null && watch.Elapsed.TotalSeconds < 60; Thread.Sleep(1))
                app.Step(0.001f);
            Assert.True(wasFirstDelivered);
        }
        home.Delete(recursive: true);
    }
}
