using Morvane.Packing;

// Publishing the game calls it, with what only the build knows: see Publish.targets.
if (args is not [var name, var version, var system, var folder, var dependencies, var packages, var output])
{
    Console.Error.WriteLine("Makes one file to hand over of what was published: dotnet publish src/Game -r SYSTEM -o FOLDER calls it");
    return 2;
}
try
{
    var forMac = system.StartsWith("osx", StringComparison.Ordinal);
    var data = Path.Combine(folder, forMac ? MacBundle.Data(name) : $"{name}/game");
    if (forMac)
        MacBundle.Complete(folder, name, version);
    Licenses.Gather(dependencies, packages, Path.Combine(data, "licenses"));
    var signed = !forMac || MacBundle.Sign(folder, name);

    var program = forMac ? MacBundle.Program(name) : system.StartsWith("win", StringComparison.Ordinal) ? $"{name}/{name}.exe" : $"{name}/{name}";
    var archive = Path.Combine(output, $"{name}-{system}{(system.StartsWith("linux", StringComparison.Ordinal) ? ".tar.gz" : ".zip")}");
    Archive.Write(folder, program, archive);
    Console.WriteLine($"To hand over: {Path.GetFullPath(archive)}");
    if (!signed)
        Console.WriteLine($"Macs open it only when it is signed. On a Mac, unpack it, run \"{MacBundle.Signing} {name}.app\" beside it, and pack it again");
    return 0;
}
catch (InvalidDataException error)
{
    // Written so that a build shows it as its own error.
    Console.Error.WriteLine($"Publishing : error : {error.Message}");
    return 1;
}
