using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>
/// Wins levels, spends coins and changes settings until somebody kills the process. It says what the player has: at the start, before
/// each frame that changes something, and when that frame has ended.
/// </summary>
internal static class ScriptedPlayer
{
    public const string Token = "tok-5e1f0a93c7", PushToken = "push-81d40c6b2e";

    private static readonly Action[] _deeds =
    [
        WinLevel,
        () => Data.Inventory.IncreaseCoins(70, updateUI: true, save: true),
        () => Data.Inventory.UseBooster(E_BoosterName.undo, E_BoosterOrigin.coins, 25),
        Data.Settings.ToggleVibrations,
        WinLevel,
        () => Data.Inventory.AddBoosterToInventory(E_BoosterName.shuffle, 2, save: true, "script"),
        () => Data.Inventory.UseBooster(E_BoosterName.shuffle, E_BoosterOrigin.inventory, 0),
        () => Data.Settings.UpdateSelectedTileset(Data.Settings.selectedTileset == E_TilesetName.candy ? E_TilesetName.animals : E_TilesetName.candy),
        () => Data.SavePlayerCredentials("77", Token),
        () =>
        {
            Data.Settings.firebaseToken = PushToken;
            APIManager.SettingsAPI.UpdateFirebaseToken(PushToken);
            Data.Settings.SavePlayerSettings();
        },
    ];

    private static DataManager Data => DataManager.Instance;

    public static int Run(string home)
    {
        Console.WriteLine("loading");
        using var app = new App(GameStart.Options with { Home = home });
        GameStart.Prepare(app);
        // What a server says between two starts would be nobody's fault.
        APIManager.Instance.webSocketManager.Trial.IsCut = true;
        FirebaseManager.Instance!.StartFirebase();
        GameManager.Instance.enableAPIDebugs = GameManager.Instance.enableSavingSystemDebugs = true;
        foreach (var load in new[] { Data.Settings.LoadPlayerSettings, Data.LoadPlayerDataAsync, APIManager.LoadQueue })
            for (var task = app.Tasks.Run(load()); task.Running;)
                app.Step(0.01f);
        // Settings belong to a player who has been here before.
        Data.SavePlayerInfo();
        app.Step(0.01f);
        Console.WriteLine($"start {State}");
        for (var i = 0; ; i++)
        {
            _deeds[i % _deeds.Length]();
            Console.WriteLine($"try {State}");
            app.Step(0.01f);
            Console.WriteLine("done");
        }
    }

    private static void WinLevel()
    {
        var level = Data.Progress.CurrentlyPlayingLevel = Data.Progress.LastAvailableLevel;
        Data.GameplaySO.currentLevel.currentLevelTotalTiles = 120;
        Data.Progress.SetCurrentLevelScore(level, 120, 3, 10 * level, 60, 0, false, E_RewardType.none, 0);
    }

    /// <summary>Coins that are owed are as good as paid: the next start pays them.</summary>
    private static PlayerInventory Wallet
    {
        get
        {
            var wallet = Json.Read<PlayerInventory>(Json.Write(Data.Inventory.Inventory));
            (wallet.coins, wallet.owedCoins) = (wallet.coins + wallet.owedCoins, 0);
            return wallet;
        }
    }

    internal static string State => string.Join(' ',
        $"level {Data.Progress.LastAvailableLevel} of {Data.Progress.CurrentChapter}-{Data.Progress.CurrentSubchapter}",
        $"records {Sha1.Hex(Json.Write(Data.Progress.chaptersStatus))[..8]}",
        $"wallet {Json.Write(Wallet)}",
        $"settings {Data.Settings.vibrations} {Data.Settings.selectedTileset}",
        $"objectives {Sha1.Hex(Json.Write(Data.WeeklyObjectivesSO.AllTimeUnclaimedObjectives))[..8]}",
        $"requests {APIManager.QueuedRequests.Waiting.Count} {APIManager.QueuedRequests.Waiting.LastOrDefault()?.request_id}",
        $"user {Data.UserId}{Data.AccessToken.Length}.");
}
