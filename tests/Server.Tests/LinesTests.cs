using System.Net;
using Microsoft.AspNetCore.Connections;

namespace Morvane.Server.Tests;

public class LinesTests
{
    /// <summary>Players who wait to be let in, faster than anybody can send them away.</summary>
    private sealed class Crowd(int players) : IConnectionListenerFactory, IConnectionListener
    {
        private int _came;

        public EndPoint EndPoint { get; } = new IPEndPoint(IPAddress.Loopback, 0);
        public ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancellationToken = default) => new(this);
        public ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancellationToken = default) =>
            new(_came++ < players ? new Player() : null);
        public ValueTask UnbindAsync(CancellationToken cancellationToken = default) => default;
        public ValueTask DisposeAsync() => default;
    }

    private sealed class Player : DefaultConnectionContext
    {
        public override void Abort(ConnectionAbortedException abortReason)
        {
        }
    }

    [Fact]
    public async Task However_many_come_no_more_are_taken_than_there_are_files_for()
    {
        var crowd = new Crowd(5000);
        var lines = new Lines(crowd, files: 1250);
        var door = await lines.BindAsync(crowd.EndPoint, TestContext.Current.CancellationToken);
        async Task<ConnectionContext?> Next() => await door.AcceptAsync(TestContext.Current.CancellationToken);
        var taken = new List<ConnectionContext>();
        while (await Next() is { } line)
        {
            taken.Add(line);
            // The last ones are told why they have to go.
            Assert.Equal(taken.Count > 750, lines.AreFull);
            if (taken.Count == 875)
                await taken[0].DisposeAsync();
        }
        Assert.Equal(876, taken.Count);
    }
}
