using Morvane.Engine;
using Morvane.Rules;
using Morvane.World;

namespace Morvane.Player;

/// <summary>Opens pages in the player's browser: those that the settings name, else the server's, else those of the world at home.</summary>
public static class WebPages
{
    /// <summary>This machine has nothing that opens it.</summary>
    public static Signal NotOpened { get; } = new();

    /// <summary>The disk takes no page that could be opened.</summary>
    public static Signal NotWritten { get; } = new();

    /// <param name="address">That of a page, or an e-mail to be written.</param>
    public static bool TryOpen(string address) => Told(MorvaneGame.App.Device.OpenLink(address));

    private static bool Told(bool opened)
    {
        if (!opened)
            NotOpened.Raise();
        return opened;
    }

    /// <param name="name">As the world calls the page.</param>
    /// <param name="address">What the settings name for it; empty for nothing.</param>
    /// <param name="question">Goes behind the address of a page elsewhere.</param>
    public static void Open(string name, string address = "", string question = "")
    {
        if (address.Length > 0)
            TryOpen(address + question);
        else
            OpenOfWorld(name, name, question, static () => { });
    }

    /// <param name="token">Says whose page it is; it goes into the address, and nowhere else.</param>
    /// <param name="address">What the settings name for it, with {0} for the token.</param>
    /// <param name="opened">Called when the browser has it.</param>
    public static void OpenOwn(string name, string token, string address, Action opened)
    {
        token = Uri.EscapeDataString(token);
        if (address.Length == 0)
        {
            OpenOfWorld(name, $"{name}/{token}", "", opened);
            return;
        }
        if (TryOpen(address.Replace("{0}", token)))
            opened();
    }

    private static void OpenOfWorld(string name, string path, string question, Action opened)
    {
        var language = LocalizationManager.currentLanguageType.GetDescription();
        if (MorvaneGame.Settings.WebServer is { Length: > 0 } server)
        {
            if (TryOpen($"{server}/{path}?lang={language}{question.Replace('?', '&')}"))
                opened();
        }
        else
            APIManager.AskWorld(world => world.Page(path, language, MorvaneGame.App.Storage.Home), html =>
            {
                if (html is not null && TryShow(name.Replace('/', '_'), html))
                    opened();
            }, TellFault);
    }

    private static bool TryShow(string name, string html)
    {
        try
        {
            return Told(MorvaneGame.App.Device.ShowPage(name, html));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            TellFault(error);
            return false;
        }
    }

    /// <summary>The world that writes the page may find no room for its own file, or no way to it.</summary>
    private static void TellFault(Exception error)
    {
        if (error is UnauthorizedAccessException || GameWorld.IsFaultOfFile(error))
            NotWritten.Raise();
        MorvaneGame.App.Report(error);
    }
}
