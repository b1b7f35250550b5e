using System.Reflection;
using System.Text.RegularExpressions;

namespace Morvane.Game.Tests.Shell;

public class RestartTests
{
    private const BindingFlags Any = BindingFlags.Static | BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    /// <summary>Counts the listeners of all static signals, the behaviours of all scenes, and running tasks and tweens.</summary>
    private static string CountResources(App app)
    {
        var listeners = new[] { typeof(GameManager), typeof(GameStart) }.SelectMany(type => type.Assembly.GetTypes())
            .Where(type => !type.ContainsGenericParameters).SelectMany(type => type.GetProperties(Any))
            .Where(signal => signal.PropertyType.IsSubclassOf(typeof(SignalBase)) && signal.GetMethod!.IsStatic)
            .Select(signal => (Name: $"{signal.DeclaringType!.Name}.{signal.Name}", Count: ((SignalBase)signal.GetValue(null)!).ListenerCount))
            // Exclude AtlasLoaded. Its listeners include the pictures of birds, which are only active while they fly by at random.
            .Where(signal => signal.Count > 0 && signal.Name != "PictureAtlases.AtlasLoaded")
            .OrderBy(signal => signal.Name).Select(signal => $"{signal.Name} {signal.Count}");
        var behaviours = app.Scenes.All.Select(scene => $"{scene.Name} {scene.Root.GetBehavioursInTree<Behaviour>().Count}");
        return string.Join('\n', listeners.Concat(behaviours).Append($"tasks {app.Tasks.RunningCount}").Append($"tweens {app.Tweens.RunningCount}"));
    }

    /// <summary>Contents of the game's saved files, without values that change with each start.</summary>
    private static string ReadSavedFiles(App app)
    {
        app.Storage.Flush();
        var files = Directory.GetFiles(app.Storage.Home, "*", SearchOption.AllDirectories)
            .Where(file => !file.Contains("logs") && !file.EndsWith("journal") && !file.Contains("world.db")).Order(StringComparer.Ordinal);
        var all = string.Join('\n', files.Select(file => $"{Path.GetRelativePath(app.Storage.Home, file)} {File.ReadAllText(file)}"))
            .Replace($"\"GameSessions\":\"{GameManager.Instance.CurrentGameSessions}\"", "");
        // These differ each time: encrypted values, playing time, and event dates, which the server sends in whole seconds from now.
        return Regex.Replace(all, "aes-gcm:[^\"]*|TimePlayedInSeconds\":\\d+|(start|end)Date\":\"[^\"]*", "");
    }

    /// <summary>Bytes that are still in use. Files and pictures release their memory only when they have been finalized.</summary>
    private static long GetUsedMemory()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        return GC.GetTotalMemory(true);
    }

    [Fact]
    public void Restarting_the_game_many_times_leaks_nothing_and_changes_no_saved_data()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("wait for MainGame 3", "wait 1");
        APIManager.Instance.webSocketManager.Simulation.SentMessages = null;
        var countsBefore = "";
        var filesBefore = "";
        var usedMemory = new List<long>();
        for (var i = 0; i < 102; i++)
        {
            GameManager.Instance.RestartGame();
            pilot.Execute("wait for dashboard 3", "wait 1");
            Assert.Equal(i + 2, GameManager.Instance.CurrentGameSessions);
            if (i == 1)
            {
                countsBefore = CountResources(pilot.App);
                filesBefore = ReadSavedFiles(pilot.App);
            }
            if (i % 25 == 1)
                usedMemory.Add(GetUsedMemory());
        }
        // A leak grows with each restart. Some periods also grow without a leak, because each thread that is used for the first time keeps about 40 KB of
        // buffers.
        var smallestGrowth = usedMemory.Zip(usedMemory.Skip(1), static (before, after) => after - before).Min();
        Assert.InRange(smallestGrowth, long.MinValue, 25_000);
        Assert.Equal(countsBefore, CountResources(pilot.App));
        Assert.Equal(filesBefore, ReadSavedFiles(pilot.App));
    }

    [Fact]
    public void Starting_the_program_many_times_in_one_process_leaks_nothing()
    {
        using var pilot = TestGame.Start();
        var countsBefore = "";
        var memoryBefore = 0L;
        for (var i = 0; i < 6; i++)
        {
            pilot.Execute("wait for GameDashboard 3", "wait 1", "restart");
            if (i != 1)
                continue;
            pilot.Execute("wait for dashboard 3", "wait 1");
            countsBefore = CountResources(pilot.App);
            memoryBefore = GetUsedMemory();
        }
        pilot.Execute("wait for dashboard 3", "wait 1");
        Assert.Equal(countsBefore, CountResources(pilot.App));
        // A leaked game would take megabytes. Less is normal, because each thread that has read a picture keeps about 100 KB for the next picture.
        Assert.InRange(GetUsedMemory(), 0, memoryBefore + 1_000_000);
    }

    [Fact]
    public void Callbacks_of_pending_requests_are_not_called_after_a_restart()
    {
        using var pilot = TestGame.StartOnDashboard();
        var isCalled = false;
        APIManager.InternetChecker(_ => isCalled = true);
        // The request is sent in the next frame.
        pilot.RunFrame();
        GameManager.Instance.RestartGame();
        pilot.Execute("wait for dashboard 3", "wait 1");
        Assert.False(isCalled);
    }
}
