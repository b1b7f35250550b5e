using Morvane.Rules;

namespace Morvane.Game;

// A new level begins with lightning: each thunder that the player has turns three tiles to gold.
public sealed partial class LevelLoader
{
    private const int MostThunders = 3;

    private List<MorvaneTile> _goldeneableTiles = [];
    private int _thundersToUse;
    private bool _thundersArePaid;

    /// <summary>One of them is the tournament's, and costs nothing.</summary>
    private bool _using3GoldenTilesTournamentGift;

    /// <summary>Set when lightning has struck in a level, until that is won.</summary>
    public static string LevelReplayed(int level) => $"LevelReplayed_{level}";

    private static int StoredThunders => Inventory.GetBoosterAmount(E_BoosterName.thunder) / 3;

    private void CountThunders()
    {
        var level = Progress.CurrentlyPlayingLevel;
        var counts = Tournaments.IsTournamentActiveAndCurrentLevelParticipates;
        var struckBefore = App.Preferences.Has(LevelReplayed(level));
        Gameplay.levelIsAlreadyParticipatingForTournament = counts;
        var none = (!IsDaily && Progress.DidReplayLevel) || level == 1 || struckBefore || (!counts && Settings.thunderOnlyDuringTournaments);
        _using3GoldenTilesTournamentGift = !none && counts && APIManager.IsConnected;
        _thundersArePaid = false;
        _thundersToUse = none ? 0 : Math.Clamp(StoredThunders + (_using3GoldenTilesTournamentGift ? 1 : 0), 0, MostThunders);
        FirebaseManager.CrashlyticsCustomKey("last_level_thunders_used", $"{_thundersToUse}");
        if (_thundersToUse > 0)
            ShowThundersPanel.Raise();
    }

    private IEnumerator<Wait> C_TriggerThunders(int thundersToUse)
    {
        changesWereMade = true;
        // Quick hands may have lost it already.
        if (Gameplay.Status < E_GameplayStatus.thunders_sequence)
            MorvaneBoardManager.Instance!.Enter(E_GameplayStatus.thunders_sequence);
        Log.Breadcrumb($"Triggering thunders {thundersToUse}");
        PayThunders(thundersToUse);
        yield return Wait.Seconds(0.4f);
        for (var thunder = 0; thunder < thundersToUse; thunder++)
        {
            if (thunder > 0)
                yield return Wait.Seconds(App.Random.Range(0.1f, 0.45f));
            yield return Wait.For(C_ThunderCoroutine(thunder));
        }
        HideThundersPanel.Raise();
    }

    private bool HasGoldFor(int thunder) => _goldeneableTiles.Count >= 3 * thunder + 3;

    /// <summary>The player has paid for a time limit: what lies there is his, and the level goes on with it however the game ends.</summary>
    public void KeepPaidLevel()
    {
        changesWereMade = true;
        if (_thundersToUse > 0)
            PayThunders(_thundersToUse);
        else
            MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
    }

    /// <summary>All at once, and the level with them: who is thrown out before the last one has struck finds the gold that was paid for.</summary>
    private void PayThunders(int thundersToUse)
    {
        if (_thundersArePaid)
            return;
        _thundersArePaid = true;
        if (!IsDaily)
            App.Preferences.Set(LevelReplayed(Progress.CurrentlyPlayingLevel), 1);
        for (var thunder = 0; thunder < thundersToUse && HasGoldFor(thunder); thunder++)
            if (_using3GoldenTilesTournamentGift)
                _using3GoldenTilesTournamentGift = false;
            else
            {
                Inventory.UseBooster(E_BoosterName.thunder, E_BoosterOrigin.inventory, 0);
                Gameplay.shouldTriggerOutOfThunderPopUp |= StoredThunders <= 0;
            }
        MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
    }

    private IEnumerator<Wait> C_ThunderCoroutine(int thunder)
    {
        if (!HasGoldFor(thunder))
            yield break;
        foreach (var (i, tile) in _goldeneableTiles.GetRange(3 * thunder, 3).Index())
        {
            if (!tile.IsUnderCoverGolden)
                continue;
            CountThunder.Raise();
            if (i > 0)
                yield return Wait.Seconds(App.Random.Range(0, 0.03f));
            _thunderController.ShowThunder(tile.spritesContainer);
            App.Device.Buzz(Haptic.Light + App.Random.Range(0, 3));
            yield return Wait.Seconds(0.12f);
            tile.TurnTileSpriteToGolden();
        }
    }
}
