using Morvane.Rules;

namespace Morvane.Game.Tests.Data;

public sealed class WipeTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartWithEmptyPage();
    private readonly StoredRecord<List<string>> _newFeatureRecord = new("of_a_new_feature.json");

    public WipeTests()
    {
        DataManager.Instance.SavePlayerCredentials("77", "old-token");
        DataManager.Instance.SavePlayerInfo();
        Settings.UsercentricsInteraction = PlayerSettingsSO.ConsentDenied;
        Settings.SavePlayerSettings();
        Inventory.IncreaseCoins(5, updateUI: false, save: true);
        PremiumAvatars.AddAvatarToCollection(31);
        ContentPacks.SetCJKDownloadStatus(true);
        SaveLoadManager.SaveFile("{}", "CurrentLevelStatus.json", "");
        SaveLoadManager.SaveFile("{}", "German.json", "Languages");
        _newFeatureRecord.Record.Add("lives in Rome");
        _newFeatureRecord.Save();
        foreach (var key in new[] { "Tutorial_Level_-8_completed", "Tutorial_Level_51_completed", "HolidaySeason", "notify_player_was_kicked" })
            _pilot.App.Preferences.Set(key, 1);
        Shop.featuredPackData = new HolidayPackData { shopItemType = E_ShopItemType.holiday_new_year };
        _pilot.Execute("wait 1");
    }

    private string[] RemainingFiles => [.. Directory.EnumerateFiles(_pilot.App.Storage.Home, "*", SearchOption.AllDirectories)
        .Select(file => Path.GetRelativePath(_pilot.App.Storage.Home, file).Replace('\\', '/'))
        .Where(file => file.StartsWith("files/")).Select(file => file[6..]).Order(StringComparer.Ordinal)];

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void A_failed_authentication_deletes_all_data_of_the_player()
    {
        DataManager.Instance.DeleteAllDataDueAuthenticationFailure(isUsedElsewhere: false);
        _pilot.RunFrame();
        Assert.Equal([], RemainingFiles);
        Assert.Empty(_newFeatureRecord.Record);
        Assert.Equal("{}", File.ReadAllText(_pilot.App.Storage.Home + "/preferences.json"));
        Assert.Equal((false, false, false),
            (DataManager.Instance.IsPlayerRegistered, DataManager.Instance.PlayerCredentialsExists, DataManager.Instance.PlayerInfoSaved));
    }

    /// <summary>Includes wins that wait for the server to say whether their golden tiles count.</summary>
    [Fact]
    public void Wins_are_kept_if_the_account_continues_on_another_computer()
    {
        _pilot.App.Preferences.Set("UnreportedWin", """{"level":131,"stars":3,"rewardType":0,"rewardAmount":0,"goldenTiles":9}""");
        _pilot.App.Preferences.Set("unreported_daily_challenge_win", "2026-12-26 9");
        DataManager.Instance.DeleteAllDataDueAuthenticationFailure(isUsedElsewhere: true);
        Assert.Empty(Requests.Queued);
        APIManager.RestoreQueue("77");
        Assert.Equal(["level_complete", "level_complete"], Requests.Queued.Select(static record => record.request));
    }

    [Fact]
    public void Recovering_an_account_keeps_only_the_data_that_belongs_to_the_device()
    {
        DataManager.Instance.AccountRecovered("88", "new-token");
        _pilot.RunFrame();
        Assert.Equal(["Data/ContentPacksData.qdrz", "Data/player_credentials.qdrz", "Data/player_info.qdrz", "Languages/German.json",
            "PlayerCredentials/player_credentials_backup.qdrk", "playerSettings.json"], RemainingFiles);
        Assert.Empty(_newFeatureRecord.Record);
        Assert.False(Settings.CanCollectData);
        Assert.Equal((true, false, false), (_pilot.App.Preferences.HasKey("HolidaySeason"), _pilot.App.Preferences.HasKey("Tutorial_Level_-8_completed"),
            _pilot.App.Preferences.HasKey("Tutorial_Level_51_completed")));
        Assert.Equal((false, E_ShopItemType.unknown), (Club.NotifyPlayerWasKicked, Shop.featuredPackData.shopItemType));
        Assert.InRange((_pilot.App.Clock.Now - DataManager.Instance.GetPlayerInfoCompleteDate()).TotalSeconds, 0, 1);
        Assert.Equal(("88", "new-token"), (DataManager.Instance.UserId, DataManager.Instance.AccessToken));
    }
}
