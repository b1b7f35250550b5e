using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>
/// Plays the real game by taps, with an occasional booster, until the process is killed. Prints the same kind of lines as
/// <see cref="ScriptedPlayer"/>.
/// </summary>
internal static class TappingPlayer
{
    public static int Run(string home)
    {
        Console.WriteLine("loading");
        using var pilot = GamePilot.Start(GameStart.Options with { Home = home, Seed = Random.Shared.Next() });
        // Changes that a server makes between two starts would look like errors.
        APIManager.Instance.webSocketManager.Simulation.IsDisconnected = true;
        GameManager.GameHasFinishedLoading.Add(() => pilot.App.Scenes.PersistentScene.AddObject("Reporter").Add<Reporter>());
        pilot.Execute("wait for GameDashboard 20");
        while (true)
        {
            if (!Gameplay.playerIsInGameplay)
                new LevelPlayer(pilot).StartNextLevel();
            pilot.Execute("autoplay");
        }
    }

    /// <summary>Prints the state when a frame has changed it but not yet saved it, and "done" once it is saved.</summary>
    private sealed class Reporter : Behaviour, IUpdate, ILateUpdate
    {
        private string _printedState = "";
        private bool _isSaved = true;

        protected override void OnCreated() => Console.WriteLine($"start {_printedState = State}");

        private static string State => $"{ScriptedPlayer.State} games {Profile.selfPlayerProfileData.gamesPlayed} "
            + $"left {Morvane.Base.Sha1.ComputeHex(SaveLoadManager.LoadFile(PlayerProgressSO.CURRENT_LEVEL_STATUS, ""))[..8]}";

        public void Update(float seconds)
        {
            if (!_isSaved)
                Console.WriteLine("done");
            _isSaved = true;
            if (Gameplay.playerIsInGameplay && !MorvaneBoardManager.ArePicksBlocked && Random.Shared.Next(100) == 0)
                MorvaneBoardManager.Instance!.GameFunctionTriggered((E_BoosterName)Random.Shared.Next(3), E_BoosterOrigin.inventory, 0);
        }

        public void LateUpdate()
        {
            if (State is var state && state == _printedState)
                return;
            Console.WriteLine($"try {_printedState = state}");
            _isSaved = false;
        }
    }
}
