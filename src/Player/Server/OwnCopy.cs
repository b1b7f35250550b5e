using Morvane.Rules;
using Morvane.World;

namespace Morvane.Player;

/// <summary>What the player has by the game's own files, for the world at home.</summary>
internal static class OwnCopy
{
    /// <returns>None while the files are not the player's: his account has just come back, or they were lost. Then the world knows more.</returns>
    public static HomeCopy? Take()
    {
        var data = DataManager.Instance;
        if (data.Inventory.IsUnknown)
            return null;
        var (wallet, objectives) = (data.Inventory.Inventory, data.WeeklyObjectivesSO);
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
            Settings = data.Settings.ForServer(data.PlayerProfileSO.selfPlayerProfileData),
            Levels = [.. data.Progress.WonLevels],
            Days = [.. data.DailyChallengeSO.WonDays],
            Tilesets = [.. data.TilesetsDataSO.Tilesets.Where(tileset => tileset.purchased).Select(tileset => (int)tileset.name)],
            Avatars = [.. data.PremiumAvatarsSO.Owned],
            AllTimeObjectives = Copy(objectives.AllTimeObjectives),
            FirstSession = TimeZoneInfo.ConvertTimeToUtc(DateTime.SpecifyKind(GameManager.Instance.FirstSessionDateTime, DateTimeKind.Unspecified), MorvaneGame.App.Clock.Zone),
            GamesPlayed = data.PlayerProfileSO.selfPlayerProfileData.gamesPlayed,
            WeeklyObjectives = Copy(objectives.WeeklyObjectives),
        };
    }

    /// <summary>The game goes on counting while the world reads.</summary>
    private static ObjectiveData[] Copy(List<ObjectiveData> list) => [.. list.Select(entry => entry.Copy())];
}
