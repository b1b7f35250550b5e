using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>Starts the game under the control of a <see cref="Pilot"/>, and adds the commands and states that are specific to this game.</summary>
public static class GamePilot
{
    /// <summary>Maximum seconds that the game or a level may take to start.</summary>
    internal const float MaxStartupSeconds = 10;

    /// <param name="disableAdsAndNews">
    /// Switches off ads and news, which would disturb tests of a single screen. See <see cref="PilotedGame"/>.
    /// </param>
    public static Pilot Start(AppOptions options, bool inWindow = false, bool disableAdsAndNews = false)
    {
        var game = new PilotedGame(disableAdsAndNews);
        var pilot = new Pilot(options, game.Start, inWindow);
        game.AddCommands(pilot);
        pilot.AddStateCheck(name => name == "playing" && Gameplay.playerIsInGameplay);
        pilot.AddStateCheck(IsGameStateOrOpenScreen);
        AddTestSceneCommands(pilot);
        AddScreenCommands(pilot);
        LevelCommands.AddTo(pilot);
        AddLevelPlayerCommands(pilot);
        AddInventoryCommands(pilot);
        AddFailureCommands(pilot);
        return pilot;
    }

    /// <summary>Waits until the game has started and the player is on the dashboard, or in the first level.</summary>
    internal static void WaitForDashboard(Pilot pilot)
    {
        if (!pilot.WaitFor(SceneNames.Dashboard, MaxStartupSeconds))
            throw new PilotException("The game does not start");
        // The game takes new players straight to the first level. Wait for that level, otherwise it would open while the command runs.
        while (GameManager.CurrentGameState == E_CurrentGameState.none)
            pilot.RunFrame();
    }

    private static bool IsGameStateOrOpenScreen(string name)
    {
        if (name == $"{GameManager.CurrentGameState}")
            return true;
        return ScreensManager.Instance is { AreAllScreensClosed: false } screens && name == $"{screens.currentScreenName}";
    }

    private static void AddTestSceneCommands(Pilot pilot)
    {
        AddScene("stage", "opens a test screen with everything that the engine can show", EngineDemo.Build);
        AddScene("tiles", "opens a board with its queue bar, without the rest of the game", TilesDemo.Build);
        AddScene("crowd", "like tiles, but with the largest number of tiles that a level can have", TilesDemo.BuildLargeBoard);
        AddScene("effects", "opens a test screen with a button for each animation and effect", EffectsDemo.Build);
        AddScene("spiral", "shows tiles that fly to a point in curves", SpiralAnimationTest.Build);
        AddScene("chapters", "opens a test screen that downloads chapters and shows their pictures", TestSceneManager.Build);
        pilot.AddCommand("dialogs FILE", "saves a picture of all message dialogs, each in the language in which it is longest", file =>
        {
            using var sheet = DialogSheet.Draw(pilot);
            sheet.Save(file);
        });
        pilot.AddCommand("packs FILE", "saves a picture of all packs in the shop, in English and German", file =>
        {
            using var sheet = PackSheet.Draw(pilot);
            sheet.Save(file);
        });

        void AddScene(string name, string help, Action<Scene> build) => pilot.AddCommand(name, help, _ =>
        {
            pilot.App.Scenes.Register(name, build);
            pilot.App.Scenes.Load(name);
            pilot.RunFrame();
        });
    }

    private static void AddScreenCommands(Pilot pilot)
    {
        pilot.AddCommand("open SCREEN", "opens a screen from wherever the player is: open ChapterOverview", name => OpenScreen(pilot, name));
        pilot.AddCommand("language NAME", "changes the language, which takes effect after a restart: language German", ChangeLanguage);
        pilot.AddCommand("film SECONDS STEP FILE", "lets the game run, and saves a small picture of each step on one sheet: film 2 0.1 run.png",
            arguments => SaveFrames(pilot, arguments));
        pilot.AddCommand("tutorial ID", "shows a tutorial, even if it was already seen or isn't due yet: tutorial 51", ShowTutorial);
        pilot.AddCommand("praise N", "shows the praise for N good triples in a row, for a quick triple (cool), or for an empty queue (clear)", ShowPraise);
    }

    /// <summary>Adds commands that play by taps, like a player.</summary>
    private static void AddLevelPlayerCommands(Pilot pilot)
    {
        pilot.AddCommand("autoplay [SECONDS]", "plays the current level by taps until it is won, with a pause before each", pause =>
        {
            var hasPause = float.TryParse(pause, CultureInfo.InvariantCulture, out var seconds);
            return new LevelPlayer(pilot, secondsBeforeTap: hasPause ? seconds : 0).PlayAndDescribeResult();
        });
        pilot.AddCommand("lose", "loses the current level by taking different tiles until no move is left", _ =>
        {
            new LevelPlayer(pilot).LoseLevel();
        });
        pilot.AddCommand("next", "continues with the next level as a player would, and closes windows that open in between", _ =>
        {
            new LevelPlayer(pilot).StartNextLevel();
        });
        pilot.AddCommand("home", "returns to the home screen, and closes windows that open there by themselves", _ =>
        {
            new LevelPlayer(pilot).ReturnToDashboard();
        });
    }

    private static void AddInventoryCommands(Pilot pilot)
    {
        pilot.AddCommand("give REWARD N",
            "adds a reward to the inventory: coin, zen_silver, thunder, undo, magic_wand or shuffle; a remote server removes it at the next login",
            arguments => AddRewardAndDescribeBalance(pilot, arguments));
        pilot.AddCommand("payments fail|work", "makes all payments fail, or work again", word =>
        {
            IAPManager.Instance.Store.RejectsAllPayments = word == "fail";
        });
    }

    /// <summary>Adds commands that simulate failures of the program and of the connection.</summary>
    private static void AddFailureCommands(Pilot pilot)
    {
        pilot.AddCommand("hang SECONDS", "blocks the main thread, to test how a hang is detected (in a window)", seconds =>
        {
            Thread.Sleep(TimeSpan.FromSeconds(float.Parse(seconds, CultureInfo.InvariantCulture)));
        });
        pilot.AddCommand("crash", "crashes the program by an exception on another thread", static _ =>
        {
            var thread = new Thread(static () => throw new InvalidOperationException("Intentional crash")) { Name = "crash" };
            thread.Start();
            thread.Join();
        });
        pilot.AddCommand("server HOW", ServerCommands.Help, ServerCommands.Execute);
    }

    private static void ChangeLanguage(string language) => Settings.ChangeLanguage(Enum.Parse<E_GameLanguage>(language));

    private static void OpenScreen(Pilot pilot, string screenName)
    {
        if (ScreensManager.Instance is null)
            WaitForDashboard(pilot);
        if (Places.Find(screenName) is { } place)
        {
            Places.Enter(place.State);
            return;
        }
        var isKnownName = Enum.TryParse<E_ScreenName>(screenName, ignoreCase: true, out var screen);
        if (!isKnownName || ScreensManager.Instance?.FindOrCreate(screen) is null)
            throw new PilotException($"There is no screen {screenName}");
        ScreensManager.Instance.ShowScreen(screen);
    }

    private static void SaveFrames(Pilot pilot, string arguments)
    {
        if (arguments.Split(' ', 3) is not [var durationText, var intervalText, var file]
            || !float.TryParse(durationText, CultureInfo.InvariantCulture, out var duration)
            || !float.TryParse(intervalText, CultureInfo.InvariantCulture, out var interval)
            || interval <= 0)
            throw new PilotException("Enter duration, interval and file: film 2 0.1 run.png");
        if (Path.GetDirectoryName(Path.GetFullPath(file)) is { } folder)
            Directory.CreateDirectory(folder);
        var sheet = new ContactSheet(columns: 8);
        for (var i = 0; i * interval < duration; i++)
        {
            // Shrink the picture afterwards. Rendering at half the size would resize the window for a moment, and so interrupt the animations of elements
            // that adapt to it.
            using var frame = pilot.App.RenderToImage();
            sheet.Add(ContactSheet.ShrinkToHalf(frame));
            pilot.Wait(interval);
        }
        using var picture = sheet.Draw();
        picture.Save(file);
    }

    private static void ShowPraise(string praiseName)
    {
        if (MainGameUIController.Instance is not { } level)
            throw new PilotException("There is no current level");
        if (praiseName == "cool")
            level.queueBarVisualController.coolWord!.ShowCoolWord(false);
        else if (praiseName == "clear")
            level.queueBarVisualController.clearQueueBarAnimation!.ShowClearWord();
        else
            level.encouragementContainerRT.GetBehavioursInTree<ComboDisplayer>()[0].TriggerComboAnim(int.Parse(praiseName, CultureInfo.InvariantCulture));
    }

    private static void ShowTutorial(string id)
    {
        var tutorial = Array.Find(Tutorials.All, tutorial => $"{tutorial.Id}" == id);
        // Tutorials that open an offer can't be shown by themselves.
        if (tutorial is not { OpenOfferRoutine: null } || !Tutorials.TryOpen(tutorial))
            throw new PilotException($"Tutorial {id} doesn't exist, or explains something that isn't visible here");
    }

    private static string AddRewardAndDescribeBalance(Pilot pilot, string arguments)
    {
        // Wait until the player's inventory is loaded. Otherwise the reward would be added to an empty inventory, and saving that would overwrite
        // the player's own.
        WaitForDashboard(pilot);
        if (arguments.Split(' ') is not [var rewardText, var amountText]
            || !Enum.TryParse<E_RewardType>(rewardText, out var reward)
            || !int.TryParse(amountText, CultureInfo.InvariantCulture, out var amount))
            throw new PilotException("Enter a reward and a number: give shuffle 3");
        switch (reward)
        {
            case E_RewardType.coin:
                Inventory.IncreaseCoins(amount, updateUI: true, save: true);
                break;
            case E_RewardType.zen_silver:
                Inventory.IncreaseZenSilver(amount, updateUI: true, save: true);
                break;
            case E_RewardType.thunder or E_RewardType.undo or E_RewardType.magic_wand or E_RewardType.shuffle:
                var booster = PlayerInventorySO.GetBoosterName(reward);
                Inventory.AddBoosterToInventory(booster, amount, save: true, "pilot");
                Inventory.RefreshBoosterDisplays(booster);
                return $"{booster} {Inventory.GetBoosterAmount(booster)}";
            default:
                throw new PilotException($"{reward} can't be added to the wallet");
        }
        return $"coins {Inventory.Coins}, zen silver {Inventory.ZenSilver}";
    }
}
