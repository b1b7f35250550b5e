using Morvane.Rules;
using Morvane.World;

namespace Morvane.Player;

/// <summary>Copies the player's data from the game's own files for the built-in server.</summary>
internal static class OwnCopy
{
    /// <returns>Null if the server's data is more complete than the files, because they were lost or the account was just recovered.</returns>
    public static HomeCopy? Take()
    {
        try
        {
            return Inventory.IsGuess ? null : TakeAll();
        }
        catch (Exception error)
        {
            // The files contain invalid data. Continue without a copy, as the player's request must still reach the server.
            MorvaneGame.App.Report(error);
            return null;
        }
    }

    private static HomeCopy TakeAll()
    {
        var (wallet, objectives) = (Inventory.Inventory, Objectives);
        return new HomeCopy
        {
            Coins = wallet.coins + wallet.owedCoins,
            Wisdom = wallet.wisdom,
            ZenSilver = wallet.zenSilver,
            PiggyBank = wallet.piggyBankCoins,
            Undo = wallet.boosters.booster_undo,
            MagicWand = wallet.boosters.booster_magic_wand,
            Shuffle = wallet.boosters.booster_shuffle,
            Thunder = wallet.boosters.booster_thunder,
            AdsRemoved = wallet.areAdsRemoved,
            Country = LocalizationManager.GetPlayerCountryCode(),
            Settings = Settings.ForServer(Profile.selfPlayerProfileData),
            Levels = [.. Progress.WonLevels],
            Days = [.. DailyChallenges.WonDays],
            Tilesets = [.. Tilesets.Tilesets.Where(tileset => tileset.purchased).Select(tileset => (int)tileset.name)],
            Avatars = [.. PremiumAvatars.Owned],
            AllTimeObjectives = objectives.IsGuess ? [] : Copy(objectives.AllTimeObjectives),
            FirstSession = ToUniversal(GameManager.Instance.FirstSessionDateTime),
            GamesPlayed = Profile.selfPlayerProfileData.gamesPlayed,
            WeeklyObjectives = objectives.IsGuess ? [] : Copy(objectives.WeeklyObjectives),
            Events = TakeEvents(),
        };
    }

    private static EventsCopy TakeEvents()
    {
        var (zen, players, clubs) = (ZenEvent, GoldenTileTournament, ClubTournament);
        return new EventsCopy
        {
            Season = players.CurrentSeason,
            Flowers = players.CurrentFlowers,
            Crowns = [.. Profile.selfPlayerProfileData.earnedGoldenTileTournamentCrowns.Select(static crown => $"{crown.season}_{crown.level}").Reverse()],
            GoldenTiles = players.CollectedTiles,
            TournamentEnd = ToUniversal(players.End),
            AwaitsResults = players.HasPendingRewards,
            ClubTournamentEnd = ToUniversal(clubs.End),
            AwaitsClubResults = clubs is { HasPendingRewards: true, PlayerHasCompletedTournament: false },
            ZenWeek = zen.CompletedWeekAndYear,
            ZenProgress = zen.CurrentEventProgress,
            ZenPass = zen.PlayerPurchasedZenPass,
            ZenClaimed = [.. zen.TiersData.Where(static tier => tier.claimedFree).Select(static tier => $"tier{tier.tierIndex}_free"),
                .. zen.TiersData.Where(static tier => tier.claimedPass).Select(static tier => $"tier{tier.tierIndex}_pass")],
        };
    }

    private static DateTime ToUniversal(DateTime local) =>
        TimeZoneInfo.ConvertTimeToUtc(DateTime.SpecifyKind(local, DateTimeKind.Unspecified), MorvaneGame.App.Clock.Zone);

    /// <summary>Copies the entries, as the game may change them while the server reads them on another thread.</summary>
    private static ObjectiveData[] Copy(List<ObjectiveData> list) => [.. list.Select(entry => entry.Copy())];
}
