using System.Runtime.CompilerServices;

namespace Morvane.Player;

/// <summary>
/// Writes to logs/morvane.log, in the form "[Class][Method] what happened". The class and method are those of the caller, unless the text already
/// begins with a bracket.
/// </summary>
public static class Log
{
    /// <summary>Logs a step that may explain a later error. Unlike the other messages, it is also written outside of development.</summary>
    public static void Breadcrumb(string text = "", [CallerMemberName] string method = "", [CallerFilePath] string file = "") =>
        FirebaseManager.CrashlyticsLog(AddSource(text, method, file));

    /// <summary>Logs a message for developers. Like warnings and errors, it is only written in development.</summary>
    public static void Debug(string text = "", [CallerMemberName] string method = "", [CallerFilePath] string file = "") =>
        Write("debug", text, method, file);

    public static void Warning(string text, [CallerMemberName] string method = "", [CallerFilePath] string file = "") =>
        Write("warning", text, method, file);

    public static void Error(string text, [CallerMemberName] string method = "", [CallerFilePath] string file = "") =>
        Write("error", text, method, file);

    private static void Write(string kind, string text, string method, string file)
    {
        if (MorvaneGame.Settings.Development)
            FirebaseManager.Instance?.WriteLogEntry(kind, AddSource(text, method, file));
    }

    private static string AddSource(string text, string method, string file)
    {
        if (text.StartsWith('['))
            return text;
        var name = file.AsSpan(file.LastIndexOfAny(['/', '\\']) + 1);
        name = name[..name.IndexOf('.')];
        return (method is ".ctor" ? $"[{name}] {text}" : $"[{name}][{method}] {text}").TrimEnd();
    }
}
