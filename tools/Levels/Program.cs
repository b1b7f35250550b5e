using Morvane.Levels;
using Morvane.Rules;
using Morvane.Rules.Making;

// The program runs from its build folder. Find the repository: it is the nearest parent folder that contains the solution.
var root = AppContext.BaseDirectory;
while (!File.Exists(Path.Combine(root, "Morvane.slnx")))
    root = Path.GetDirectoryName(root) ?? throw new InvalidOperationException("No folder above this program contains Morvane.slnx");
switch (args)
{
    case ["build", var folder]:
        LevelWriter.WriteBuiltInLevelFiles(folder);
        return 0;
    case ["packs", var folder]:
        LevelWriter.WriteContentPacks(folder);
        return 0;
    case ["report" or "redraw", ..]:
        var report = new LevelReport(GetNumberArgument(1, 20), GetNumberArgument(2, Environment.ProcessorCount));
        var isValid = report.TestAllLevels();
        if (args[0] == "report")
            return isValid ? 0 : 1;
        File.WriteAllText(Path.Combine(root, "assets/levels/redrawn.txt"), report.FindBetterVariationsAsText());
        return 0;
    case ["stacks", ..]:
        for (var level = 1; level <= GetNumberArgument(1, 2000); level++)
            Console.Write(LevelAnalizer.GetTilesOnTheSamePosition(level, LevelGenerator.GenerateLevel(level)));
        return 0;
    case ["sheet", var file, ..]:
        var first = GetNumberArgument(2, 1);
        var step = GetNumberArgument(3, 101);
        var count = GetNumberArgument(4, 100);
        Draw(file, Enumerable.Range(0, count).Select(i => GetNamedLevel(first + i * step)), tileWidth: GetNumberArgument(5, 34));
        return 0;
    case ["showings", var file, var picture]:
        var plannedLevelCount = LevelNumbering.LastLevelWithOwnBoard - LevelGenerator.LastHandmadeLevel;
        var plannedLevels = Enumerable.Range(LevelGenerator.LastHandmadeLevel + 1, plannedLevelCount);
        Draw(file, plannedLevels.Where(level => LevelGenerator.GetLevelPlan(level).Picture.Name == picture).Select(GetNamedLevel));
        return 0;
    case ["pictures", var file, ..]:
        var pictureFile = args.Length > 2 ? args[2] : Path.Combine(root, "assets/levels/silhouettes.txt");
        using (var text = File.OpenText(pictureFile))
            Draw(file, LevelPicture.ReadAll(text).Select(GetLevelWithPicture));
        return 0;
    default:
        Console.Error.WriteLine("""
            build FOLDER              writes the levels and tables that are part of the game; the build of the game does this automatically
            packs FOLDER              writes all chapters, one folder each
            report [DEALS [THREADS]]  creates, checks and plays all levels, and prints statistics; exits with 1 if a level has a fault
            redraw [DEALS [THREADS]]  does the same, then looks for better variations of levels that are too hard, hide too many tiles
                                      or look like others, and saves them in assets/levels/redrawn.txt
            stacks [LAST]             lists tiles that lie exactly on top of each other, in all levels up to LAST
            sheet FILE [FIRST [STEP [COUNT [TILE]]]]
                                      draws levels side by side as the game shows them; TILE is the width of a tile in pixels
            showings FILE PICTURE     draws all levels that show a picture
            pictures FILE [TEXT]      draws all pictures from which levels are built, or those in a text file, each with a larger layer below
            """);
        return 2;
}

(string, LevelStructure) GetNamedLevel(int level)
{
    var hasPicture = level > LevelGenerator.LastHandmadeLevel;
    var name = hasPicture ? $"{level} {LevelGenerator.GetLevelPlan(level).Picture.Name}" : $"{level}";
    return (name, LevelGenerator.GenerateLevel(level));
}

(string, LevelStructure) GetLevelWithPicture(LevelPicture picture) =>
    (picture.Name, LevelGenerator.ToLevel([picture.Tiles.Expand(8, 10), picture.Tiles]));

void Draw(string file, IEnumerable<(string, LevelStructure)> levels, int tileWidth = 34)
{
    using var sheet = new LevelSheet(Path.Combine(root, "src/Game/obj/content"), tileWidth);
    sheet.Save(file, [.. levels]);
}

int GetNumberArgument(int index, int defaultValue) => args.Length > index ? int.Parse(args[index]) : defaultValue;
