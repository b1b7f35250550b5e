using System.Globalization;
using Morvane.Evenings;

const string usage = """
    Plays random sessions without a window, and reports faults.

        dotnet run --project tools/Evenings -- FROM TO FOLDER

    FROM TO  numbers of the first and the last session; the same number always leads to the same session
    FOLDER   receives a log of each session, with all commands of the simulated player, and a screenshot of each fault

    """;

if (args is not [var firstText, var lastText, var folder]
    || !int.TryParse(firstText, CultureInfo.InvariantCulture, out var firstSeed)
    || !int.TryParse(lastText, CultureInfo.InvariantCulture, out var lastSeed))
{
    Console.Write(usage);
    return 2;
}

Directory.CreateDirectory(folder);
var faultCount = 0;
var imageCache = new SharedImageCache();
for (var seed = firstSeed; seed <= lastSeed; seed++)
{
    using var log = File.CreateText($"{folder}/{seed}.txt");
    RandomSession? session = null;
    session = new RandomSession(seed, log.WriteLine, ReportFault, imageCache);
    session.Play();
    session.Dispose();

    void ReportFault(string fault)
    {
        faultCount++;
        log.WriteLine($"!!! {fault}");
        Console.WriteLine($"{seed}: {fault}");
        using var picture = session!.Pilot.TakeScreenshot();
        picture.Save($"{folder}/{seed}-{faultCount}.png");
    }
}
return faultCount == 0 ? 0 : 1;
