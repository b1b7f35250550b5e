using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Deletes the player's data. The caller has to restart the game afterwards, as its state is inconsistent.</summary>
public sealed partial class DataManager
{
    /// <summary>Raised after the player's data was deleted from disk. Listeners have to clear what they hold in memory.</summary>
    public static Signal AllLocalDataDeleted { get; } = new();

    /// <summary>
    /// Counts how often the player's data was deleted. When this number changes, each <see cref="StoredRecord{T}"/> reads its file again.
    /// </summary>
    internal static int DeletionCount { get; private set; }

    /// <summary>
    /// Paths that are never deleted: purchase receipts, queued requests of other accounts, and the record that the first sign-in was rewarded.
    /// </summary>
    private static readonly string[] _protectedPaths = ["Store/", "Requests/", "Data/" + AccountConnectSO.ACCOUNT_CONNECT_DATA_FILE_NAME];

    /// <summary>Paths with data that belongs to the device, including its sign-ins. Only kept when another account is recovered.</summary>
    private static readonly string[] _deviceDataPaths =
    [
        "Languages/", "DailyBackground/", "Data/URLSprites/", $"Data/{ContentPacksSO.FileName}", "Data/google_data.qdrz", "Data/apple_data.qdrz",
        $"Data/{AnnouncementSystemSO.ANNOUNCEMENTS_FILE_NAME}", "Data/AdsRevenue",
    ];

    /// <summary>Replaces the current account with a recovered one. Data that belongs to the device is kept.</summary>
    public void AccountRecovered(string userId, string accessToken)
    {
        var consent = Settings.UsercentricsInteraction;
        DeleteDataExcept(keptPaths: [.. _protectedPaths, .. _deviceDataPaths]);
        // Consent is given or refused for this machine, not for an account.
        Settings.UsercentricsInteraction = consent;
        Settings.isGuess = Inventory.Inventory.isGuess = PlayerProfileSO.selfPlayerProfileData.isGuess = true;
        Settings.SavePlayerSettings();
        SavePlayerInfo();
        APIManager.SetRegisteredCredentialsFlag(userId);
        APIManager.RestoreQueue(userId);
        ClearCurrentTutorialData();
        SavePlayerCredentials(userId, accessToken);
        AllLocalDataDeleted.Raise();
    }

    /// <param name="isUsedElsewhere">True if the account is now used on another device. Unanswered requests are then kept, as the player may return
    /// to this account.</param>
    public void DeleteAllDataDueAuthenticationFailure(bool isUsedElsewhere)
    {
        Log.Breadcrumb($"The server answered authentication_failure for user {UserId}. Deleting all local data");
        FirebaseManager.CrashlyticsLogException(new InvalidOperationException("all_local_data_deleted_due_authentication_failure"));
        if (isUsedElsewhere)
        {
            // These wins aren't reported yet, as the game was still checking whether their golden tiles count. Report them before the queue is
            // archived.
            PlayerProgressSO.ReportUnreportedWin();
            DailyChallengeSO.ReportUnreportedWin();
            APIManager.QueuedRequests.ArchiveFor(UserId);
        }
        DeleteAllLocalData(deleteSignIn: !isUsedElsewhere);
    }

    /// <param name="deleteSignIn">Whether to also delete the names used to sign in.</param>
    public void DeleteAllLocalData(bool deleteSignIn = true)
    {
        _playerCredentials = new PlayerCredentials();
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
        AskForReviewManager.ResetAnswers();
    }

    /// <summary>Deletes the data in memory, and all files except those under the given paths.</summary>
    private void DeleteDataExcept(string[] keptPaths)
    {
        APIManager.DropConnectionAndResponses();
        foreach (var file in app.Files.All)
            if (!Array.Exists(keptPaths, path => file.StartsWith(path, StringComparison.Ordinal)))
                app.Files.Delete(file);
        DeletionCount++;
        // These objects also hold data that isn't in their files. Clear it separately.
        _playerLocalInfo = null;
        Settings.Reset();
        Inventory.DeleteLocalInventory();
        Progress.ClearLevelsDataDirectory();
        DailyChallengeSO.DeleteAllData();
        TournamentsSO.DeleteAllData();
        WeeklyObjectivesSO.DeleteAllData();
        TilesetsDataSO.DeleteAllData();
        LeaderboardsSO.DeleteData();
    }
}
