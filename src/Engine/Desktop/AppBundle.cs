namespace Morvane.Engine;

/// <summary>Adapts the program to the folders of a macOS application, where data files are separate from the executable.</summary>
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
