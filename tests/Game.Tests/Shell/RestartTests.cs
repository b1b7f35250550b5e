using System.Reflection;
using System.Text.RegularExpressions;

namespace Morvane.Game.Tests.Shell;

public class RestartTests
{
    private const BindingFlags Any = BindingFlags.Static | BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    /// <summary>All that hears the signals of the game, tasks, tweens, and things of all scenes.</summary>
    private static string Census(App app)
    {
        var listeners = new[] { typeof(GameManager), typeof(GameStart) }.SelectMany(type => type.Assembly.GetTypes())
            .Where(type => !type.ContainsGenericParameters).SelectMany(type => type.GetProperties(Any))
            .Where(signal => signal.PropertyType.IsSubclassOf(typeof(Signals)) && signal.GetMethod!.IsStatic)
            .Select(signal => (Name: $"{signal.DeclaringType!.Name}.{signal.Name}", Count: ((Signals)signal.GetValue(null)!).Listeners))
            // Now and then birds fly by, whose pictures listen too.
            .Where(heard => heard.Count > 0 && heard.Name != "Art.Arrived").OrderBy(heard => heard.Name).Select(heard => $"{heard.Name} {heard.Count}");
        var things = app.Scenes.All.Select(scene => $"{scene.Name} {scene.Root.GetAll<Behaviour>().Count}");
        return string.Join('\n', listeners.Concat(things).Append($"tasks {app.Tasks.Running}").Append($"tweens {app.Tweens.Running}"));
    }

    /// <summary>All that the player has, but for how often the game was started.</summary>
    private static string Saved(App app)
    {
        app.Storage.Flush();
        var files = Directory.GetFiles(app.Storage.Home, "*", SearchOption.AllDirectories)
            .Where(file => !file.Contains("logs") && !file.EndsWith("journal") && !file.Contains("world.db")).Order(StringComparer.Ordinal);
        var all = string.Join('\n', files.Select(file => $"{Path.GetRelativePath(app.Storage.Home, file)} {File.ReadAllText(file)}"))
            .Replace($"\"GameSessions\":\"{GameManager.Instance.CurrentGameSessions}\"", "");
        // What is protected looks different each time, and time goes on: the server tells events in whole seconds from now.
        return Regex.Replace(all, "aes-gcm:[^\"]*|TimePlayedInSeconds\":\\d+|(start|end)Date\":\"[^\"]*", "");
    }

    /// <summary>What is still in use. Files and pictures let go of their memory only when they have been finalized.</summary>
    private static long Memory()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        return GC.GetTotalMemory(true);
    }

    [Fact]
    public void After_each_restart_the_game_is_as_after_the_first()
    {
        using var pilot = Play.Game();
        pilot.Do("wait for MainGame 3", "wait 1");
        APIManager.Instance.webSocketManager.Trial.Sent = null;
        var (first, saved, memory) = ("", "", 0L);
        for (var i = 0; i < 100; i++)
        {
            GameManager.Instance.RestartGame();
            pilot.Do("wait for dashboard 3", "wait 1");
            Assert.Equal(i + 2, GameManager.Instance.CurrentGameSessions);
            if (i == 1)
                (first, saved, memory) = (Census(pilot.App), Saved(pilot.App), Memory());
        }
        // Before there are more of these long texts.
        Assert.InRange(Memory(), 0, memory + 100_000);
        Assert.Equal(first, Census(pilot.App));
        Assert.Equal(saved, Saved(pilot.App));
    }

    [Fact]
    public void A_new_start_of_the_program_knows_nothing_of_the_last()
    {
        using var pilot = Play.Game();
        var (first, memory) = ("", 0L);
        for (var i = 0; i < 6; i++)
        {
            pilot.Do("wait for GameDashboard 3", "wait 1", "restart");
            if (i != 1)
                continue;
            pilot.Do("wait for dashboard 3", "wait 1");
            (first, memory) = (Census(pilot.App), Memory());
        }
        pilot.Do("wait for dashboard 3", "wait 1");
        Assert.Equal(first, Census(pilot.App));
        // One program takes megabytes; each thread that has read a picture keeps some 100 KB for the next.
        Assert.InRange(Memory(), 0, memory + 1_000_000);
    }

    [Fact]
    public void A_screen_that_a_restart_has_closed_hears_no_answer()
    {
        using var pilot = Play.Home();
        var heard = false;
        APIManager.InternetChecker(_ => heard = true);
        // The question is on its way.
        pilot.Frame();
        GameManager.Instance.RestartGame();
        pilot.Do("wait for dashboard 3", "wait 1");
        Assert.False(heard);
    }
}
