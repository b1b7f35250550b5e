using System.Security.Cryptography;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Landscapes;

namespace Morvane.Assets;

/// <summary>Builds the game's content files from the sources in the assets folder. Skips files whose sources haven't changed.</summary>
internal sealed class ContentBuilder
{
    private const string HashFileName = "keys.json";
    private readonly string _sourceFolder, _outputFolder;
    private readonly List<PictureFolder> _pictureFolders;
    private readonly List<ContentFile> _contentFiles = [];

    public ContentBuilder(string sourceFolder, string outputFolder)
    {
        _sourceFolder = Path.GetFullPath(sourceFolder);
        _outputFolder = Path.GetFullPath(outputFolder);
        var pictures = Path.Combine(_sourceFolder, "pictures");
        var settings = ReadSettings(pictures);
        _pictureFolders = [.. Directory.GetDirectories(pictures).Order(StringComparer.Ordinal).Select(folder => new PictureFolder(folder, settings))];
        foreach (var folder in _pictureFolders)
            _contentFiles.Add(new($"content/pictures/{folder.Name}.atlas", [.. folder.SourceFiles, GetSettingsPath(pictures)], folder.WriteAtlas));
        AddTileSets(Path.Combine(_sourceFolder, "tilesets"));
        AddDownloadablePictures(Path.Combine(_sourceFolder, "network"));
        AddBackgrounds();
    }

    private static string GetSettingsPath(string folder) => Path.Combine(folder, "pictures.json");

    private static PictureSettings ReadSettings(string folder) => ReadJson<PictureSettings>(GetSettingsPath(folder));

    private static T ReadJson<T>(string file)
    {
        try
        {
            return Json.Read<T>(File.ReadAllText(file));
        }
        catch (System.Text.Json.JsonException error)
        {
            throw new AssetException(file, error.Message);
        }
    }

    /// <summary>
    /// Adds all tile sets. The original set becomes part of the game's content. Each of the others becomes a content pack, which the game installs
    /// when the player owns the set.
    /// </summary>
    private void AddTileSets(string folder)
    {
        var previews = ReadJson<Dictionary<string, string[]>>(Path.Combine(folder, "previews.json"));
        foreach (var (name, pictures) in previews)
        {
            var set = new TileSet(Path.Combine(folder, name), Path.Combine(folder, "every"));
            var destination = name == "original" ? "content" : $"packs/Tileset_{name}";
            var atlasPath = $"{destination}/Assets/_ROOT/Sprites/00_Atlases/Tilesets/Atlas_Tileset_{name}.spriteatlas";
            _contentFiles.Add(new(atlasPath, set.SourceFiles, set.WriteAtlas));
            var preview = name == "original" ? "original_groupB" : name;
            string[] sources = [.. set.SourceFiles, Path.Combine(folder, "previews.json")];
            _contentFiles.Add(new($"network/Tilesets_Previews/{preview}.png", sources, stream => set.DrawPreview(stream, pictures)));
            _contentFiles.Add(new($"network/Tilesets_Previews/{preview}_card.png", sources, stream => set.DrawTallPreview(stream, pictures)));
        }
    }

    /// <summary>
    /// Adds the backgrounds of the daily challenge and the first two chapters. The game itself paints the backgrounds of later chapters, shortly before
    /// the player reaches them.
    /// </summary>
    private void AddBackgrounds()
    {
        Background[] backgrounds = [.. Background.CreateForChapter(1), .. Background.CreateForChapter(2), Background.DailyChallenge];
        foreach (var (name, address) in backgrounds)
            _contentFiles.Add(new($"content/{address}", [typeof(Scenery).Assembly.Location], stream =>
            {
                using var picture = Scenery.Paint(name);
                stream.Write(Path.GetExtension(address) == ".png" ? picture.ToPng() : picture.ToJpg());
            }));
    }

    /// <summary>
    /// Adds the pictures that the game requests by URL. They are stored in a folder named "network", from which the game or its server reads them.
    /// </summary>
    private void AddDownloadablePictures(string folder)
    {
        var settings = ReadSettings(folder);
        foreach (var file in Directory.GetFiles(folder, "*.svg", SearchOption.AllDirectories))
        {
            var relativePath = Path.ChangeExtension(Path.GetRelativePath(folder, file), "png").Replace('\\', '/');
            _contentFiles.Add(new($"network/{relativePath}", [file, GetSettingsPath(folder)], stream =>
            {
                using var drawing = new SvgDrawing(file);
                stream.Write(drawing.ToPng(settings.GetPixelsPerUnit(Path.GetFileNameWithoutExtension(file))));
            }));
        }
    }

    public void Build()
    {
        CheckPictureNames();
        CheckSounds();
        CheckJsonFiles();
        Directory.CreateDirectory(_outputFolder);
        var previousHashes = ReadHashes();
        var codeHash = HashDrawingCode();
        var hashes = _contentFiles.AsParallel().ToDictionary(file => file.OutputPath, file => file.ComputeHash(_sourceFolder, codeHash));
        var outdatedFiles = _contentFiles.FindAll(file =>
            previousHashes.GetValueOrDefault(file.OutputPath) != hashes[file.OutputPath] || !File.Exists(GetOutputPath(file.OutputPath)));
        var errorLines = BuildFiles(outdatedFiles, hashes);
        foreach (var path in previousHashes.Keys.Except(_contentFiles.Select(file => file.OutputPath)))
            File.Delete(GetOutputPath(path));
        WriteHashes(hashes);
        if (errorLines.Count > 0)
            throw new AssetException(errorLines.Distinct().Order(StringComparer.Ordinal));
        PictureCodeGenerator.Write(GetOutputPath("Picture.g.cs"), _pictureFolders);
        if (outdatedFiles.Count > 0)
            Console.WriteLine($"Built {outdatedFiles.Count} of {_contentFiles.Count} content files");
    }

    /// <summary>Returns the hashes from the last build, by output path.</summary>
    private Dictionary<string, string> ReadHashes()
    {
        var hashFile = GetOutputPath(HashFileName);
        var text = File.Exists(hashFile) ? File.ReadAllText(hashFile) : null;
        return Json.TryRead<Dictionary<string, string>>(text, out var hashes) ? hashes : [];
    }

    private void WriteHashes(Dictionary<string, string> hashes)
    {
        var sortedHashes = hashes.OrderBy(entry => entry.Key, StringComparer.Ordinal).Select(entry => KeyValuePair.Create(entry.Key, (string?)entry.Value));
        File.WriteAllText(GetOutputPath(HashFileName), Json.WriteMap(sortedHashes));
    }

    /// <summary>Builds content files, and returns all errors. Removes the hashes of faulty files, so that the next build tries them again.</summary>
    private List<string> BuildFiles(List<ContentFile> contentFiles, Dictionary<string, string> hashes)
    {
        var errorLines = new List<string>();
        Parallel.ForEach(contentFiles, contentFile =>
        {
            try
            {
                BuildFile(contentFile);
            }
            catch (Exception error) when (FindAssetException(error) is { } fault)
            {
                lock (errorLines)
                {
                    errorLines.AddRange(fault.ErrorLines);
                    hashes.Remove(contentFile.OutputPath);
                }
            }
        });
        return errorLines;
    }

    /// <summary>
    /// Hashes the versions of the graphics packages, and the code that draws the pictures, scales them down and writes them to files. Leaves out
    /// comments and all other code, otherwise almost every change would build all pictures again.
    /// </summary>
    private byte[] HashDrawingCode()
    {
        var project = Path.Combine(_sourceFolder, "..");
        // Texture.cs also affects the pictures, as it creates the half-size pages of atlases.
        var code = ReadCodeLines("tools/Assets/Drawn", "*.cs")
            .Concat(new[] { "Atlas*.cs", "Texture.cs", "ImageExtensions.cs" }.SelectMany(pattern => ReadCodeLines("src/Engine/Draw", pattern)))
            .Where(static line => !line.StartsWith("//", StringComparison.Ordinal));
        var packages = ReadCodeLines("", "Directory.Packages.props").Where(static line => line.Contains("Skia", StringComparison.Ordinal));
        return SHA256.HashData(System.Text.Encoding.UTF8.GetBytes(string.Join('\n', code.Concat(packages))));

        // Some folders are missing in tests, which build a few pictures in a temporary folder.
        IEnumerable<string> ReadCodeLines(string folder, string pattern)
        {
            var path = Path.Combine(project, folder);
            if (!Directory.Exists(path))
                return [];
            return Directory.GetFiles(path, pattern).Order(StringComparer.Ordinal).SelectMany(File.ReadLines).Select(static line => line.Trim());
        }
    }

    /// <summary>Returns the error in a source file that led to an exception, or null if there is none. Combines the errors of parallel tasks.</summary>
    private static AssetException? FindAssetException(Exception error)
    {
        if (error is AssetException assetException)
            return assetException;
        if (error is not AggregateException aggregate)
            return null;
        var assetExceptions = aggregate.Flatten().InnerExceptions.OfType<AssetException>().ToList();
        return assetExceptions.Count > 0 ? new AssetException(assetExceptions.SelectMany(inner => inner.ErrorLines)) : null;
    }

    private string GetOutputPath(string file) => Path.Combine(_outputFolder, file);

    private void BuildFile(ContentFile contentFile)
    {
        var destination = GetOutputPath(contentFile.OutputPath);
        Directory.CreateDirectory(Path.GetDirectoryName(destination)!);
        // Write to a temporary file first, so that an interrupted build leaves no partial file.
        using (var stream = File.Create(destination + ".new"))
            contentFile.Write(stream);
        File.Move(destination + ".new", destination, overwrite: true);
    }

    private void CheckSounds()
    {
        foreach (var file in Directory.GetFiles(Path.Combine(_sourceFolder, "sounds"), "*.ogg"))
            try
            {
                _ = new AudioClip(Path.GetFileName(file), () => File.OpenRead(file));
            }
            catch (Exception error) when (error is InvalidDataException or EndOfStreamException or ArgumentException)
            {
                throw new AssetException(file, error.Message);
            }
    }

    /// <summary>
    /// Checks the JSON files that the build doesn't convert. If a text table were invalid, the game would show keys instead of texts.
    /// </summary>
    private void CheckJsonFiles()
    {
        foreach (var file in Directory.GetFiles(Path.Combine(_sourceFolder, "words"), "*.json"))
        {
            // This table contains numbers instead of texts.
            if (Path.GetFileName(file) != "limits.json")
                _ = ReadJson<Dictionary<string, string>>(file);
        }
        _ = ReadJson<Dictionary<string, float>>(Path.Combine(_sourceFolder, "sounds", "volumes.json"));
    }

    /// <summary>Checks that no two pictures have the same name, as the game finds pictures by name, regardless of their folder.</summary>
    private void CheckPictureNames()
    {
        var errorLines = _pictureFolders.SelectMany(folder => folder.Files)
            .GroupBy(Path.GetFileNameWithoutExtension)
            .Where(files => files.Count() > 1)
            .Select(files => $"{files.Last()} : error : The name {files.Key} is already used by {files.First()}")
            .ToList();
        if (errorLines.Count > 0)
            throw new AssetException(errorLines);
    }
}
