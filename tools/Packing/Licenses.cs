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
        foreach (var (nameAndVersion, library) in parts["libraries"].Members)
        {
            if (library["type"].Text is not ("package" or "runtimepack"))
                continue;
            var words = nameAndVersion.Split('/');
            var package = words[0].Replace("runtimepack.", "");
            CopyLicenses(package, Path.Combine(packagesFolder, package.ToLowerInvariant(), words[1]), outputFolder);
        }
    }

    private static void CopyLicenses(string packageName, string packageFolder, string outputFolder)
    {
        var searchOptions = new EnumerationOptions { MatchCasing = MatchCasing.CaseInsensitive };
        var ownFiles = _filePatterns.SelectMany(pattern => Directory.GetFiles(packageFolder, pattern, searchOptions)).ToList();
        foreach (var file in ownFiles)
            CopyTo($"{packageName} {Path.GetFileNameWithoutExtension(file)}.txt", file);
        if (ownFiles.Count > 0)
            return;

        var fallbackFiles = Array.FindAll(Directory.GetFiles(_fallbackFolder),
            file => packageName.StartsWith(Path.GetFileNameWithoutExtension(file), StringComparison.Ordinal));
        if (fallbackFiles.Length == 0)
            throw new InvalidDataException($"{packageName} contains no licence: add its text to tools/Packing/licenses");
        foreach (var file in fallbackFiles)
            CopyTo(Path.GetFileName(file), file);

        void CopyTo(string name, string file) => File.Copy(file, Path.Combine(outputFolder, name), overwrite: true);
    }
}
