using Morvane.Assets;

// It runs where its sources are: the repository is the nearest folder above it that holds the solution.
var root = AppContext.BaseDirectory;
while (!File.Exists(Path.Combine(root, "Morvane.slnx")))
    root = Path.GetDirectoryName(root) ?? throw new InvalidOperationException("This program needs the repository around it");
var (sources, built) = (Path.Combine(root, "assets"), Path.Combine(root, "src/Game/obj/content"));
try
{
    switch (args)
    {
        case ["build"]:
            new Builder(sources, built).Build();
            return 0;
        case ["sheets", var folder]:
            Sheets.Draw(built, folder);
            return 0;
        case ["text", var key, .. var texts] when texts.Length > 0 && texts.All(static text => text.Contains('=')):
            new TextTables(Path.Combine(sources, "words")).Write(key,
                texts.Select(static text => text.Split('=', 2)).ToDictionary(static text => text[0], static text => text[1]));
            return 0;
        case ["names", var folder]:
            AppNames.Write(Path.Combine(sources, "words"), folder, Console.Error.WriteLine);
            return 0;
        case ["landscapes", var file, .. var chapters]:
            LandscapeSheet.Draw(file, chapters);
            return 0;
        default:
            Console.Error.WriteLine("""
                build          makes what the game loads of what lies in assets; the game's own build does this by itself
                sheets FOLDER  shows all built pictures on large ones, a sheet for each atlas, to look for faults
                text KEY English=TEXT notes=PLACE limits=SIGNS [LANGUAGE=TEXT...]
                               adds a text to all tables of words, in English where there is no translation yet; or changes it in some
                names FOLDER   writes what phones show of the game in each language, for their projects
                landscapes FILE [wide] [CHAPTER...]
                               shows what stands behind the boards of these chapters, or of a range as 1-16, a chapter in a row
                """);
            return 2;
    }
}
catch (AssetException error)
{
    // Written so that a build shows them as its own errors.
    foreach (var line in error.Lines)
        Console.Error.WriteLine(line);
    return 1;
}
