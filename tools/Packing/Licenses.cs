using Morvane.Base;

namespace Morvane.Packing;

/// <summary>Collects the licences of all packages that the game uses, as nearly all of them have to be shipped with it.</summary>
internal static class Licenses
{
    private static readonly string[] _filePatterns = ["license*", "third-party-notices*", "notice*", "ofl*"];

    /// <summary>
    /// Folder with licences for packages that don't contain one. Each file applies to all packages whose names start with the file's name.
    /// </summary>
    private static readonly string _fallbackFolder = Path.Combine(AppContext.BaseDirectory, "licenses");

    /// <param name="dependenciesFile">The .deps.json file, which lists all packages of the game.</param>
    /// <param name="packagesFolder">The NuGet package folder.</param>
    public static void Collect(string dependenciesFile, string packagesFolder, string outputFolder)
    {
        Directory.CreateDirectory(outputFolder);
        _ = JsonData.TryParse(File.ReadAllText(dependenciesFile), out var parts);
        foreach (var (name, about) in parts["libraries"].Members)
        {
            var package = name[..name.IndexOf('/')].Replace("runtimepack.", "");
            var version = name[(name.IndexOf('/') + 1)..];
            if (about["type"].Text is "package" or "runtimepack")
                CopyLicenses(package, Path.Combine(packagesFolder, package.ToLowerInvariant(), version), outputFolder);
        }
    }

    private static void CopyLicenses(string packageName, string packageFolder, string outputFolder)
    {
        var searchOptions = new EnumerationOptions { MatchCasing = MatchCasing.CaseInsensitive };
        var texts = _filePatterns.SelectMany(name => Directory.GetFiles(packageFolder, name, searchOptions))
            .Select(text => (Path: text, Name: $"{packageName} {Path.GetFileNameWithoutExtension(text)}.txt")).ToList();
        if (texts.Count == 0)
            texts.AddRange(Directory.GetFiles(_fallbackFolder)
                .Where(text => packageName.StartsWith(Path.GetFileNameWithoutExtension(text), StringComparison.Ordinal))
                .Select(static text => (text, Path.GetFileName(text))));
        if (texts.Count == 0)
            throw new InvalidDataException($"{packageName} contains no licence: add its text to tools/Packing/licenses");
        foreach (var (path, name) in texts)
            File.Copy(path, Path.Combine(outputFolder, name), overwrite: true);
    }
}
