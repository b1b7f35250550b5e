using Morvane.Rules;

namespace Morvane.Game;

// Lightning at the start of a new level. Up to three thunder boosters are used automatically. Each of them turns three tiles golden.
public sealed partial class LevelLoader
{
    private const int MaxThundersPerLevel = 3;

    private List<MorvaneTile> _goldeneableTiles = [];
    private int _thundersToUse;
    private bool _areThundersSpent;

    /// <summary>
    /// True if the tournament grants a free thunder booster that isn't used yet. It isn't taken from the inventory, and its tiles are golden at once.
    /// </summary>
    private bool _using3GoldenTilesTournamentGift;

    /// <summary>
    /// Returns the key of the preference that marks a level in which thunder boosters were used. The mark is deleted when the level is won.
    /// </summary>
    public static string GetThundersUsedKey(int level) => $"LevelReplayed_{level}";

    private static int OwnedThunderCount => Inventory.GetBoosterAmount(E_BoosterName.thunder) / 3;

    private void DetermineThunderCount()
    {
        var level = Progress.CurrentlyPlayingLevel;
        var isTournamentLevel = Tournaments.IsTournamentActiveAndCurrentLevelParticipates;
        var struckBefore = App.Preferences.HasKey(GetThundersUsedKey(level));
        Gameplay.levelIsAlreadyParticipatingForTournament = isTournamentLevel;
        var none = (!IsDailyChallenge && Progress.DidReplayLevel) || level == 1 || struckBefore || (!isTournamentLevel && Settings.thunderOnlyDuringTournaments);
        _using3GoldenTilesTournamentGift = !none && isTournamentLevel && APIManager.IsConnected;
        _areThundersSpent = false;
        _thundersToUse = none ? 0 : Math.Clamp(OwnedThunderCount + (_using3GoldenTilesTournamentGift ? 1 : 0), 0, MaxThundersPerLevel);
        FirebaseManager.CrashlyticsCustomKey("last_level_thunders_used", $"{_thundersToUse}");
        if (_thundersToUse > 0)
            ShowThundersPanel.Raise();
    }

    private IEnumerator<Wait> C_TriggerThunders(int thundersToUse)
    {
        changesWereMade = true;
        // Keep the status if the player has already lost the level during the intro.
        if (Gameplay.Status < E_GameplayStatus.thunders_sequence)
            MorvaneBoardManager.Instance!.SetStatus(E_GameplayStatus.thunders_sequence);
        Log.Breadcrumb($"Triggering thunders {thundersToUse}");
        SpendThunders(thundersToUse);
        yield return Wait.Seconds(0.4f);
        for (var thunder = 0; thunder < thundersToUse; thunder++)
        {
            if (thunder > 0)
                yield return Wait.Seconds(App.Random.Range(0.1f, 0.45f));
            yield return Wait.For(C_ThunderCoroutine(thunder));
        }
        HideThundersPanel.Raise();
    }

    private bool HasTilesForThunder(int thunderIndex) => _goldeneableTiles.Count >= 3 * thunderIndex + 3;

    /// <summary>
    /// Saves the level after the player has paid to play it with a time limit, so that the payment isn't lost if the program is killed.
    /// </summary>
    public void SaveAfterPayment()
    {
        changesWereMade = true;
        if (_thundersToUse > 0)
            SpendThunders(_thundersToUse);
        else
            MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
    }

    /// <summary>
    /// Uses up all thunder boosters for this level at once, and saves the level. If the program is
    /// killed before the last lightning strikes, the resumed level still has all its golden tiles.
    /// </summary>
    private void SpendThunders(int thundersToUse)
    {
        if (_areThundersSpent)
            return;
        _areThundersSpent = true;
        if (!IsDailyChallenge)
            App.Preferences.Set(GetThundersUsedKey(Progress.CurrentlyPlayingLevel), 1);
        for (var thunder = 0; thunder < thundersToUse && HasTilesForThunder(thunder); thunder++)
            if (_using3GoldenTilesTournamentGift)
                _using3GoldenTilesTournamentGift = false;
            else
            {
                Inventory.UseBooster(E_BoosterName.thunder, E_BoosterOrigin.inventory, 0);
                Gameplay.shouldTriggerOutOfThunderPopUp |= OwnedThunderCount <= 0;
            }
        MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
    }

    private IEnumerator<Wait> C_ThunderCoroutine(int thunder)
    {
        if (!HasTilesForThunder(thunder))
            yield break;
        foreach (var (i, tile) in _goldeneableTiles.GetRange(3 * thunder, 3).Index())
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
