using Morvane.Base;
using Morvane.World.People;

namespace Morvane.World;

// Real players in memory, and their connections.
public sealed partial class GameWorld
{
    private const int MaxCachedSummaries = 20_000;

    /// <summary>Players who are online, and those whom the current transaction has accessed. The keys are player ids.</summary>
    private readonly Dictionary<int, LoadedPlayer> _players = [];

    /// <summary>Ids of the players whom the current transaction has accessed, and may have changed.</summary>
    private readonly HashSet<int> _accessedPlayerIds = [];

    private readonly Dictionary<int, PlayerSummary> _summaries = [];

    /// <summary>Connections of all logged-in players, by player id.</summary>
    private readonly Dictionary<int, Session> _sessions = [];

    /// <summary>The real player with this id; null if there is none. Changes to the player are saved at the end of the request.</summary>
    internal Player? FindPlayer(int id)
    {
        var loaded = _players.GetValueOrDefault(id) ?? LoadPlayer(id);
        if (loaded is null)
            return null;
        _accessedPlayerIds.Add(id);
        return loaded.Player;
    }

    private LoadedPlayer? LoadPlayer(int id)
    {
        var state = Database.FindPlayerState(id);
        if (state is null)
            return null;
        var loaded = new LoadedPlayer(Json.Read<Player>(state), state);
        _players.Add(id, loaded);
        loaded.Player.CorrectFutureTimes(Now);
        return loaded;
    }

    /// <summary>
    /// Data of a real player that is shown in lists; null if there is no player with this id. Lists can contain hundreds of players, so only this
    /// part of their data is cached.
    /// </summary>
    internal PlayerSummary? FindPlayerSummary(int id)
    {
        if (_players.TryGetValue(id, out var loaded))
            return PlayerSummary.Create(loaded.Player);
        if (_summaries.TryGetValue(id, out var cachedSummary))
            return cachedSummary;
        var state = Database.FindPlayerState(id);
        if (state is null)
            return null;
        if (_summaries.Count >= MaxCachedSummaries)
            _summaries.Clear();
        var summary = PlayerSummary.Create(Json.Read<Player>(state));
        _summaries.Add(id, summary);
        return summary;
    }

    /// <summary>Saves the players whom the current transaction has changed.</summary>
    private void SaveAccessedPlayers()
    {
        foreach (var id in _accessedPlayerIds)
        {
            var loaded = _players[id];
            var state = Json.Write(loaded.Player);
            if (state == loaded.SavedState)
                continue;
            loaded.SavedState = state;
            Database.SavePlayerState(id, state);
            _summaries.Remove(id);
        }
    }

    /// <summary>Removes the players whom the current transaction has accessed from memory, as it has failed. Their saved data is still correct.</summary>
    private void DiscardAccessedPlayers()
    {
        foreach (var id in _accessedPlayerIds)
            _players.Remove(id);
    }

    /// <summary>Called at the end of a transaction. Only players who are online stay in memory.</summary>
    private void ReleaseAccessedPlayers()
    {
        foreach (var id in _accessedPlayerIds)
            if (!IsOnline(id))
                _players.Remove(id);
        _accessedPlayerIds.Clear();
    }

    internal bool IsOnline(int playerId) => _sessions.ContainsKey(playerId);

    /// <summary>Logs in a player on this connection, and closes the player's previous connection.</summary>
    internal void LogIn(Session session, int playerId)
    {
        if (_sessions.TryGetValue(playerId, out var previousSession) && previousSession != session)
            previousSession.Close();
        _sessions[playerId] = session;
        session.PlayerId = playerId;
        session.IsReplaying = true;
    }

    internal void LogOut(Session session)
    {
        // The player may already have logged in again, on another connection.
        if (_sessions.GetValueOrDefault(session.PlayerId) == session)
            UnloadPlayer(session.PlayerId);
        session.PlayerId = 0;
    }

    /// <summary>Removes a deleted player from memory, and closes the connection.</summary>
    internal void RemovePlayer(int playerId)
    {
        _sessions.GetValueOrDefault(playerId)?.Close();
        UnloadPlayer(playerId);
    }

    private void UnloadPlayer(int playerId)
    {
        _sessions.Remove(playerId);
        _players.Remove(playerId);
        _summaries.Remove(playerId);
        _accessedPlayerIds.Remove(playerId);
    }

    /// <summary>Sends a push message to a player, if they are online.</summary>
    internal void SendPush(int playerId, string message)
    {
        if (!_sessions.TryGetValue(playerId, out var session))
            return;
        _outgoingMessages.Add((session, message));
        session.ChangeUnsentCharacterCount(message.Length);
    }

    private sealed class LoadedPlayer(Player player, string savedState)
    {
        public Player Player => player;

        /// <summary>The player's data in the database.</summary>
        public string SavedState { get; set; } = savedState;
    }
}
