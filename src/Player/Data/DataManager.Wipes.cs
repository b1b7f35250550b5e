using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Wipes leave the game in a state that only a restart makes whole: whoever calls them restarts it.</summary>
public sealed partial class DataManager
{
    /// <summary>Whoever holds something of the player has to let go of it.</summary>
    public static Signal AllLocalDataDeleted { get; } = new();

    /// <summary>Another account takes this one's place: what belongs to the device and not to the account stays.</summary>
    public void AccountRecovered(string userId, string accessToken)
    {
        SaveLoadManager.DeleteFile(PLAYER_CREDENTIALS_FILE_BACKUP_NAME, PLAYER_CREDENTIALS_BACKUP_FOLDER);
        var consent = Settings.UsercentricsInteraction;
        DeletePlayerFiles();
        // It was given on this machine: a "no" holds here whoever plays.
        Settings.UsercentricsInteraction = consent;
        Settings.SavePlayerSettings();
        PlayerProfileSO.DeletePlayerProfileData();
        Progress.ClearLevelsDataDirectory();
        SavePlayerInfo();
        APIManager.SetRegisteredCredentialsFlag(userId);
        APIManager.BeginQueue(userId);
        Inventory.DeleteLocalInventory();
        LeaderboardsSO.DeleteData();
        ClubDataSO.DeleteLocalClubData();
        ExclamationMarksSO.DeleteLocalExclamationMarkData();
        ClubChatSO.DeleteData();
        TilesetsDataSO.DeleteAllData();
        PremiumAvatarsSO.DeleteAllData();
        ClearCurrentTutorialData();
        SavePlayerCredentials(userId, accessToken);
        AllLocalDataDeleted.Raise();
    }

    /// <param name="goesOnElsewhere">The player may come back to the account: what the server has not heard of stays his.</param>
    public void DeleteAllDataDueAuthenticationFailure(bool goesOnElsewhere)
    {
        Log.Breadcrumb($"User {UserId} received authentication_failure error from server, so we remove all local data");
        FirebaseManager.CrashlyticsLogException(new InvalidOperationException("all_local_data_deleted_due_authentication_failure"));
        if (goesOnElsewhere)
            APIManager.QueuedRequests.KeepFor(UserId);
        DeleteAllLocalData(forgetSignIn: !goesOnElsewhere);
    }

    /// <param name="forgetSignIn">Also by what name the player signed in.</param>
    public void DeleteAllLocalData(bool forgetSignIn = true)
    {
        _playerCredentials = new PlayerCredentials();
        SaveLoadManager.DeleteDirectory(PLAYER_CREDENTIALS_BACKUP_FOLDER);
        DeletePlayerFiles();
        SaveLoadManager.DeleteFile(ContentPacksSO.FileName, "Data");
        SaveLoadManager.DeleteDirectory("DailyBackground");
        SaveLoadManager.DeleteDirectory("Languages");
        PlayerProfileSO.DeletePlayerProfileData();
        Progress.ClearLevelsDataDirectory();
        APIManager.DeleteQueue();
        Inventory.DeleteLocalInventory();
        if (forgetSignIn)
            AccountConnectData.DeleteData();
        else
            AccountConnectData.SignOut();
        LeaderboardsSO.DeleteData();
        ClubDataSO.DeleteLocalClubData();
        ExclamationMarksSO.DeleteLocalExclamationMarkData();
        ClubChatSO.DeleteData();
        DailyChallengeSO.DeleteAllData();
        TournamentsSO.DeleteAllData();
        ZenEventSO.DeleteAllData();
        TilesetsDataSO.DeleteAllData();
        PremiumAvatarsSO.DeleteAllData();
        WeeklyObjectivesSO.DeleteAllData();
        AnnouncementsSO.DeleteAnnouncementData();
        NoMoreMovesSO.CleanFirstTimeSlotsBarFullScreenFlag();
        SeventhSlotSO.DeleteData();
        URLSpritesDatabase.DeleteAllData();
        app.Preferences.DeleteAll();
        AllLocalDataDeleted.Raise();
        Log.Breadcrumb("All data deleted");
    }

    /// <summary>Lets all tutorials, and the question for a review, come again.</summary>
    public void ClearCurrentTutorialData()
    {
        TutorialSO.ForgetAll();
        Inventory.IsPiggyBankIntroduced = false;
        AskForReviewManager.ForgetAnswers();
    }

    private void DeletePlayerFiles()
    {
        SaveLoadManager.DeleteFile(PLAYER_CREDENTIALS_FILE_NAME, "Data");
        SaveLoadManager.DeleteFile(PLAYER_INFO_FILE_NAME, "Data");
        _playerLocalInfo = null;
        SaveLoadManager.DeleteFile(PlayerSettingsSO.FileName, "");
        Settings.Forget();
        Progress.ClearCurrentLevelStatus();
    }
}
