using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>The game under the pilot, with the commands and states that only this game has.</summary>
public static partial class GamePilot
{
    /// <summary>Seconds that a start of the game may take.</summary>
    private const float LongestStart = 10;

    /// <param name="quiet">For who looks at a single screen: see <see cref="PilotsGame"/>.</param>
    public static Pilot Start(AppOptions options, bool inWindow = false, bool quiet = false)
    {
        var game = new PilotsGame(quiet);
        var pilot = new Pilot(options, game.Begin, inWindow);
        game.AddCommands(pilot);
        pilot.AddState(name => name == "playing" && Gameplay.playerIsInGameplay);
        pilot.AddState(name => name == $"{GameManager.CurrentGameState}"
            || ScreensManager.Instance is { AreAllScreensClosed: false } screens && name == $"{screens.currentScreenName}");
        AddScene("stage", "shows the stage, on which all that the engine can do is tried out", Stage.Build);
        AddScene("tiles", "shows a board and the queue bar without a game around them", TilesStage.Build);
        AddScene("crowd", "the same as tiles, with as many of them as a level may have", TilesStage.BuildLarge);
        AddScene("effects", "shows all that moves by itself, with a button for each", EffectsStage.Build);
        AddScene("spiral", "shows how tiles fly to a point in bows", SpiralAnimationTest.Build);
        AddScene("chapters", "fetches chapters and shows their pictures", TestSceneManager.Build);
        pilot.Add("dialogs FILE", "draws all messages, each in the language in which it is longest", file =>
        {
            using var sheet = DialogSheet.Draw(pilot);
            sheet.Save(file);
            return null;
        });
        pilot.Add("packs FILE", "draws the card of every pack of the shop, in English and in German", file =>
        {
            using var sheet = PackSheet.Draw(pilot);
            sheet.Save(file);
            return null;
        });
        pilot.Add("level N", "plays a level; the player may play all up to it from then on", number => PlayLevel(pilot, number));
        pilot.Add("timed N", "plays a level that is offered with a time limit", number => PlayLevel(pilot, number, timed: true));
        pilot.Add("lay KINDS", "opens a board with a triple of each kind side by side: lay flame bell rose", kinds => Lay(pilot, kinds));
        pilot.Add("daily DATE", "plays the daily challenge of a day: daily 2026-01-31", date => PlayDay(pilot, date));
        pilot.Add("reach N", "has the player won all levels before this one", number => Reach(pilot, number));
        pilot.Add("career N", "the same as reach, with the wisdom, the savings and the steps towards objectives that the wins would have brought",
            number => Reach(pilot, number, earned: true));
        pilot.Add("open SCREEN", "opens a screen from wherever the player is: open ChapterOverview", name => Open(pilot, name));
        pilot.Add("language NAME", "chooses another language, which the game speaks after a restart: language German", Choose);
        pilot.Add("film SECONDS STEP FILE", "lets the game go on and draws a small picture of each step on one sheet: film 2 0.1 run.png",
            rest => Film(pilot, rest));
        pilot.Add("tutorial ID", "shows a tutorial, also one that was seen or waits for its screen: tutorial 51", ShowTutorial);
        pilot.Add("praise N", "praises the player for so many good triples in a row, for a quick one (cool), or for an empty queue (clear)", Praise);
        pilot.Add("win [STARS TILES]", "ends the level that is played as if all its tiles had gone, with so many golden ones for the tournament", Win);
        pilot.Add("autoplay [SECONDS]", "plays the open level to its end by taps, with a pause before each, and after a loss once more",
            pause => new LevelPlayer(pilot, float.TryParse(pause, CultureInfo.InvariantCulture, out var seconds) ? seconds : 0).Play());
        pilot.Add("lose", "takes other and other tiles, until no move is left", _ =>
        {
            new LevelPlayer(pilot).Lose();
            return null;
        });
        pilot.Add("next", "goes on to the next level as a player would, and closes what has opened meanwhile", _ =>
        {
            new LevelPlayer(pilot).GoOn();
            return null;
        });
        pilot.Add("home", "comes home from wherever the player is, and closes what opens there by itself", _ =>
        {
            new LevelPlayer(pilot).ComeHome();
            return null;
        });
        pilot.Add("give REWARD N", "puts something into the wallet: coin, zen_silver, thunder, undo, magic_wand or shuffle",
            what => Give(pilot, what));
        pilot.Add("payments fail|work", "lets no payment succeed, or all again", how =>
        {
            IAPManager.Instance.Store.DeclinesAll = how == "fail";
            return null;
        });
        pilot.Add("hang SECONDS", "keeps the game from drawing any frame, to try what notices it (in a window)", seconds =>
        {
            Thread.Sleep(TimeSpan.FromSeconds(float.Parse(seconds, CultureInfo.InvariantCulture)));
            return null;
        });
        pilot.Add("crash", "ends the program by a failure on another thread", static _ =>
        {
            var thread = new Thread(static () => throw new InvalidOperationException("A crash on purpose")) { Name = "crash" };
            thread.Start();
            thread.Join();
            return null;
        });
        pilot.Add("server HOW", ServerCommands.Help, ServerCommands.Do);
        return pilot;

        void AddScene(string name, string help, Action<Scene> build) => pilot.Add(name, help, _ =>
        {
            pilot.App.Scenes.Register(name, build);
            pilot.App.Scenes.Load(name);
            pilot.Frame();
            return null;
        });
    }

    private static string? Choose(string language)
    {
        Settings.ChangeLanguage(Enum.Parse<E_GameLanguage>(language));
        return null;
    }

    private static string? Open(Pilot pilot, string name)
    {
        if (Places.Of(name) is { } place)
        {
            Places.Enter(place.State);
            return null;
        }
        if (!Enum.TryParse<E_ScreenName>(name, ignoreCase: true, out var screen) || ScreensManager.Instance?.Find(screen) is null)
            throw new PilotException($"There is no screen {name}");
        ScreensManager.Instance.ShowScreen(screen);
        return null;
    }

    private static string? Film(Pilot pilot, string rest)
    {
        const int Columns = 8, PartOfWindow = 2;
        if (rest.Split(' ', 3) is not [var length, var step, var file] || !float.TryParse(length, CultureInfo.InvariantCulture, out var seconds)
            || !float.TryParse(step, CultureInfo.InvariantCulture, out var every) || every <= 0)
            throw new PilotException("Write how long, how often and where to: film 2 0.1 run.png");
        if (Path.GetDirectoryName(Path.GetFullPath(file)) is { } folder)
            Directory.CreateDirectory(folder);
        var (sheet, screen) = (new ContactSheet(Columns), pilot.App.Camera.Screen / PartOfWindow);
        for (var i = 0; i * every < seconds; i++)
        {
            sheet.Add(pilot.App.Picture((int)screen.X, (int)screen.Y));
            pilot.Wait(every);
        }
        using var film = sheet.Draw();
        film.Save(file);
        return null;
    }

    private static string? Praise(string what)
    {
        if (MainGameUIController.Instance is not { } level)
            throw new PilotException("No level is played");
        if (what == "cool")
            level.queueBarVisualController.coolWord!.ShowCoolWord(false);
        else if (what == "clear")
            level.queueBarVisualController.clearWord!.ShowClearWord();
        else
            level.encouragementContainerRT.GetAll<ComboDisplayer>()[0].TriggerComboAnim(int.Parse(what, CultureInfo.InvariantCulture));
        return null;
    }

    private static string? ShowTutorial(string id) =>
        Array.Find(Tutorials.Rows, row => $"{row.Id}" == id) is { Offer: null } tutorial && Tutorials.Show(tutorial)
            ? null
            : throw new PilotException($"What tutorial {id} speaks of does not stand here");

    private static string? Give(Pilot pilot, string what)
    {
        // What is given before the wallet has been read would replace it.
        WaitForHome(pilot);
        if (what.Split(' ') is not [var word, var number] || !int.TryParse(number, CultureInfo.InvariantCulture, out var amount)
            || !Enum.TryParse<E_RewardType>(word, out var reward))
            throw new PilotException("Write what and how much: give shuffle 3");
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
                return $"{booster} {Inventory.GetBoosterAmount(booster)}";
            default:
                throw new PilotException($"The wallet has no room for {reward}");
        }
        return $"coins {Inventory.Coins}, zen silver {Inventory.ZenSilver}";
    }
}
