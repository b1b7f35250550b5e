using Morvane.Engine;
using Morvane.Rules;
using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// Opens web pages in the browser. A page whose address isn't in the settings comes from the game server. The built-in server has no
/// web address, so its pages are written to disk and opened from there.
/// </summary>
public static class WebPages
{
    /// <summary>Raised if no program on this machine can open the address.</summary>
    public static Signal OpenFailed { get; } = new();

    /// <summary>Raised if a page of the built-in server can't be written to disk.</summary>
    public static Signal WriteFailed { get; } = new();

    /// <param name="address">Address of a web page, or a "mailto:" address.</param>
    public static bool TryOpen(string address) => ReportIfOpenFailed(MorvaneGame.App.Device.OpenLink(address));

    /// <summary>Raises <see cref="OpenFailed"/> if the browser hasn't opened an address or page.</summary>
    /// <returns><paramref name="isOpened"/>.</returns>
    private static bool ReportIfOpenFailed(bool isOpened)
    {
        if (!isOpened)
            OpenFailed.Raise();
        return isOpened;
    }

    /// <param name="name">Name of the page on the server.</param>
    /// <param name="address">Address from the settings; empty to use the server's page.</param>
    /// <param name="query">Query string to append, including the question mark. The built-in server ignores it.</param>
    public static void Open(string name, string address = "", string query = "")
    {
        if (address.Length > 0)
            TryOpen(address + query);
        else
            OpenServerPage(name, path: name, query, onOpened: static () => { });
    }

    /// <param name="token">Secret token that identifies the player. It must only appear in the address of the page.</param>
    /// <param name="address">Address from the settings, with {0} for the token; empty to use the server's page.</param>
    /// <param name="onOpened">Called when the browser has opened the page.</param>
    public static void OpenPlayerPage(string name, string token, string address, Action onOpened)
    {
        token = Uri.EscapeDataString(token);
        if (address.Length == 0)
        {
            OpenServerPage(name, path: $"{name}/{token}", query: "", onOpened);
            return;
        }
        if (TryOpen(address.Replace("{0}", token)))
            onOpened();
    }

    private static void OpenServerPage(string name, string path, string query, Action onOpened)
    {
        var language = LocalizationManager.currentLanguageType.GetDescription();
        var server = MorvaneGame.Settings.WebServerAddress;
        if (server.Length > 0)
        {
            // The query string starts with the language, so the given query is appended with "&" instead of "?".
            if (TryOpen($"{server}/{path}?lang={language}{query.Replace('?', '&')}"))
                onOpened();
        }
        else
            APIManager.QueryBuiltInServer(world => world.RenderPage(path, language, MorvaneGame.App.Storage.Home), ShowPage, ReportError);

        void ShowPage(string? html)
        {
            var fileName = name.Replace('/', '_');
            if (html is not null && TryShowPage(fileName, html))
                onOpened();
        }
    }

    private static bool TryShowPage(string name, string html)
    {
        try
        {
            return ReportIfOpenFailed(MorvaneGame.App.Device.ShowPage(name, html));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            ReportError(error);
            return false;
        }
    }

    /// <summary>Reports an error. If a file can't be written, e.g. because the disk is full, the player is informed as well.</summary>
    private static void ReportError(Exception error)
    {
        if (error is UnauthorizedAccessException || GameWorld.IsDataFileError(error))
            WriteFailed.Raise();
        MorvaneGame.App.ReportError(error);
    }
}
