namespace Morvane.Engine;

/// <summary>On a Mac, a program that was handed over has its pictures and texts apart from it.</summary>
public static class Bundle
{
    private const string Programs = "Contents/MacOS", Files = "Contents/Resources";

    /// <summary>Lets everybody find them there. To be called before the first is looked for.</summary>
    public static void Enter()
    {
        var folder = Path.TrimEndingDirectorySeparator(AppContext.BaseDirectory);
        if (folder.EndsWith(Programs, StringComparison.Ordinal))
            AppContext.SetData("APP_CONTEXT_BASE_DIRECTORY", folder[..^Programs.Length] + Files + '/');
    }
}
