namespace Morvane.Player;

/// <summary>
/// Lines for developers: "[Class][Method] what happened", in the same file as the breadcrumbs. Players' builds write none.
/// </summary>
public static class Log
{
    public static void Debug(string text) => Write("debug", text);
    public static void Warning(string text) => Write("warning", text);
    public static void Error(string text) => Write("error", text);

    private static void Write(string kind, string text)
    {
        if (MorvaneGame.Settings.Development)
            FirebaseManager.Instance?.WriteLine($"{kind}: {text}");
    }
}
