using Morvane.Packing;

// Publish.targets runs this program when the game is published, and sets all arguments.
if (args is not [var name, var version, var system, var folder, var dependencies, var packages, var output])
{
    Console.Error.WriteLine("Packs the published game into one file. Called by dotnet publish src/Game -r RUNTIME -o FOLDER");
    return 2;
}
try
{
    var isMac = system.StartsWith("osx", StringComparison.Ordinal);
    var data = Path.Combine(folder, isMac ? MacBundle.GetDataPath(name) : $"{name}/game");
    if (isMac)
        MacBundle.CreateBundle(folder, name, version);
    Licenses.Collect(dependencies, packages, Path.Combine(data, "licenses"));
    var isSigned = !isMac || MacBundle.TrySign(folder, name);

    var program = $"{name}/{name}";
    if (isMac)
        program = MacBundle.GetProgramPath(name);
    else if (system.StartsWith("win", StringComparison.Ordinal))
        program += ".exe";
    var extension = system.StartsWith("linux", StringComparison.Ordinal) ? ".tar.gz" : ".zip";
    var archive = Path.Combine(output, $"{name}-{system}{extension}");
    Archive.Write(folder, program, archive);
    Console.WriteLine($"Packed into {Path.GetFullPath(archive)}");
    if (!isSigned)
        Console.WriteLine($"macOS only opens signed programs. Unpack the ZIP on a Mac, run \"{MacBundle.SignCommand} {name}.app\", and pack it again");
    return 0;
}
catch (InvalidDataException error)
{
    // MSBuild recognises this format, and reports the line as a build error.
    Console.Error.WriteLine($"Publishing : error : {error.Message}");
    return 1;
}
