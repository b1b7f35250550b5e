using System.Net;
using Microsoft.AspNetCore.Connections;

namespace Morvane.Server.Tests;

public class ConnectionLimitTests
{
    /// <summary>Players who all connect at the same moment, faster than surplus connections can be closed.</summary>
    private sealed class Crowd(int playerCount) : IConnectionListenerFactory, IConnectionListener
    {
        private int _acceptedCount;

        public EndPoint EndPoint { get; } = new IPEndPoint(IPAddress.Loopback, 0);
        public ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancellationToken = default) => new(this);
        public ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancellationToken = default) =>
            new(_acceptedCount++ < playerCount ? new Player() : null);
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
    public async Task The_number_of_open_connections_is_limited_by_the_files_that_the_process_may_open()
    {
        var crowd = new Crowd(5000);
        var limiter = new ConnectionLimiter(crowd, maxOpenFiles: 1250);
        var listener = await limiter.BindAsync(crowd.EndPoint, TestContext.Current.CancellationToken);
        async Task<ConnectionContext?> AcceptNext() => await listener.AcceptAsync(TestContext.Current.CancellationToken);
        var accepted = new List<ConnectionContext>();
        while (await AcceptNext() is { } connection)
        {
            accepted.Add(connection);
            // The last connections are only accepted to tell the games that the server is full.
            Assert.Equal(accepted.Count > 750, limiter.IsNearlyFull);
            if (accepted.Count == 875)
                await accepted[0].DisposeAsync();
        }
        Assert.Equal(876, accepted.Count);
    }
}
