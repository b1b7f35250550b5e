namespace Morvane.Engine;

/// <summary>Adapts the program to the folders of a macOS application, where data files are separate from the executable.</summary>
public static class Bundle
{
    private const string Programs = "Contents/MacOS", Files = "Contents/Resources";

    /// <summary>
    /// Changes <see cref="AppContext.BaseDirectory"/> to the folder of the data files. Must be called before any data file is used.
    /// </summary>
    public static void Enter()
    {
        var folder = Path.TrimEndingDirectorySeparator(AppContext.BaseDirectory);
        if (folder.EndsWith(Programs, StringComparison.Ordinal))
            AppContext.SetData("APP_CONTEXT_BASE_DIRECTORY", folder[..^Programs.Length] + Files + '/');
    }
}
