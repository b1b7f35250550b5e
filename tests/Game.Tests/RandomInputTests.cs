using System.Numerics;
using Morvane.Base;
using Morvane.Evenings;

namespace Morvane.Game.Tests;

/// <summary>
/// Monkey test: presses random things at any moment, with a bad connection and a window that keeps changing. Afterwards there must still
/// be a way to the dashboard, because a game that no longer reacts is the worst of all bugs.
/// </summary>
public sealed class RandomInputTests(ITestOutputHelper output) : IDisposable
{
    private const int Rounds = 5, StepsInRound = 60;

    private static readonly string[] _windowSizes = ["540x1170", "1920x1080", "800x600", "600x800"], _serverModes = ["on", "on", "off", "silent", "slow 2"],
        _backgroundTimes = ["+10s", "+5m", "+40m", "+1d"];

    private readonly Pilot _pilot = TestGame.StartWithAdsAndNews();
    private PersistentPlayer _player = null!;

    public void Dispose() => _pilot.Dispose();

    [Theory(Explicit = true)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(6)]
    public void The_dashboard_can_be_reached_after_any_random_input(int seed)
    {
        var random = new RandomSource(seed);
        _player = new PersistentPlayer(_pilot, output.WriteLine);
        var level = random.Range(2, 400);
        _pilot.Execute("wait for FTUETutorial 20", $"career {level}", $"give coin {random.Range(0, 2000)}", "give thunder 6", "give undo 3",
            $"ads {(seed % 2 == 0 ? "on" : "off")}", $"news {(seed % 3 == 0 ? "on" : "off")}", $"level {level}");
        for (var round = 0; round < Rounds; round++)
        {
            for (var step = 0; step < StepsInRound; step++)
                RunRandomStep(random);
            _player.RestartGameIfEnded();
            _player.Execute("server on");
            _player.Wait(8);
            Assert.True(_player.TryReturnToHomeScreen(), $"No way home from {GameManager.CurrentGameState}, {ScreensManager.Instance?.currentScreenName}");
        }
    }

    private void RunRandomStep(RandomSource random)
    {
        _player.RestartGameIfEnded();
        switch (random.Range(0, 40))
        {
            case < 4:
                _player.WriteLog("back");
                _pilot.App.PressBack();
                break;
            case 4:
                _player.Execute($"size {Any(_windowSizes)}");
                break;
            case 5:
                _player.Execute("minimise", $"clock {Any(_backgroundTimes)}", "restore");
                break;
            case 6:
                _player.Execute($"server {Any(_serverModes)}");
                break;
            case 7 when PersistentPlayer.IsOnHomeScreen:
                _player.Execute($"timed {Progress.LastAvailableLevel}");
                break;
            default:
                if (FindTargets() is { Count: > 0 } all)
                    Press(all[random.Range(0, all.Count)]);
                break;
        }
        _player.Wait(random.Range(0f, random.Range(0, 3) == 0 ? 4 : 0.4f));

        string Any(string[] choices) => choices[random.Range(0, choices.Length)];
    }

    private void Press(Vector2 pixel)
    {
        _player.WriteLog($"press {pixel}");
        _pilot.App.Pointer.Press(pixel);
        _pilot.RunFrame();
        if (!_pilot.App.QuitRequested)
            _pilot.App.Pointer.Release(pixel);
    }

    /// <summary>Returns a point on each thing that reacts to a press now, even if it doesn't look like a button.</summary>
    private List<Vector2> FindTargets()
    {
        const int across = 22, down = 45;
        var app = _pilot.App;
        app.DrawList.Update();
        var found = new Dictionary<IPointerTarget, Vector2>();
        for (var i = 0; i < across * down; i++)
        {
            var pixel = new Vector2((i % across + 0.5f) / across, (i / across + 0.5f) / down) * app.Camera.ScreenSize;
            if (app.DrawList.HitTest(app.Camera.ScreenToWorld(pixel))?.Object.GetBehaviourInParents<IPointerTarget>() is { } target)
                found.TryAdd(target, pixel);
        }
        return [.. found.Values];
    }
}
