namespace Morvane.Engine;

/// <summary>Lets the program find its data files in a macOS application, where they aren't in the folder of the executable.</summary>
public static class AppBundle
{
    private const string ExecutableFolder = "Contents/MacOS", ResourceFolder = "Contents/Resources";

    /// <summary>
    /// Changes <see cref="AppContext.BaseDirectory"/> to the folder of the data files. Must be called before any data file is used.
    /// </summary>
    public static void RedirectBaseDirectory()
    {
        var folder = Path.TrimEndingDirectorySeparator(AppContext.BaseDirectory);
        if (folder.EndsWith(ExecutableFolder, StringComparison.Ordinal))
            AppContext.SetData("APP_CONTEXT_BASE_DIRECTORY", folder[..^ExecutableFolder.Length] + ResourceFolder + '/');
    }
}
