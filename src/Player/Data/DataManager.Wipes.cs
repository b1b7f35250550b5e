using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Wipes leave the game in a state that only a restart makes whole: whoever calls them restarts it.</summary>
public sealed partial class DataManager
{
    /// <summary>Whoever holds something of the player has to let go of it.</summary>
    public static Signal AllLocalDataDeleted { get; } = new();

    /// <summary>How many there were. After each a <see cref="StoredRecord{T}"/> looks for its file again.</summary>
    internal static int Wipes { get; private set; }

    /// <summary>Receipts, what other players have still to say, and that the first sign-in was rewarded: they outlive the player.</summary>
    private static readonly string[] _staying = ["Store/", "Requests/", "Data/" + AccountConnectSO.ACCOUNT_CONNECT_DATA_FILE_NAME];

    /// <summary>What the device has for whoever plays there, and who has signed in on it.</summary>
    private static readonly string[] _ofDevice =
    [
        "Languages/", "DailyBackground/", "Data/URLSprites/", $"Data/{ContentPacksSO.FileName}", "Data/google_data.qdrz", "Data/apple_data.qdrz",
        $"Data/{AnnouncementSystemSO.ANNOUNCEMENTS_FILE_NAME}", "Data/AdsRevenue",
    ];

    /// <summary>Another account takes this one's place: what belongs to the device and not to the account stays.</summary>
    public void AccountRecovered(string userId, string accessToken)
    {
        var consent = Settings.UsercentricsInteraction;
        Forget(staying: [.. _staying, .. _ofDevice]);
        // It was given on this machine: a "no" holds here whoever plays.
        Settings.UsercentricsInteraction = consent;
        Settings.isGuess = Inventory.Inventory.isGuess = PlayerProfileSO.selfPlayerProfileData.isGuess = true;
        Settings.SavePlayerSettings();
        SavePlayerInfo();
        APIManager.SetRegisteredCredentialsFlag(userId);
        APIManager.BeginQueue(userId);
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
        Forget(_staying);
        APIManager.DeleteQueue();
        if (forgetSignIn)
            AccountConnectData.DeleteData();
        else
            AccountConnectData.SignOut();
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

    /// <summary>All other files are the player's, whatever feature has written them: they go, and with them the records in memory.</summary>
    private void Forget(string[] staying)
    {
        APIManager.EndConversation();
        foreach (var file in app.Files.All)
            if (!Array.Exists(staying, path => file.StartsWith(path, StringComparison.Ordinal)))
                app.Files.Delete(file);
        Wipes++;
        // These keep something beside their records.
        _playerLocalInfo = null;
        Settings.Forget();
        Inventory.DeleteLocalInventory();
        Progress.ClearLevelsDataDirectory();
        DailyChallengeSO.DeleteAllData();
        TournamentsSO.DeleteAllData();
        WeeklyObjectivesSO.DeleteAllData();
        TilesetsDataSO.DeleteAllData();
        LeaderboardsSO.DeleteData();
    }
}
