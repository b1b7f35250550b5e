using System.Globalization;
using Morvane.Evenings;

const string usage = """
    Plays random evenings without a window, and tells what looks wrong.

        dotnet run --project tools/Evenings -- FROM TO FOLDER

    FROM TO  the first evening and the last, by their numbers
    FOLDER   gets a file for each, with all that the player did, and a picture of each fault

    """;

if (args is not [var first, var last, var folder] || !int.TryParse(first, CultureInfo.InvariantCulture, out var from)
    || !int.TryParse(last, CultureInfo.InvariantCulture, out var to))
{
    Console.Write(usage);
    return 2;
}

Directory.CreateDirectory(folder);
var (faults, pages) = (0, new SharedPages());
for (var seed = from; seed <= to; seed++)
{
    using var diary = File.CreateText($"{folder}/{seed}.txt");
    Evening? evening = null;
    evening = new Evening(seed, diary.WriteLine, Tell, pages);
    evening.Play();
    evening.Dispose();

    void Tell(string fault)
    {
        diary.WriteLine($"!!! {fault}");
        Console.WriteLine($"{seed}: {fault}");
        using var picture = evening!.Pilot.Picture();
        picture.Save($"{folder}/{seed}-{++faults}.png");
    }
}
return faults == 0 ? 0 : 1;
