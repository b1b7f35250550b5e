using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Deletes the player's data. Afterwards, the game has to be restarted, as its state is inconsistent.
public sealed partial class DataManager
{
    /// <summary>Raised after the player's data was deleted from disk. Listeners have to clear what they hold in memory.</summary>
    public static Signal AllLocalDataDeleted { get; } = new();

    /// <summary>
    /// Number of times that the player's data was deleted since the program started. When it changes, each <see cref="StoredRecord{T}"/> reads its
    /// file again.
    /// </summary>
    internal static int DataDeletionCount { get; private set; }

    /// <summary>
    /// Paths that are never deleted: purchase receipts, queued requests of other accounts, and the record that the first sign-in was rewarded.
    /// </summary>
    private static readonly string[] _protectedPaths = ["Store/", "Requests/", "Data/" + AccountConnectSO.ACCOUNT_CONNECT_DATA_FILE_NAME];

    /// <summary>
    /// Paths with data that belongs to the device, such as its sign-ins. They are kept when the game changes to a recovered account, but deleted when
    /// all local data is deleted.
    /// </summary>
    private static readonly string[] _deviceDataPaths =
    [
        "Languages/", "DailyBackground/", "Data/URLSprites/", $"Data/{ContentPacksSO.FileName}", "Data/google_data.qdrz", "Data/apple_data.qdrz",
        $"Data/{AnnouncementSystemSO.ANNOUNCEMENTS_FILE_NAME}", "Data/AdsRevenue",
    ];

    /// <summary>Replaces the current account with another one that the player has used before. The caller has to restart the game.</summary>
    /// <param name="abTests">The other account's A/B test groups.</param>
    /// <param name="wonDailyChallengeDates">Dates of the other account's won daily challenges.</param>
    public void ReplaceAccount(string userId, string accessToken, JsonData abTests, JsonData wonDailyChallengeDates)
    {
        var game = GameManager.Instance;
        // Discard the offer to continue with an account that was used earlier on this machine. Otherwise, the game would make this offer again.
        game.ClearRecoverableAccount();
        AccountRecovered(userId, accessToken);
        DailyRewardSO.AccountRecovered();
        AnnouncementsSO.AccountRecovered();
        abTestData.UpdateABTestsOnAccountRecover(abTests);
        DailyChallengeSO.RecoveredAccountDailyChallenges(wonDailyChallengeDates);
        WeeklyObjectivesSO.AccountRecovered();
        AccountConnectData.ForceLoadLanguageDataAfterAccountRecover = true;
        // The account isn't new. Don't lock features that new players only get after their first day.
        game.FirstSessionDateTime = app.Clock.Now.AddHours(-25);
        game.CurrentGameSessions = 1;
    }

    /// <summary>Deletes the current account's data, and saves the credentials of a recovered account. Data that belongs to the device is kept.</summary>
    public void AccountRecovered(string userId, string accessToken)
    {
        var consent = Settings.UsercentricsInteraction;
        DeleteDataExcept(keptPaths: [.. _protectedPaths, .. _deviceDataPaths]);
        // Consent is given or refused for this machine, not for an account.
        Settings.UsercentricsInteraction = consent;
        // The server's data has to replace these default values.
        Settings.isGuess = true;
        Inventory.Inventory.isGuess = true;
        PlayerProfileSO.selfPlayerProfileData.isGuess = true;
        Settings.SavePlayerSettings();
        SavePlayerInfo();
        APIManager.SetRegisteredCredentialsFlag(userId);
        APIManager.RestoreQueue(userId);
        ClearCurrentTutorialData();
        SavePlayerCredentials(userId, accessToken);
        AllLocalDataDeleted.Raise();
    }

    /// <param name="isUsedElsewhere">True if the account is now used on another device. Unanswered requests are then kept, as the player may sign in
    /// here again.</param>
    public void DeleteAllDataDueAuthenticationFailure(bool isUsedElsewhere)
    {
        Log.Breadcrumb($"The server answered authentication_failure for user {UserId}. Deleting all local data");
        FirebaseManager.CrashlyticsLogException(new InvalidOperationException("all_local_data_deleted_due_authentication_failure"));
        if (isUsedElsewhere)
        {
            // Wins whose golden tiles are still being checked aren't reported yet. Report them now, so that they are archived with the queue.
            RegularWin.ReportUnreported();
            DailyChallengeWin.ReportUnreported();
            APIManager.QueuedRequests.ArchiveFor(UserId);
        }
        DeleteAllLocalData(deleteSignIn: !isUsedElsewhere);
    }

    /// <param name="deleteSignIn">Whether to delete the saved Apple and Google sign-ins. If false, the player is only signed out, and the next
    /// sign-in suggests the same name.</param>
    public void DeleteAllLocalData(bool deleteSignIn = true)
    {
        _credentials.Reset();
        DeleteDataExcept(_protectedPaths);
        APIManager.DeleteQueue();
        if (deleteSignIn)
            AccountConnectData.DeleteData();
        else
            AccountConnectData.SignOut();
        app.Preferences.DeleteAll();
        AllLocalDataDeleted.Raise();
        Log.Breadcrumb("All data deleted");
    }

    /// <summary>Makes the tutorials and the request for a review appear again.</summary>
    public void ClearCurrentTutorialData()
    {
        TutorialSO.ResetAll();
        Inventory.IsPiggyBankIntroduced = false;
        AskForReviewManager.ResetReviewState();
    }

    /// <summary>Deletes the data in memory, and all files except those under <paramref name="keptPaths"/>.</summary>
    private void DeleteDataExcept(string[] keptPaths)
    {
        APIManager.CloseConnectionAndDiscardResponses();
        foreach (var file in app.Files.AllNames)
        {
            var isKept = Array.Exists(keptPaths, path => file.StartsWith(path, StringComparison.Ordinal));
            if (!isKept)
                app.Files.Delete(file);
        }
        DataDeletionCount++;
        // These objects also have data outside of their files, in memory or in the preferences.
        _firstSession.Reset();
        Settings.Reset();
        Inventory.DeleteLocalInventory();
        Progress.ClearLevelsDataDirectory();
        DailyChallengeSO.DeleteAllData();
        TournamentsSO.DeleteAllData();
        WeeklyObjectivesSO.DeleteAllData();
        TilesetsDataSO.DeleteAllData();
        LeaderboardsSO.DeleteData();
        ClubDataSO.NotifyPlayerWasKicked = false;
        ShopData.RemoveFeaturedPack();
    }
}
