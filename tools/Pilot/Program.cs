using System.Globalization;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;

const string usage = """
    Plays the game by commands, one per line, from a file or from standard input. The command "help" lists them.

        dotnet run --project tools/Pilot -- [FILE] [--data DIR] [--seed N] [--size 540x1170] [--language de] [--window]

    --data   folder for the game's saved data; a new temporary one by default
    --seed   seed of all random numbers in the game; 1 by default
    --window plays in a real window and in real time

    """;

string? scriptFile = null, windowSize = null;
var inWindow = false;
var options = GameStart.Options;
for (var i = 0; i < args.Length; i++)
    switch (args[i])
    {
        case "--data" when i + 1 < args.Length:
            options = options with { Home = Path.GetFullPath(args[++i]) };
            break;
        case "--seed" when i + 1 < args.Length && int.TryParse(args[i + 1], out var seed):
            options = options with { Seed = seed };
            i++;
            break;
        case "--language" when i + 1 < args.Length:
            options = options with { Language = CultureInfo.GetCultureInfo(args[++i]) };
            break;
        case "--size" when i + 1 < args.Length:
            windowSize = args[++i];
            break;
        case "--window":
            inWindow = true;
            break;
        case var name when !name.StartsWith('-') && scriptFile is null:
            scriptFile = name;
            break;
        default:
            Console.Write(usage);
            return args[i] is "--help" or "-h" ? 0 : 2;
    }

try
{
    using var pilot = GamePilot.Start(options, inWindow);
    if (windowSize is not null)
        pilot.Execute("size " + windowSize);
    Console.WriteLine($"Test groups: {pilot.Execute("groups")}");
    // Only dispose the file. Disposing standard input would block until the next line is entered, even if the player has closed the window.
    using var commands = scriptFile is null ? null : File.OpenText(scriptFile);
    return pilot.RunScript(commands ?? Console.In, Console.Out) ? 0 : 1;
}
catch (Exception error) when (error is CannotStartException or PilotException or IOException)
{
    Console.WriteLine(error.Message);
    return 1;
}
