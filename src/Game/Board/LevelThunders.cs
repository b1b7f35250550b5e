using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Lightning at the start of a new level. Up to three thunder boosters are used automatically. Each of them turns three tiles golden.
/// </summary>
/// <remarks>
/// The golden tiles are dealt together with all others, but look ordinary until lightning strikes them. Therefore call
/// <see cref="PrepareBoosters"/> before the tiles are dealt.
/// </remarks>
internal sealed class LevelThunders(LevelLoader loader)
{
    private const int MaxBoostersPerLevel = 3;

    private readonly ThunderAnimationController _thunderController = loader.Object.AddChild("Thunders").Add<ThunderAnimationController>();
    private bool _areBoostersSpent;

    /// <summary>Number of thunder boosters for this level, including the free one from the tournament. 0 if the level was resumed.</summary>
    public int BoosterCount { get; private set; }

    /// <summary>
    /// True if one of the boosters is a free one from the tournament. It isn't taken from the inventory. Its three tiles are golden from the start,
    /// without lightning.
    /// </summary>
    public bool HasFreeBooster { get; private set; }

    private static int OwnedBoosterCount => Inventory.GetBoosterAmount(E_BoosterName.thunder) / PlayerInventorySO.BoltsPerThunder;

    /// <summary>
    /// Returns the key of the preference that marks a level in which thunder boosters were used. The mark is deleted when the level is won.
    /// </summary>
    public static string GetBoostersUsedKey(int level) => $"LevelReplayed_{level}";

    /// <summary>
    /// Determines how many boosters will be used, and opens the panel that announces them. Also notes whether the level takes part in a tournament.
    /// </summary>
    public void PrepareBoosters()
    {
        var isTournamentLevel = Tournaments.IsTournamentActiveAndCurrentLevelParticipates;
        Gameplay.levelIsAlreadyParticipatingForTournament = isTournamentLevel;
        if (CanUseThunders(isTournamentLevel))
        {
            HasFreeBooster = isTournamentLevel && APIManager.IsConnected;
            var freeBoosterCount = HasFreeBooster ? 1 : 0;
            BoosterCount = Math.Clamp(OwnedBoosterCount + freeBoosterCount, 0, MaxBoostersPerLevel);
        }
        FirebaseManager.CrashlyticsCustomKey("last_level_thunders_used", $"{BoosterCount}");
        if (BoosterCount > 0)
            LevelLoader.ShowThundersPanel.Raise();
    }

    private static bool CanUseThunders(bool isTournamentLevel)
    {
        var level = Progress.CurrentlyPlayingLevel;
        var wasWonBefore = !Gameplay.IsDailyChallenge && Progress.DidReplayLevel;
        // A daily challenge has no mark of its own, so this checks the player's regular level.
        var wereThundersUsedBefore = MorvaneGame.App.Preferences.HasKey(GetBoostersUsedKey(level));
        if (level == 1 || wasWonBefore || wereThundersUsedBefore)
            return false;
        return isTournamentLevel || !Settings.thunderOnlyDuringTournaments;
    }

    private List<MorvaneTile> FindGoldenTiles() => loader.AllTiles.FindAll(tile => tile.Type == E_TileType.golden_stone);

    /// <summary>
    /// Uses up all thunder boosters for this level at once, unless they were spent before. The caller must save the level in the same frame. Otherwise,
    /// the resumed level could lack golden tiles if the program is killed before the last lightning strikes.
    /// </summary>
    public void SpendBoosters()
    {
        if (_areBoostersSpent || BoosterCount == 0)
            return;
        _areBoostersSpent = true;
        if (!Gameplay.IsDailyChallenge)
            MorvaneGame.App.Preferences.Set(GetBoostersUsedKey(Progress.CurrentlyPlayingLevel), 1);
        // A small board may have fewer golden triples than boosters. The surplus boosters aren't spent.
        var usedBoosterCount = Math.Min(BoosterCount, FindGoldenTiles().Count / 3);
        var paidBoosterCount = HasFreeBooster ? usedBoosterCount - 1 : usedBoosterCount;
        for (var i = 0; i < paidBoosterCount; i++)
        {
            Inventory.UseBooster(E_BoosterName.thunder, E_BoosterOrigin.inventory, coinCost: 0);
            if (OwnedBoosterCount <= 0)
                Gameplay.shouldTriggerOutOfThunderPopUp = true;
        }
    }

    /// <summary>Lets lightning reveal the golden tiles that still look ordinary: three for each booster, except the free one.</summary>
    public IEnumerator<Wait> C_TriggerThunders()
    {
        loader.changesWereMade = true;
        var board = MorvaneBoardManager.Instance!;
        // Keep the status if the player has already lost the level during the intro.
        if (Gameplay.Status < E_GameplayStatus.thunders_sequence)
            board.SetStatus(E_GameplayStatus.thunders_sequence);
        Log.Breadcrumb($"[{nameof(LevelLoader)}][{nameof(C_TriggerThunders)}] Triggering thunders {BoosterCount}");
        SpendBoosters();
        board.SaveCurrentGameStatus();
        yield return Wait.Seconds(0.4f);
        var goldenTiles = FindGoldenTiles();
        for (var thunderIndex = 0; thunderIndex < BoosterCount; thunderIndex++)
        {
            if (thunderIndex > 0)
                yield return Wait.Seconds(loader.App.Random.Range(0.1f, 0.45f));
            if (3 * thunderIndex + 3 <= goldenTiles.Count)
                yield return Wait.For(C_ThunderCoroutine(goldenTiles.GetRange(3 * thunderIndex, 3)));
        }
        LevelLoader.HideThundersPanel.Raise();
    }

    private IEnumerator<Wait> C_ThunderCoroutine(List<MorvaneTile> tiles)
    {
        foreach (var (i, tile) in tiles.Index())
        {
            if (!tile.IsUnderCoverGolden)
                continue;
            LevelLoader.CountThunder.Raise();
            if (i > 0)
                yield return Wait.Seconds(loader.App.Random.Range(0, 0.03f));
            _thunderController.ShowThunder(tile.spritesContainer);
            loader.App.Device.Vibrate(Haptic.Light + loader.App.Random.Range(0, 3));
            yield return Wait.Seconds(0.12f);
            tile.TurnTileSpriteToGolden();
        }
    }
}
