using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>
/// Wins levels, spends coins and changes settings until the process is killed. Prints the player's state at the start and after each change, and
/// "done" at the end of the frame, when the change is saved.
/// </summary>
internal static class ScriptedPlayer
{
    public const string Token = "tok-5e1f0a93c7", PushToken = "push-81d40c6b2e";

    private static readonly Action[] _actions =
    [
        WinLevel,
        () => Inventory.IncreaseCoins(70, updateUI: true, save: true),
        () => Inventory.UseBooster(E_BoosterName.undo, E_BoosterOrigin.coins, 25),
        Settings.ToggleVibrations,
        WinLevel,
        () => Inventory.AddBoosterToInventory(E_BoosterName.shuffle, 2, save: true, "script"),
        () => Inventory.UseBooster(E_BoosterName.shuffle, E_BoosterOrigin.inventory, 0),
        () => Settings.UpdateSelectedTileset(Settings.selectedTileset == E_TilesetName.candy ? E_TilesetName.animals : E_TilesetName.candy),
        () => DataManager.Instance.SavePlayerCredentials("77", Token),
        () =>
        {
            Settings.firebaseToken = PushToken;
            APIManager.SettingsAPI.UpdateFirebaseToken(PushToken);
            Settings.SavePlayerSettings();
        },
    ];

    public static int Run(string home)
    {
        Console.WriteLine("loading");
        using var app = new App(GameStart.Options with { Home = home });
        GameStart.CreateManagers(app);
        // Changes that a server makes between two starts would look like errors.
        APIManager.Instance.webSocketManager.Simulation.IsDisconnected = true;
        FirebaseManager.Instance!.StartFirebase();
        GameManager.Instance.enableAPIDebugs = GameManager.Instance.enableSavingSystemDebugs = true;
        foreach (var load in new[] { Settings.LoadPlayerSettings, DataManager.Instance.LoadPlayerDataAsync, APIManager.LoadQueue })
            for (var task = app.Tasks.Run(load()); task.IsRunning;)
                app.Step(0.01f);
        // Without this, the next start might discard the settings as those of a deleted player.
        DataManager.Instance.SavePlayerInfo();
        app.Step(0.01f);
        Console.WriteLine($"start {State}");
        for (var i = 0; ; i++)
        {
            _actions[i % _actions.Length]();
            Console.WriteLine($"try {State}");
            app.Step(0.01f);
            Console.WriteLine("done");
        }
    }

    private static void WinLevel()
    {
        var level = Progress.CurrentlyPlayingLevel = Progress.LastAvailableLevel;
        Gameplay.currentLevel.currentLevelTotalTiles = 120;
        Progress.SetCurrentLevelScore(level, 120, 3, 10 * level, 60, 0, false, E_RewardType.none, 0);
    }

    /// <summary>Counts owed coins as paid, because the next start pays them.</summary>
    private static PlayerInventory Wallet
    {
        get
        {
            var wallet = Json.Read<PlayerInventory>(Json.Write(Inventory.Inventory));
            wallet.coins = wallet.coins + wallet.owedCoins;
            wallet.owedCoins = 0;
            return wallet;
        }
    }

    internal static string State => string.Join(' ',
        $"level {Progress.LastAvailableLevel} of {Progress.CurrentChapter}-{Progress.CurrentSubchapter}",
        $"records {Sha1.ComputeHex(Json.Write(Progress.chaptersStatus))[..8]}",
        $"wallet {Json.Write(Wallet)}",
        $"settings {Settings.vibrations} {Settings.selectedTileset}",
        $"objectives {Sha1.ComputeHex(Json.Write(Objectives.AllTimeUnclaimedObjectives))[..8]}",
        $"requests {APIManager.QueuedRequests.PendingRequests.Count} {APIManager.QueuedRequests.PendingRequests.LastOrDefault()?.request_id}",
        $"user {DataManager.Instance.UserId}{DataManager.Instance.AccessToken.Length}.");
}
