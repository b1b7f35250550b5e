using Morvane.Rules;
using Morvane.World;

namespace Morvane.Player;

/// <summary>Copies the player's saved data for the built-in server.</summary>
internal static class PlayerSaveDataFactory
{
    /// <returns>Null if the server's data is more complete, because the game's files were lost or the account was just recovered.</returns>
    public static PlayerSaveData? TryCreate()
    {
        try
        {
            return Inventory.NeedsServerData ? null : Create();
        }
        catch (Exception error)
        {
            // The saved data is invalid. The player's request must still reach the server, so send it without a copy of this data.
            MorvaneGame.App.ReportError(error);
            return null;
        }
    }

    private static PlayerSaveData Create()
    {
        var inventory = Inventory.Inventory;
        var objectives = Objectives;
        return new PlayerSaveData
        {
            Coins = inventory.coins + inventory.owedCoins,
            Wisdom = inventory.wisdom,
            ZenSilver = inventory.zenSilver,
            PiggyBankCoins = inventory.piggyBankCoins,
            UndoCount = inventory.boosters.booster_undo,
            MagicWandCount = inventory.boosters.booster_magic_wand,
            ShuffleCount = inventory.boosters.booster_shuffle,
            ThunderCount = inventory.boosters.booster_thunder,
            AdsRemoved = inventory.areAdsRemoved,
            CountryCode = LocalizationManager.GetPlayerCountryCode(),
            Settings = Settings.GetSettingsForServer(Profile.selfPlayerProfileData),
            WonLevels = [.. Progress.WonLevels],
            WonDailyChallenges = [.. DailyChallenges.WonDays],
            TilesetIds = [.. Tilesets.Tilesets.Where(tileset => tileset.purchased).Select(tileset => (int)tileset.name)],
            AvatarNumbers = [.. PremiumAvatars.OwnedAvatarNumbers],
            AllTimeObjectives = objectives.NeedsServerData ? [] : CopyObjectives(objectives.AllTimeObjectives),
            FirstSessionTime = ConvertToUtc(GameManager.Instance.FirstSessionDateTime),
            GamesPlayed = Profile.selfPlayerProfileData.gamesPlayed,
            WeeklyObjectives = objectives.NeedsServerData ? [] : CopyObjectives(objectives.WeeklyObjectives),
            Events = CreateEventSaveData(),
        };
    }

    private static EventSaveData CreateEventSaveData()
    {
        var zen = ZenEvent;
        var players = GoldenTileTournament;
        var clubs = ClubTournament;
        return new EventSaveData
        {
            SeasonName = players.CurrentSeason,
            FlowerCount = players.CurrentFlowers,
            CrownNames = GetCrownNames(),
            GoldenTileCount = players.CollectedTiles,
            TournamentEnd = ConvertToUtc(players.EndDate),
            AwaitsResults = players.HasPendingRewards,
            ClubTournamentEnd = ConvertToUtc(clubs.EndDate),
            AwaitsClubResults = clubs is { HasPendingRewards: true, PlayerHasCompletedTournament: false },
            ZenEventWeek = zen.CompletedWeekAndYear,
            WonZenEventLevels = zen.CurrentEventProgress,
            HasZenPass = zen.PlayerPurchasedZenPass,
            ClaimedZenRewards = GetClaimedZenRewards(),
        };
    }

    /// <summary>Returns the crowns in the reverse order of the player's profile, which begins with the latest one.</summary>
    private static List<string> GetCrownNames()
    {
        var crowns = Profile.selfPlayerProfileData.earnedGoldenTileTournamentCrowns;
        var names = crowns.ConvertAll(static crown => $"{crown.season}_{crown.level}");
        names.Reverse();
        return names;
    }

    private static List<string> GetClaimedZenRewards()
    {
        var tiers = ZenEvent.TiersData;
        var freeRewards = tiers.Where(static tier => tier.claimedFree).Select(static tier => $"tier{tier.tierIndex}_free");
        var passRewards = tiers.Where(static tier => tier.claimedPass).Select(static tier => $"tier{tier.tierIndex}_pass");
        return [.. freeRewards, .. passRewards];
    }

    private static DateTime ConvertToUtc(DateTime local) =>
        TimeZoneInfo.ConvertTimeToUtc(DateTime.SpecifyKind(local, DateTimeKind.Unspecified), MorvaneGame.App.Clock.LocalTimeZone);

    /// <summary>Copies the entries, as the game may change them while the server reads them on another thread.</summary>
    private static ObjectiveData[] CopyObjectives(List<ObjectiveData> list) => [.. list.Select(entry => entry.Copy())];
}
