using Morvane.Rules;

namespace Morvane.Game;

// Lightning at the start of a new level. Up to three thunder boosters are used automatically. Each of them turns three tiles golden.
public sealed partial class LevelLoader
{
    private const int MaxThunderBoostersPerLevel = 3;

    /// <summary>The golden tiles of the level. Each thunder booster strikes three of them, in this order.</summary>
    private List<MorvaneTile> _goldeneableTiles = [];

    /// <summary>Number of thunder boosters for this level, including the free one from the tournament.</summary>
    private int _thundersToUse;
    private bool _areThunderBoostersSpent;

    /// <summary>
    /// True while the level has an unused free thunder booster from the tournament. This booster isn't taken
    /// from the inventory. Its three tiles are golden from the start, without lightning.
    /// </summary>
    private bool _using3GoldenTilesTournamentGift;

    /// <summary>
    /// Returns the key of the preference that marks a level in which thunder boosters were used. The mark is deleted when the level is won.
    /// </summary>
    public static string GetThunderBoostersUsedKey(int level) => $"LevelReplayed_{level}";

    private static int OwnedThunderBoosterCount => Inventory.GetBoosterAmount(E_BoosterName.thunder) / PlayerInventorySO.BoltsPerThunder;

    private void DetermineThunderBoosterCount()
    {
        var isTournamentLevel = Tournaments.IsTournamentActiveAndCurrentLevelParticipates;
        Gameplay.levelIsAlreadyParticipatingForTournament = isTournamentLevel;
        var canUseThunders = CanUseThunders(isTournamentLevel);
        _using3GoldenTilesTournamentGift = canUseThunders && isTournamentLevel && APIManager.IsConnected;
        _areThunderBoostersSpent = false;
        _thundersToUse = 0;
        if (canUseThunders)
        {
            var freeBoosterCount = _using3GoldenTilesTournamentGift ? 1 : 0;
            _thundersToUse = Math.Clamp(OwnedThunderBoosterCount + freeBoosterCount, 0, MaxThunderBoostersPerLevel);
        }
        FirebaseManager.CrashlyticsCustomKey("last_level_thunders_used", $"{_thundersToUse}");
        if (_thundersToUse > 0)
            ShowThundersPanel.Raise();
    }

    private static bool CanUseThunders(bool isTournamentLevel)
    {
        var level = Progress.CurrentlyPlayingLevel;
        var wasWonBefore = !IsDailyChallenge && Progress.DidReplayLevel;
        var wereThundersUsedBefore = MorvaneGame.App.Preferences.HasKey(GetThunderBoostersUsedKey(level));
        if (level == 1 || wasWonBefore || wereThundersUsedBefore)
            return false;
        return isTournamentLevel || !Settings.thunderOnlyDuringTournaments;
    }

    private IEnumerator<Wait> C_TriggerThunders(int thundersToUse)
    {
        changesWereMade = true;
        // Keep the status if the player has already lost the level during the intro.
        if (Gameplay.Status < E_GameplayStatus.thunders_sequence)
            MorvaneBoardManager.Instance!.SetStatus(E_GameplayStatus.thunders_sequence);
        Log.Breadcrumb($"Triggering thunders {thundersToUse}");
        SpendThunderBoosters(thundersToUse);
        yield return Wait.Seconds(0.4f);
        for (var thunderIndex = 0; thunderIndex < thundersToUse; thunderIndex++)
        {
            if (thunderIndex > 0)
                yield return Wait.Seconds(App.Random.Range(0.1f, 0.45f));
            yield return Wait.For(C_ThunderCoroutine(thunderIndex));
        }
        HideThundersPanel.Raise();
    }

    private bool HasEnoughTilesForThunder(int thunderIndex) => _goldeneableTiles.Count >= 3 * thunderIndex + 3;

    /// <summary>
    /// Saves the level after the player has paid for the timer challenge, so that the payment isn't lost if the program is killed.
    /// </summary>
    public void SaveLevelAfterPayment()
    {
        changesWereMade = true;
        if (_thundersToUse > 0)
            SpendThunderBoosters(_thundersToUse);
        else
            MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
    }

    /// <summary>
    /// Uses up all thunder boosters for this level at once, and saves the level. If the program is
    /// killed before the last lightning strikes, the resumed level still has all its golden tiles.
    /// </summary>
    private void SpendThunderBoosters(int thundersToUse)
    {
        if (_areThunderBoostersSpent)
            return;
        _areThunderBoostersSpent = true;
        if (!IsDailyChallenge)
            App.Preferences.Set(GetThunderBoostersUsedKey(Progress.CurrentlyPlayingLevel), 1);
        for (var thunderIndex = 0; thunderIndex < thundersToUse && HasEnoughTilesForThunder(thunderIndex); thunderIndex++)
        {
            if (_using3GoldenTilesTournamentGift)
            {
                _using3GoldenTilesTournamentGift = false;
                continue;
            }
            Inventory.UseBooster(E_BoosterName.thunder, E_BoosterOrigin.inventory, coinCost: 0);
            if (OwnedThunderBoosterCount <= 0)
                Gameplay.shouldTriggerOutOfThunderPopUp = true;
        }
        MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
    }

    private IEnumerator<Wait> C_ThunderCoroutine(int thunderIndex)
    {
        if (!HasEnoughTilesForThunder(thunderIndex))
            yield break;
        foreach (var (i, tile) in _goldeneableTiles.GetRange(3 * thunderIndex, 3).Index())
        {
            if (!tile.IsUnderCoverGolden)
                continue;
            CountThunder.Raise();
            if (i > 0)
                yield return Wait.Seconds(App.Random.Range(0, 0.03f));
            _thunderController.ShowThunder(tile.spritesContainer);
            App.Device.Vibrate(Haptic.Light + App.Random.Range(0, 3));
            yield return Wait.Seconds(0.12f);
            tile.TurnTileSpriteToGolden();
        }
    }
}
