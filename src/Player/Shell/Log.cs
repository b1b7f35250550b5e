using System.Runtime.CompilerServices;

namespace Morvane.Player;

/// <summary>
/// What the game says about its work, in logs/morvane.log: "[Class][Method] what happened". The compiler adds the place; a text
/// that begins with one in brackets keeps its own.
/// </summary>
public static class Log
{
    /// <summary>Tells what came before a failure. Players' games write it as well, where they may.</summary>
    public static void Breadcrumb(string text = "", [CallerMemberName] string method = "", [CallerFilePath] string file = "") =>
        FirebaseManager.CrashlyticsLog(At(text, method, file));

    /// <summary>For developers only, like warnings and errors.</summary>
    public static void Debug(string text = "", [CallerMemberName] string method = "", [CallerFilePath] string file = "") =>
        Write("debug", text, method, file);

    public static void Warning(string text, [CallerMemberName] string method = "", [CallerFilePath] string file = "") =>
        Write("warning", text, method, file);

    public static void Error(string text, [CallerMemberName] string method = "", [CallerFilePath] string file = "") =>
        Write("error", text, method, file);

    private static void Write(string kind, string text, string method, string file)
    {
        if (MorvaneGame.Settings.Development)
            FirebaseManager.Instance?.WriteLine(kind, At(text, method, file));
    }

    private static string At(string text, string method, string file)
    {
        if (text.StartsWith('['))
            return text;
        var name = file.AsSpan(file.LastIndexOfAny(['/', '\\']) + 1);
        name = name[..name.IndexOf('.')];
        return (method is ".ctor" ? $"[{name}] {text}" : $"[{name}][{method}] {text}").TrimEnd();
    }
}
