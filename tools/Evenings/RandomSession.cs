using System.Globalization;
using Morvane.Base;
using Morvane.Game;
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Evenings;

/// <summary>
/// Plays a random session in which rare events coincide. For example, midnight passes or the connection is lost just when the player picks the last
/// tile. The same seed always leads to the same session.
/// </summary>
/// <param name="log">Called with a line for each command of the simulated player.</param>
/// <param name="reportFault">Called with a description of each fault. Faults are looked for after each round.</param>
public sealed class RandomSession(int seed, Action<string> log, Action<string> reportFault, SharedImageCache? imageCache = null) : IDisposable
{
    private const int RoundCount = 3;

    /// <summary>
    /// Start times around the end of a day, week, month or event. The last digit of the minutes is missing, as it is chosen at random.
    /// </summary>
    private static readonly string[] _startTimes =
    [
        "2026-03-30 09:5", "2026-04-03 09:5", "2026-04-30 23:5", "2026-05-02 14:0", "2026-05-04 09:5", "2026-05-08 09:5", "2026-12-24 23:5",
        "2026-12-31 23:5",
    ];

    /// <summary>Levels that unlock a feature, and the levels around them.</summary>
    private static readonly int[] _startLevels =
    [
        8, 10, 11, 12, 13, 17, 18, 19, 22, 23, 24, 32, 33, 34, 48, 49, 50, 51, 52, 59, 60, 61, 62, 79, 80, 81, 82, 99, 100, 119, 120, 144,
        145, 149, 150, 199, 200, 249, 300, 301, 499, 500,
    ];

    /// <summary>
    /// Small boards, each described by its kinds of tiles. There are three tiles of each kind. If a board has more than seven kinds, the player picks
    /// only one tile of each, which fills the queue and loses the level.
    /// </summary>
    private static readonly string[] _boardTileKinds =
    [
        "flame", "bell rose", "golden_stone bell", "ai_art rose", "thunder bell moon",
        "flame bell rose moon water_drop carrot banana cherry", "flame bell rose moon golden_stone carrot banana thunder",
    ];

    private static readonly string[] _windowSizes = ["540x1170", "1920x1080", "800x600", "600x800", "1280x1024"];

    /// <summary>
    /// Events that can interrupt the player: pilot commands, separated by semicolons, or a keyword of <see cref="RunInterruptionCommand"/>. Events
    /// that are listed several times are more frequent.
    /// </summary>
    private static readonly string[] _interruptionCommands =
    [
        "clock +10m", "clock +10m", "clock +10m", "clock +1d", "clock +4d", "clock +7d", "clock +31d",
        "server off", "server on", "server slow 1", "server slow 3", "server silent", "server push " + GiftMessage,
        "minimise; clock +10s; restore", "minimise; clock +40m; restore", "minimise; clock +1d; restore",
        "key escape", "key escape", "key escape; wait 0.1; key escape", "tap 621,1300", "size", "restart", "language",
    ];

    private const string GiftMessage = """{"response":"user_reload","announcements":[{"id":"a1","title":"announcement_gift_title","""
        + """ "description":"announcement_gift_desc","gift_type":"coins","gift_amount":50}]}""";

    /// <summary>Names of buttons that the player taps at random if they are visible.</summary>
    private static readonly string[] _buttonNames =
    [
        "PlayButton", "LevelButton", "Revive", "Skip", "Home", "Replay", "Accept", "Refuse", "LevelSettingsButton", "BackButton", "DailyGift",
        "HolidayGift", "PiggyBank", "GoldenTileTournament", "ClubTournament", "ZenEvent", "Coins", "ClubButton", "LeaderboardsButton",
        "ObjectivesButton", "OfferButton", "SettingsButton", "ChaptersButton", "DailyChallengeButton", "ProfileButton", "CoinsForAd", "Collect",
        "CLAIM", "undo", "magic_wand", "shuffle",
    ];

    private readonly RandomSource _random = new(seed);
    private PersistentPlayer _player = null!;

    public Pilot Pilot => _player.Pilot;

    public void Dispose() => _player?.Pilot.Dispose();

    public void Play()
    {
        try
        {
            StartGame();
            for (var round = 0; round < RoundCount; round++)
            {
                _player.WriteLog($"--- level {Progress.LastAvailableLevel}, {Inventory.Coins} coins, {CurrentStateDescription}");
                PlayRound();
                CheckForFaults();
            }
        }
        catch (PilotException failure)
        {
            reportFault($"{failure.Message} {failure.InnerException}");
        }
    }

    private void StartGame()
    {
        var date = PickRandom(_startTimes) + _random.Range(0, 10);
        var options = GameStart.Options with
        {
            Seed = seed,
            ImageCache = imageCache,
            Language = CultureInfo.GetCultureInfo(PickRandom("en-US", "en-US", "de-DE", "ru-RU")),
            SimulatedStartTime = DateTime.SpecifyKind(DateTime.Parse(date, CultureInfo.InvariantCulture), DateTimeKind.Utc),
        };
        _player = new PersistentPlayer(GamePilot.Start(options), log);
        _player.WriteLog($"# pilot --seed {seed}, clock {date}, {options.Language}");
        _player.Execute($"ads {PickRandom("on", "off", "off")}", $"news {PickRandom("on", "off")}");
        _player.Execute($"size {PickRandom(_windowSizes)}", $"career {PickRandom(_startLevels)}", $"give coin {PickRandom(0, 100, 5000)}");
        RestartAndReturnToHomeScreen();
        // Let some players win golden tiles first, as only players with golden tiles take part in tournaments.
        if (OneIn(2) && _player.TryExecute("next"))
        {
            _player.TryExecute("win 3 9");
            _player.Wait(11);
            RestartAndReturnToHomeScreen();
        }
    }

    private void RestartAndReturnToHomeScreen()
    {
        _player.RestartGame();
        _player.Execute("wait for dashboard 20");
        _player.Wait(3);
        TryReturnToHomeScreen();
    }

    private void PlayRound()
    {
        if (OneIn(5))
        {
            SimulateInterruptions(_random.Range(2, 6));
            return;
        }
        if (OneIn(2))
            PlaySmallBoard(PickRandom(_boardTileKinds));
        else if (!TryWinLevel())
            return;
        _player.Wait(OneIn(3) ? _random.Range(0f, 1.5f) : _random.Range(1f, 9f));
        SimulateInterruptions(_random.Range(1, 4));
        if (OneIn(2) && _player.TryExecute("tap LevelButton"))
            SimulateInterruptions(1);
    }

    /// <returns>False if the level couldn't be started or won.</returns>
    private bool TryWinLevel()
    {
        if (!_player.TryExecute(OneIn(5) ? $"timed {Progress.LastAvailableLevel}" : "next"))
            return false;
        _player.Wait(_random.Range(0f, 3f));
        if (OneIn(3))
            SimulateInterruptions(1);
        // Only win if no window covers the board, as a real player couldn't pick any tiles below it.
        return ScreensManager.IsNothingOpen && _player.TryExecute($"win {_random.Range(0, 4)} {PickRandom(0, 3, 9)}");
    }

    /// <summary>Picks the tiles of a small board until the level is won or lost.</summary>
    /// <param name="tileKinds">Kinds of tiles on the board, separated by spaces. There are three tiles of each kind.</param>
    private void PlaySmallBoard(string tileKinds)
    {
        _player.Execute($"lay {tileKinds}", "wait for playing 10", "wait 1.5");
        Gameplay.GoldenTilesCounter = PickRandom(0, 3, 9);
        var tiles = MorvaneBoardManager.Instance!.levelLoader.AllTiles.ToList();
        // With more than seven kinds, lose the level: pick only one tile of each kind, which fills the queue.
        if (tileKinds.Split(' ').Length > 7)
            tiles = [.. tiles.Where(static (_, i) => i % 3 == 0)];
        foreach (var tile in tiles)
        {
            if (tile == tiles[^1] && OneIn(2))
                SimulateInterruptions(1);
            // Tap repeatedly, as another tile may still cover this one for a moment.
            for (var attempts = 0; attempts < 40 && Gameplay.playerIsInGameplay && tile is { IsDestroyed: false, Active: true }; attempts++)
            {
                _player.TryExecute($"tap {tile.Object.Path}");
                _player.Wait(0.1f);
            }
        }
    }

    private void SimulateInterruptions(int count)
    {
        for (var i = 0; i < count; i++)
        {
            _player.RestartGameIfEnded();
            if (OneIn(3))
                TapAnyButton();
            else
                RunInterruptionCommand(PickRandom(_interruptionCommands));
            _player.Wait(OneIn(2) ? _random.Range(0f, 0.6f) : _random.Range(0.5f, 4f));
        }
        _player.RestartGameIfEnded();
    }

    /// <summary>Tries random buttons until one of them can be tapped.</summary>
    private void TapAnyButton()
    {
        for (var attempts = 0; attempts < 30; attempts++)
            if (_player.TryExecute($"tap {PickRandom(_buttonNames)}"))
                return;
    }

    private void RunInterruptionCommand(string interruption)
    {
        switch (interruption)
        {
            case "restart":
                _player.RestartGame();
                break;
            case "size":
                _player.Execute($"size {PickRandom(_windowSizes)}");
                break;
            case "language":
                _player.WriteLog(interruption);
                Settings.ChangeLanguage(PickRandom(Enum.GetValues<E_GameLanguage>()));
                GameManager.Instance.RestartGame();
                break;
            default:
                foreach (var command in interruption.Split("; "))
                    if (!_player.TryExecute(command))
                        break;
                break;
        }
    }

    /// <summary>Waits until all animations have ended, then reports all faults. In one of three calls, also checks that a restart loses nothing.</summary>
    private void CheckForFaults()
    {
        _player.RestartGameIfEnded();
        _player.Execute("server on");
        _player.Wait(9);
        _player.RestartGameIfEnded();
        foreach (var fault in Faults.FindFaults(_player))
            reportFault($"{fault}: {CurrentStateDescription}");
        if (!TryReturnToHomeScreen() || !OneIn(3))
            return;
        _player.Wait(2);
        var previousValues = Faults.ValuesKeptByRestart;
        _player.RestartGame();
        _player.Wait(7);
        var currentValues = Faults.ValuesKeptByRestart;
        if (currentValues.Zip(previousValues).Any(static both => both.First < both.Second))
            reportFault($"A restart has reduced {string.Join(' ', previousValues)} to {string.Join(' ', currentValues)}");
    }

    private bool TryReturnToHomeScreen()
    {
        if (_player.TryReturnToHomeScreen())
            return true;
        reportFault($"Can't return to the home screen: {CurrentStateDescription}");
        _player.RestartGame();
        _player.Wait(8);
        return false;
    }

    private static string CurrentStateDescription
    {
        get
        {
            var buttonLock = ButtonLock.IsOpen ? "open" : "closed";
            var openScreens = string.Join(' ', ScreenBase.OpenScreens.Select(static screen => screen.GetType().Name));
            return $"{GameManager.CurrentGameState}, gate {buttonLock}, [{openScreens}]";
        }
    }

    /// <summary>Randomly returns true, on average once in the given number of calls.</summary>
    private bool OneIn(int chances) => _random.Range(0, chances) == 0;
    private T PickRandom<T>(params T[] options) => options[_random.Range(0, options.Length)];
}
