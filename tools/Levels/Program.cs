using Morvane.Levels;
using Morvane.Rules.Making;

// It runs where its sources are: the repository is the nearest folder above it that holds the solution.
var root = AppContext.BaseDirectory;
while (!File.Exists(Path.Combine(root, "Morvane.slnx")))
    root = Path.GetDirectoryName(root) ?? throw new InvalidOperationException("This program needs the repository around it");
switch (args)
{
    case ["build", var folder]:
        Output.WriteGame(folder);
        return 0;
    case ["packs", var folder]:
        Output.WritePacks(folder);
        return 0;
    case ["report" or "redraw", ..]:
        var report = new Report(Number(1, 20), Number(2, Environment.ProcessorCount));
        report.Print();
        if (args[0] == "redraw")
            File.WriteAllText(Path.Combine(root, "assets/levels/redrawn.txt"), report.Redraw());
        return 0;
    case ["sheet", var file, ..]:
        using (var sheet = new Sheet(Path.Combine(root, "src/Game/obj/content"), tile: Number(5, 34)))
            sheet.Save(file, first: Number(2, 1), step: Number(3, 100), count: Number(4, 100));
        return 0;
    default:
        Console.Error.WriteLine("""
            build FOLDER                           writes the levels and tables that come with the game; the game's own build does this by itself
            packs FOLDER                           writes all chapters, a folder for each
            report [DEALS [THREADS]]               makes, checks and plays all levels, and tells how that went
            redraw [DEALS [THREADS]]               the same; then draws anew what is too hard, and notes it in assets/levels/redrawn.txt
            sheet FILE [FIRST [STEP [COUNT [TILE]]]]   draws levels side by side as the game shows them; TILE is the size of one in pixels
            """);
        return 2;
}

int Number(int at, int otherwise) => args.Length > at ? int.Parse(args[at]) : otherwise;
