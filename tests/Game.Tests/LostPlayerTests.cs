using System.Numerics;
using Morvane.Base;

namespace Morvane.Game.Tests;

/// <summary>
/// Players who press whatever answers, at any moment, with a bad connection and a window that they keep changing. However they have
/// got themselves lost, the way home must be open: a game that no longer takes a press is the worst fault of all.
/// </summary>
public sealed class LostPlayerTests(ITestOutputHelper output) : IDisposable
{
    private const int Rounds = 5, StepsInRound = 60;

    /// <summary>What leads out of windows that the back key doesn't close.</summary>
    private static readonly string[] _waysOut = ["close", "No", "OK", "Collect", "Refuse", "LevelButton", "Accept"];

    private static readonly string[] _sizes = ["540x1170", "1920x1080", "800x600", "600x800"], _servers = ["on", "on", "off", "silent", "slow 2"],
        _absences = ["+10s", "+5m", "+40m", "+1d"];

    private readonly Pilot _pilot = Play.Game();

    public void Dispose() => _pilot.Dispose();

    [Theory(Explicit = true)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(6)]
    public void Who_presses_whatever_answers_still_finds_home(int seed)
    {
        var random = new RandomSource(seed);
        var level = random.Range(2, 400);
        _pilot.Do("wait for FTUETutorial 20", $"career {level}", $"give coin {random.Range(0, 2000)}", "give thunder 6", "give undo 3",
            $"ads {(seed % 2 == 0 ? "on" : "off")}", $"news {(seed % 3 == 0 ? "on" : "off")}", $"level {level}");
        for (var round = 0; round < Rounds; round++)
        {
            for (var step = 0; step < StepsInRound; step++)
                Do(random);
            GoHome();
        }
    }

    private void Do(RandomSource random)
    {
        StartAgainIfEnded();
        switch (random.Range(0, 40))
        {
            case < 4:
                Note("back");
                _pilot.App.PressBack();
                break;
            case 4:
                Command($"size {Any(_sizes)}");
                break;
            case 5:
                Command("minimise", $"clock {Any(_absences)}", "restore");
                break;
            case 6:
                Command($"server {Any(_servers)}");
                break;
            case 7 when IsAtHome:
                Command($"timed {Progress.LastAvailableLevel}");
                break;
            default:
                if (WhatAnswers() is { Count: > 0 } all)
                    Press(all[random.Range(0, all.Count)]);
                break;
        }
        Wait(random.Range(0f, random.Range(0, 3) == 0 ? 4 : 0.4f));

        string Any(string[] choices) => choices[random.Range(0, choices.Length)];
    }

    private static bool IsAtHome => GameManager.CurrentGameState == E_CurrentGameState.dashboard
        && ScreensManager.Instance is { AreAllScreensClosed: true } && Gate.IsOpen;

    private void Command(params string[] lines)
    {
        Note(string.Join("; ", lines));
        _pilot.Do(lines);
    }

    private void Note(string what) => output.WriteLine($"{_pilot.App.Clock.Seconds:0.00} {what}");

    private void Press(Vector2 pixel)
    {
        Note($"press {pixel}");
        _pilot.App.Pointer.Press(pixel);
        _pilot.Frame();
        if (!_pilot.App.QuitAsked)
            _pilot.App.Pointer.Release(pixel);
    }

    /// <summary>A point on each thing that takes a press now, also on those that nobody would look for.</summary>
    private List<Vector2> WhatAnswers()
    {
        const int across = 22, down = 45;
        var app = _pilot.App;
        app.Drawing.Collect();
        var found = new Dictionary<IPointerTarget, Vector2>();
        for (var i = 0; i < across * down; i++)
        {
            var pixel = new Vector2((i % across + 0.5f) / across, (i / across + 0.5f) / down) * app.Camera.Screen;
            if (app.Drawing.At(app.Camera.ScreenToWorld(pixel))?.Object.GetInParents<IPointerTarget>() is { } taker)
                found.TryAdd(taker, pixel);
        }
        return [.. found.Values];
    }

    private void GoHome()
    {
        StartAgainIfEnded();
        Command("server on");
        Wait(8);
        for (var tries = 0; tries < 25; tries++)
        {
            StartAgainIfEnded();
            if (IsAtHome)
                return;
            if (tries % 3 != 2 || !_waysOut.Any(TryTap))
                _pilot.App.PressBack();
            Wait(3);
        }
        Assert.Fail($"No way home from {GameManager.CurrentGameState}, {ScreensManager.Instance?.currentScreenName}");
    }

    private bool TryTap(string name)
    {
        try
        {
            _pilot.Do($"tap {name}");
            return true;
        }
        catch (PilotException notThere) when (notThere.InnerException is null)
        {
            return false;
        }
    }

    /// <summary>They may have agreed to leave.</summary>
    private void StartAgainIfEnded()
    {
        if (!_pilot.App.QuitAsked)
            return;
        _pilot.Restart();
        Wait(6);
    }

    private void Wait(float seconds)
    {
        for (; seconds > 0 && !_pilot.App.QuitAsked; seconds -= 1 / 60f)
            _pilot.Frame();
    }
}
