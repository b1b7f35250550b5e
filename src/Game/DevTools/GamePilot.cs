using System.Globalization;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>The game under the pilot, with the commands and states that only this game has.</summary>
public static class GamePilot
{
    public static Pilot Start(AppOptions options, bool inWindow = false)
    {
        var pilot = new Pilot(options, Begin, inWindow);
        AddScene("stage", "shows the stage, on which all that the engine can do is tried out", Stage.Build);
        AddScene("effects", "shows all that moves by itself, with a button for each", EffectsStage.Build);
        pilot.Add("dialogs FILE", "draws all messages, each in the language in which it is longest", file =>
        {
            using var sheet = DialogSheet.Draw(pilot);
            sheet.Save(file);
            return null;
        });
        pilot.Add("give REWARD N", "puts something into the wallet: coin, zen_silver, thunder, undo, magic_wand or shuffle", Give);
        return pilot;

        void AddScene(string name, string help, Action<Scene> build) => pilot.Add(name, help, _ =>
        {
            pilot.App.Scenes.Register(name, build);
            pilot.App.Scenes.Load(name);
            pilot.Frame();
            return null;
        });
    }

    private static string? Give(string what)
    {
        if (what.Split(' ') is not [var word, var number] || !int.TryParse(number, CultureInfo.InvariantCulture, out var amount)
            || !Enum.TryParse<E_RewardType>(word, out var reward))
            throw new PilotException("Write what and how much: give shuffle 3");
        var wallet = DataManager.Instance.Inventory;
        switch (reward)
        {
            case E_RewardType.coin:
                wallet.IncreaseCoins(amount, updateUI: true, save: true);
                break;
            case E_RewardType.zen_silver:
                wallet.IncreaseZenSilver(amount, updateUI: true, save: true);
                break;
            case E_RewardType.thunder or E_RewardType.undo or E_RewardType.magic_wand or E_RewardType.shuffle:
                var booster = PlayerInventorySO.GetBoosterName(reward);
                wallet.AddBoosterToInventory(booster, amount, save: true, "pilot");
                return $"{booster} {wallet.GetBoosterAmount(booster)}";
            default:
                throw new PilotException($"The wallet has no room for {reward}");
        }
        return $"coins {wallet.Coins}, zen silver {wallet.ZenSilver}";
    }

    private static void Begin(App app)
    {
        MorvaneGame.Start(app);
        DataManager.Instance.abTestData.DrawsGroups = false;
    }
}
