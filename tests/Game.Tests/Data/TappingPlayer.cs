using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>
/// Plays the real game by taps, with a booster now and then, until somebody kills the process. It says the same as <see cref="ScriptedPlayer"/>.
/// </summary>
internal static class TappingPlayer
{
    public static int Run(string home)
    {
        Console.WriteLine("loading");
        using var pilot = GamePilot.Start(GameStart.Options with { Home = home, Seed = Random.Shared.Next() });
        // What a server says between two starts would be nobody's fault.
        APIManager.Instance.webSocketManager.Trial.IsCut = true;
        GameManager.GameHasFinishedLoading.Add(() => pilot.App.Scenes.Lasting.Add("Reporter").Add<Reporter>());
        pilot.Do("wait for GameDashboard 20");
        while (true)
        {
            if (!Gameplay.playerIsInGameplay)
                new LevelPlayer(pilot).GoOn();
            pilot.Do("autoplay");
        }
    }

    /// <summary>Speaks when a frame has changed something, before it is saved, and when it is.</summary>
    private sealed class Reporter : Behaviour, IUpdate, ILateUpdate
    {
        private string _said = "";
        private bool _saved = true;

        protected override void OnCreated() => Console.WriteLine($"start {_said = State}");

        private static string State => $"{ScriptedPlayer.State} games {Profile.selfPlayerProfileData.gamesPlayed} "
            + $"left {Morvane.Base.Sha1.Hex(SaveLoadManager.LoadFile(PlayerProgressSO.CURRENT_LEVEL_STATUS, ""))[..8]}";

        public void Update(float seconds)
        {
            if (!_saved)
                Console.WriteLine("done");
            _saved = true;
            if (Gameplay.playerIsInGameplay && !MorvaneBoardManager.TilesRest && Random.Shared.Next(100) == 0)
                MorvaneBoardManager.Instance!.GameFunctionTriggered((E_BoosterName)Random.Shared.Next(3), E_BoosterOrigin.inventory, 0);
        }

        public void LateUpdate()
        {
            if (State is var state && state == _said)
                return;
            Console.WriteLine($"try {_said = state}");
            _saved = false;
        }
    }
}
