using System.Globalization;
using Morvane.Base;
using Morvane.Game;
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Evenings;

/// <summary>
/// Plays a random session in which several events coincide, such as the last tile and midnight, a gift and a lost connection, or an ad and another
/// window. The same seed always leads to the same session. After each round, <paramref name="found"/> is called with each fault.
/// </summary>
public sealed class Evening(int seed, Action<string> tell, Action<string> found, SharedPages? pages = null) : IDisposable
{
    private const int Rounds = 3;

    /// <summary>
    /// Start times around the end of a day, week, month or event. The last digit of the minutes is missing, and is chosen at random.
    /// </summary>
    private static readonly string[] _dates =
    [
        "2026-03-30 09:5", "2026-04-03 09:5", "2026-04-30 23:5", "2026-05-02 14:0", "2026-05-04 09:5", "2026-05-08 09:5", "2026-12-24 23:5",
        "2026-12-31 23:5",
    ];

    /// <summary>Levels that unlock a feature, and the levels around them.</summary>
    private static readonly int[] _levels =
    [
        8, 10, 11, 12, 13, 17, 18, 19, 22, 23, 24, 32, 33, 34, 48, 49, 50, 51, 52, 59, 60, 61, 62, 79, 80, 81, 82, 99, 100, 119, 120, 144,
        145, 149, 150, 199, 200, 249, 300, 301, 499, 500,
    ];

    /// <summary>
    /// Kinds of tiles for small boards. Boards with more than seven kinds are lost on purpose, as one tile of each kind fills the queue.
    /// </summary>
    private static readonly string[] _boards =
    [
        "flame", "bell rose", "golden_stone bell", "ai_art rose", "thunder bell moon",
        "flame bell rose moon water_drop carrot banana cherry", "flame bell rose moon golden_stone carrot banana thunder",
    ];

    private static readonly string[] _sizes = ["540x1170", "1920x1080", "800x600", "600x800", "1280x1024"];

    /// <summary>Events that can interrupt the player. Those that are listed several times are more frequent.</summary>
    private static readonly string[] _surprises =
    [
        "clock +10m", "clock +10m", "clock +10m", "clock +1d", "clock +4d", "clock +7d", "clock +31d",
        "server off", "server on", "server slow 1", "server slow 3", "server silent", "server push " + Gift,
        "minimise; clock +10s; restore", "minimise; clock +40m; restore", "minimise; clock +1d; restore",
        "key escape", "key escape", "key escape; wait 0.1; key escape", "tap 621,1300", "size", "restart", "language",
    ];

    private const string Gift = """{"response":"user_reload","announcements":[{"id":"a1","title":"announcement_gift_title","""
        + """ "description":"announcement_gift_desc","gift_type":"coins","gift_amount":50}]}""";

    /// <summary>Buttons to tap at random, if they are visible.</summary>
    private static readonly string[] _doors =
    [
        "PlayButton", "LevelButton", "Revive", "Skip", "Home", "Replay", "Accept", "Refuse", "LevelSettingsButton", "BackButton", "DailyGift",
        "HolidayGift", "PiggyBank", "GoldenTileTournament", "ClubTournament", "ZenEvent", "Coins", "ClubButton", "LeaderboardsButton",
        "ObjectivesButton", "OfferButton", "SettingsButton", "ChaptersButton", "DailyChallengeButton", "ProfileButton", "CoinsForAd", "Collect",
        "CLAIM", "undo", "magic_wand", "shuffle",
    ];

    private readonly RandomSource _random = new(seed);
    private Wanderer _guest = null!;

    public Pilot Pilot => _guest.Pilot;

    public void Dispose() => _guest?.Pilot.Dispose();

    public void Play()
    {
        try
        {
            Arrive();
            for (var round = 0; round < Rounds; round++)
            {
                _guest.Note($"--- level {Progress.LastAvailableLevel}, {Inventory.Coins} coins, {Where}");
                PlayRound();
                LookAround();
            }
        }
        catch (PilotException failure)
        {
            found($"{failure.Message} {failure.InnerException}");
        }
    }

    private void Arrive()
    {
        var date = Any(_dates) + _random.Range(0, 10);
        var options = GameStart.Options with
        {
            Seed = seed,
            Pages = pages,
            Language = CultureInfo.GetCultureInfo(Any("en-US", "en-US", "de-DE", "ru-RU")),
            SteadyClock = DateTime.SpecifyKind(DateTime.Parse(date, CultureInfo.InvariantCulture), DateTimeKind.Utc),
        };
        _guest = new Wanderer(GamePilot.Start(options), tell);
        _guest.Note($"# pilot --seed {seed}, clock {date}, {options.Language}");
        _guest.Do($"ads {Any("on", "off", "off")}", $"news {Any("on", "off")}");
        _guest.Do($"size {Any(_sizes)}", $"career {Any(_levels)}", $"give coin {Any(0, 100, 5000)}");
        ComeAgain();
        // Let some players win golden tiles first, as only they take part in tournaments.
        if (OneIn(2) && _guest.Try("next"))
        {
            _guest.Try("win 3 9");
            _guest.Wait(11);
            ComeAgain();
        }
    }

    private void ComeAgain()
    {
        _guest.Restart();
        _guest.Do("wait for dashboard 20");
        _guest.Wait(3);
        GoHome();
    }

    private void PlayRound()
    {
        if (OneIn(5))
            Surprise(_random.Range(2, 6));
        else if (OneIn(2) ? PlayBoard(Any(_boards)) : PlayLevel())
        {
            _guest.Wait(OneIn(3) ? _random.Range(0f, 1.5f) : _random.Range(1f, 9f));
            Surprise(_random.Range(1, 4));
            if (OneIn(2) && _guest.Try("tap LevelButton"))
                Surprise(1);
        }
    }

    private bool PlayLevel()
    {
        if (!_guest.Try(OneIn(5) ? $"timed {Progress.LastAvailableLevel}" : "next"))
            return false;
        _guest.Wait(_random.Range(0f, 3f));
        if (OneIn(3))
            Surprise(1);
        // Tiles can't be picked while a window covers the board.
        return ScreensManager.IsFree && _guest.Try($"win {_random.Range(0, 4)} {Any(0, 4, 9)}");
    }

    private bool PlayBoard(string kinds)
    {
        _guest.Do($"lay {kinds}", "wait for playing 10", "wait 1.5");
        Gameplay.GoldenTilesCounter = Any(0, 4, 9);
        var tiles = MorvaneBoardManager.Instance!.levelLoader.AllTiles.ToList();
        // Pick only one tile of each kind, to fill the queue.
        if (kinds.Split(' ').Length > 7)
            tiles = [.. tiles.Where(static (_, i) => i % 3 == 0)];
        foreach (var tile in tiles)
        {
            if (tile == tiles[^1] && OneIn(2))
                Surprise(1);
            // Try again, as another tile may still be in the way.
            for (var tries = 0; tries < 40 && Gameplay.playerIsInGameplay && tile is { Destroyed: false, Active: true }; tries++)
            {
                _guest.Try($"tap {tile.Object.Path}");
                _guest.Wait(0.1f);
            }
        }
        return true;
    }

    private void Surprise(int times)
    {
        for (; times > 0; times--)
        {
            _guest.StartAgainIfEnded();
            if (OneIn(3))
                for (var tries = 0; tries < 30 && !_guest.Try($"tap {Any(_doors)}"); tries++) { }
            else
                BeSurprisedBy(Any(_surprises));
            _guest.Wait(OneIn(2) ? _random.Range(0f, 0.6f) : _random.Range(0.5f, 4f));
        }
        _guest.StartAgainIfEnded();
    }

    private void BeSurprisedBy(string what)
    {
        switch (what)
        {
            case "restart":
                _guest.Restart();
                break;
            case "size":
                _guest.Do($"size {Any(_sizes)}");
                break;
            case "language":
                _guest.Note(what);
                Settings.ChangeLanguage(Any(Enum.GetValues<E_GameLanguage>()));
                GameManager.Instance.RestartGame();
                break;
            default:
                _ = Array.TrueForAll(what.Split("; "), _guest.Try);
                break;
        }
    }

    /// <summary>Waits until all animations have ended, then looks for faults.</summary>
    private void LookAround()
    {
        _guest.StartAgainIfEnded();
        _guest.Do("server on");
        _guest.Wait(9);
        _guest.StartAgainIfEnded();
        foreach (var fault in Faults.Find(_guest))
            found($"{fault}: {Where}");
        if (!GoHome() || !OneIn(3))
            return;
        _guest.Wait(2);
        var had = Faults.Belongings;
        _guest.Restart();
        _guest.Wait(7);
        if (Faults.Belongings is var has && has.Zip(had).Any(static both => both.First < both.Second))
            found($"A restart has reduced {string.Join(' ', had)} to {string.Join(' ', has)}");
    }

    private bool GoHome()
    {
        if (_guest.GoHome())
            return true;
        found($"Can't return to the home screen: {Where}");
        _guest.Restart();
        _guest.Wait(8);
        return false;
    }

    private static string Where => $"{GameManager.CurrentGameState}, gate {(Gate.IsOpen ? "open" : "closed")}, "
        + $"[{string.Join(' ', ScreenBase.AllOpen.Select(static screen => screen.GetType().Name))}]";

    private bool OneIn(int chances) => _random.Range(0, chances) == 0;
    private T Any<T>(params T[] all) => all[_random.Range(0, all.Length)];
}
