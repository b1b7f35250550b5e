using Morvane.Base;
using Morvane.World.People;
using Morvane.World.Storage;

namespace Morvane.World;

/// <summary>
/// The real players in memory: those who are online, and those whom the current transaction has accessed. At the end of the transaction, call
/// <see cref="SaveChanges"/> or <see cref="DiscardChanges"/>, and then <see cref="ReleaseOfflinePlayers"/>.
/// </summary>
internal sealed class LoadedPlayers(AccountTables accounts, Func<DateTime> clock, Func<int, bool> isOnline)
{
    private const int MaxCachedSummaries = 20_000;

    private readonly Dictionary<int, LoadedPlayer> _playersById = [];

    /// <summary>Ids of the players whom the current transaction has accessed, and may have changed.</summary>
    private readonly HashSet<int> _accessedIds = [];

    private readonly Dictionary<int, PlayerSummary> _summariesById = [];

    /// <summary>Loads the player with this id; null if there is none.</summary>
    public Player? Find(int id)
    {
        var loaded = _playersById.GetValueOrDefault(id) ?? Load(id);
        if (loaded is null)
            return null;
        _accessedIds.Add(id);
        return loaded.Player;
    }

    private LoadedPlayer? Load(int id)
    {
        var state = accounts.FindState(id);
        if (state is null)
            return null;
        var loaded = new LoadedPlayer(Json.Read<Player>(state), state);
        _playersById.Add(id, loaded);
        loaded.Player.CorrectFutureTimes(clock());
        return loaded;
    }

    /// <summary>
    /// Data of a player that is shown in lists; null if there is no player with this id. Lists can contain hundreds of players, so only this part of
    /// their data is cached.
    /// </summary>
    public PlayerSummary? FindSummary(int id)
    {
        if (_playersById.TryGetValue(id, out var loaded))
            return PlayerSummary.Create(loaded.Player);
        if (_summariesById.TryGetValue(id, out var cachedSummary))
            return cachedSummary;
        var state = accounts.FindState(id);
        if (state is null)
            return null;
        if (_summariesById.Count >= MaxCachedSummaries)
            _summariesById.Clear();
        var summary = PlayerSummary.Create(Json.Read<Player>(state));
        _summariesById.Add(id, summary);
        return summary;
    }

    /// <summary>Saves the players whom the current transaction has changed.</summary>
    public void SaveChanges()
    {
        foreach (var id in _accessedIds)
        {
            var loaded = _playersById[id];
            var state = Json.Write(loaded.Player);
            if (state == loaded.SavedState)
                continue;
            loaded.SavedState = state;
            accounts.SaveState(id, state);
            _summariesById.Remove(id);
        }
    }

    /// <summary>Removes the players whom the current transaction has accessed from memory, as it has failed. Their saved data is still correct.</summary>
    public void DiscardChanges()
    {
        foreach (var id in _accessedIds)
            _playersById.Remove(id);
    }

    public void ReleaseOfflinePlayers()
    {
        foreach (var id in _accessedIds)
            if (!isOnline(id))
                _playersById.Remove(id);
        _accessedIds.Clear();
    }

    /// <summary>Removes a player from memory, without saving changes by the current transaction.</summary>
    public void Remove(int id)
    {
        _playersById.Remove(id);
        _summariesById.Remove(id);
        _accessedIds.Remove(id);
    }

    /// <summary>Removes all players from memory, because changes that weren't committed yet were lost.</summary>
    public void Clear()
    {
        _playersById.Clear();
        _accessedIds.Clear();
        _summariesById.Clear();
    }

    private sealed class LoadedPlayer(Player player, string savedState)
    {
        public Player Player => player;

        /// <summary>The player's data in the database.</summary>
        public string SavedState { get; set; } = savedState;
    }
}
