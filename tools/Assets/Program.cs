using Morvane.Assets;

// The program runs from its build folder. Find the repository: it is the nearest parent folder that contains the solution.
var root = AppContext.BaseDirectory;
while (!File.Exists(Path.Combine(root, "Morvane.slnx")))
    root = Path.GetDirectoryName(root) ?? throw new InvalidOperationException("No folder above this program contains Morvane.slnx");
var sources = Path.Combine(root, "assets");
var built = Path.Combine(root, "src/Game/obj/content");
try
{
    switch (args)
    {
        case ["build"]:
            new ContentBuilder(sources, built).Build();
            return 0;
        case ["sheets", var folder]:
            PictureSheets.Draw(built, folder);
            return 0;
        case ["text", var key, .. var texts] when texts.Length > 0 && texts.All(static text => text.Contains('=')):
            var textsByTable = texts.Select(static text => text.Split('=', 2)).ToDictionary(static parts => parts[0], static parts => parts[1]);
            new TextTables(Path.Combine(sources, "words")).Write(key, textsByTable);
            return 0;
        case ["names", var folder]:
            AppNames.Write(Path.Combine(sources, "words"), folder, Console.Error.WriteLine);
            return 0;
        case ["landscapes", var file, .. var chapters]:
            LandscapeSheet.Draw(file, chapters);
            return 0;
        default:
            Console.Error.WriteLine("""
                build          builds the game's content files from assets; the build of the game does this automatically
                sheets FOLDER  draws all built pictures on large sheets, one for each atlas, to check them
                text KEY English=TEXT notes=USAGE limits=LENGTH [LANGUAGE=TEXT...]
                               adds a text to the tables of all languages, in English where no translation is given;
                               or changes an existing text in the given tables
                names FOLDER   writes the game's name in each language as resource files for the Android and iOS projects
                landscapes FILE [wide] [CHAPTER...]
                               draws the backgrounds of these chapters side by side; a CHAPTER can be a range like 1-16
                """);
            return 2;
    }
}
catch (AssetException error)
{
    // MSBuild recognises this format, and reports each line as a build error.
    foreach (var line in error.ErrorLines)
        Console.Error.WriteLine(line);
    return 1;
}
