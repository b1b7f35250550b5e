using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Opens pages in the player's browser: those that the settings name, else the server's, else those of the world at home.</summary>
public static class WebPages
{
    /// <param name="name">As the world calls the page.</param>
    /// <param name="address">What the settings name for it; empty for nothing.</param>
    /// <param name="question">Goes behind the address of a page elsewhere.</param>
    public static void Open(string name, string address = "", string question = "")
    {
        if (address.Length > 0)
            MorvaneGame.App.Device.OpenLink(address + question);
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
        if (MorvaneGame.App.Device.OpenLink(address.Replace("{0}", token)))
            opened();
    }

    private static void OpenOfWorld(string name, string path, string question, Action opened)
    {
        var (device, language) = (MorvaneGame.App.Device, LocalizationManager.currentLanguageType.GetDescription());
        if (MorvaneGame.Settings.WebServer is { Length: > 0 } server)
        {
            if (device.OpenLink($"{server}/{path}?lang={language}{question.Replace('?', '&')}"))
                opened();
        }
        else
            APIManager.AskWorld(world => world.Page(path, language, MorvaneGame.App.Storage.Home), html =>
            {
                if (html is not null && device.ShowPage(name.Replace('/', '_'), html))
                    opened();
            });
    }
}
