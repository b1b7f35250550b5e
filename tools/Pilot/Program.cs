using System.Globalization;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;

const string usage = """
    Plays the game by commands, one a line, from a file or from standard input.

        dotnet run --project tools/Pilot -- [FILE] [--data DIR] [--seed N] [--size 540x1170] [--language de] [--window]

    --data   the folder in which the game keeps what it saves; a fresh one if not given
    --seed   a number that decides every chance in the game
    --window plays in a real window, in real time

    """;

string? file = null, size = null;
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
            size = args[++i];
            break;
        case "--window":
            inWindow = true;
            break;
        case var name when !name.StartsWith('-') && file is null:
            file = name;
            break;
        default:
            Console.Write(usage);
            return args[i] is "--help" or "-h" ? 0 : 2;
    }

try
{
    using var pilot = GamePilot.Start(options, inWindow);
    if (size is not null)
        pilot.Do("size " + size);
    Console.WriteLine($"Test groups: {pilot.Do("groups")}");
    // Standard input stays open: to close it would wait for the next line, with a window that has ended.
    using var commands = file is null ? null : File.OpenText(file);
    return pilot.Run(commands ?? Console.In, Console.Out) ? 0 : 1;
}
catch (Exception error) when (error is CannotStartException or PilotException or IOException)
{
    Console.WriteLine(error.Message);
    return 1;
}
