using System.Security.Cryptography;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Landscapes;

namespace Morvane.Assets;

/// <summary>Builds the game's content files from the sources in the assets folder. Files whose sources haven't changed are skipped.</summary>
internal sealed class Builder
{
    private const string KeyFile = "keys.json";
    private readonly string _sources, _output;
    private readonly List<PictureFolder> _folders;
    private readonly List<Product> _products = [];

    public Builder(string sources, string output)
    {
        (_sources, _output) = (Path.GetFullPath(sources), Path.GetFullPath(output));
        var pictures = Path.Combine(_sources, "pictures");
        var settings = ReadSettings(pictures);
        _folders = [.. Directory.GetDirectories(pictures).Order(StringComparer.Ordinal).Select(folder => new PictureFolder(folder, settings))];
        foreach (var folder in _folders)
            _products.Add(new($"content/pictures/{folder.Name}.atlas", [.. folder.Sources, SettingsFile(pictures)], folder.Pack));
        AddTileSets(Path.Combine(_sources, "tilesets"));
        AddNetwork(Path.Combine(_sources, "network"));
        AddBackgrounds();
    }

    private static string SettingsFile(string folder) => Path.Combine(folder, "pictures.json");

    private static PictureSettings ReadSettings(string folder) => ReadJson<PictureSettings>(SettingsFile(folder));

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
    /// Adds the original tile set to the game's content. Every other set becomes a content pack, which the game installs when it is needed.
    /// </summary>
    private void AddTileSets(string folder)
    {
        var previews = ReadJson<Dictionary<string, string[]>>(Path.Combine(folder, "previews.json"));
        foreach (var (name, pictures) in previews)
        {
            var set = new TileSet(Path.Combine(folder, name), Path.Combine(folder, "every"));
            var place = name == "original" ? "content" : $"packs/Tileset_{name}";
            _products.Add(new($"{place}/Assets/_ROOT/Sprites/00_Atlases/Tilesets/Atlas_Tileset_{name}.spriteatlas", set.Sources, set.Pack));
            var preview = name == "original" ? "original_groupB" : name;
            string[] sources = [.. set.Sources, Path.Combine(folder, "previews.json")];
            _products.Add(new($"network/Tilesets_Previews/{preview}.png", sources, stream => set.DrawPreview(stream, pictures)));
            _products.Add(new($"network/Tilesets_Previews/{preview}_card.png", sources, stream => set.DrawCard(stream, pictures)));
        }
    }

    /// <summary>
    /// Adds the backgrounds of the daily challenge and the first two chapters. The game itself paints those of later chapters when players reach
    /// them.
    /// </summary>
    private void AddBackgrounds()
    {
        foreach (var (name, address) in Background.OfChapter(1).Concat(Background.OfChapter(2)).Append(Background.DailyChallenge))
            _products.Add(new($"content/{address}", [typeof(Scenery).Assembly.Location], stream =>
            {
                using var picture = Scenery.Paint(name);
                stream.Write(Path.GetExtension(address) == ".png" ? picture.ToPng() : picture.ToJpg());
            }));
    }

    /// <summary>
    /// Adds the pictures that the game requests by address, as from a web server. They are stored in the program's own "network" folder.
    /// </summary>
    private void AddNetwork(string folder)
    {
        var settings = ReadSettings(folder);
        foreach (var file in Directory.GetFiles(folder, "*.svg", SearchOption.AllDirectories))
            _products.Add(new(Path.ChangeExtension(Path.Combine("network", Path.GetRelativePath(folder, file)), "png").Replace('\\', '/'),
                [file, SettingsFile(folder)], stream =>
            {
                using var drawing = new Drawing(file);
                stream.Write(drawing.ToPng(settings.ScaleOf(Path.GetFileNameWithoutExtension(file))));
            }));
    }

    public void Build()
    {
        CheckNames();
        CheckSounds();
        CheckTables();
        Directory.CreateDirectory(_output);
        var keyFile = Path.Combine(_output, KeyFile);
        var old = Json.TryRead<Dictionary<string, string>>(File.Exists(keyFile) ? File.ReadAllText(keyFile) : null, out var read) ? read : [];
        var maker = HashMaker();
        var keys = _products.AsParallel().ToDictionary(product => product.File, product => product.Key(_sources, maker));
        var due = _products.FindAll(product => old.GetValueOrDefault(product.File) != keys[product.File] || !File.Exists(Place(product.File)));
        var faults = new System.Collections.Concurrent.ConcurrentBag<string>();
        Parallel.ForEach(due, product =>
        {
            try
            {
                Make(product);
            }
            catch (Exception error) when (Asset(error) is { } fault)
            {
                foreach (var line in fault.Lines)
                    faults.Add(line);
                lock (keys)
                    keys.Remove(product.File);
            }
        });
        foreach (var file in old.Keys.Except(_products.Select(product => product.File)))
            File.Delete(Place(file));
        File.WriteAllText(keyFile,
            Json.WriteMap(keys.OrderBy(key => key.Key, StringComparer.Ordinal).Select(key => KeyValuePair.Create(key.Key, (string?)key.Value))));
        if (!faults.IsEmpty)
            throw new AssetException(faults.Distinct().Order(StringComparer.Ordinal));
        PictureCode.Write(Place("Picture.g.cs"), _folders);
        if (due.Count > 0)
            Console.WriteLine($"Built {due.Count} of {_products.Count} content files");
    }

    /// <summary>
    /// Hash of all code that affects the pictures: the code that draws them and writes atlases, without comments, and the versions of the graphics
    /// packages. Other code is left out, otherwise almost every change would build all pictures again.
    /// </summary>
    private byte[] HashMaker()
    {
        var project = Path.Combine(_sources, "..");
        var code = Lines("tools/Assets/Drawn", "*.cs").Concat(Lines("src/Engine/Draw", "Atlas*.cs"))
            .Where(static line => !line.StartsWith("//", StringComparison.Ordinal));
        var packages = Lines("", "Directory.Packages.props").Where(static line => line.Contains("Skia", StringComparison.Ordinal));
        return SHA256.HashData(System.Text.Encoding.UTF8.GetBytes(string.Join('\n', code.Concat(packages))));

        // The code is missing if the sources are in another folder, as in tests.
        IEnumerable<string> Lines(string folder, string pattern) => Directory.Exists(Path.Combine(project, folder))
            ? Directory.GetFiles(Path.Combine(project, folder), pattern).Order(StringComparer.Ordinal)
                .SelectMany(File.ReadLines).Select(static line => line.Trim())
            : [];
    }

    private static AssetException? Asset(Exception error) => error switch
    {
        AssetException asset => asset,
        AggregateException many =>
            new AssetException(many.Flatten().InnerExceptions.OfType<AssetException>().SelectMany(one => one.Lines)) is { Lines.Count: > 0 } found
                ? found : null,
        _ => null,
    };

    private string Place(string file) => Path.Combine(_output, file);

    private void Make(Product product)
    {
        var place = Place(product.File);
        Directory.CreateDirectory(Path.GetDirectoryName(place)!);
        // Write to a temporary file first, so that an interrupted build leaves no partial file.
        using (var stream = File.Create(place + ".new"))
            product.Make(stream);
        File.Move(place + ".new", place, overwrite: true);
    }

    private void CheckSounds()
    {
        foreach (var file in Directory.GetFiles(Path.Combine(_sources, "sounds"), "*.ogg"))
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
    /// Checks the files that the game reads unchanged. If a text table were unreadable, the game would show keys instead of texts.
    /// </summary>
    private void CheckTables()
    {
        foreach (var file in Directory.GetFiles(Path.Combine(_sources, "words"), "*.json").Where(static file => Path.GetFileName(file) != "limits.json"))
            _ = ReadJson<Dictionary<string, string>>(file);
        _ = ReadJson<Dictionary<string, float>>(Path.Combine(_sources, "sounds", "volumes.json"));
    }

    /// <summary>Checks that no two pictures have the same name, as the game finds pictures by name alone, whatever their folder.</summary>
    private void CheckNames()
    {
        var twice = _folders.SelectMany(folder => folder.Files).GroupBy(Path.GetFileNameWithoutExtension)
            .Where(files => files.Count() > 1)
            .Select(files => $"{files.Last()} : error : The name {files.Key} is already used by {files.First()}").ToList();
        if (twice.Count > 0)
            throw new AssetException(twice);
    }
}
