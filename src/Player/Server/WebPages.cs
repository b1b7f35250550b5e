namespace Morvane.Player;

/// <summary>Opens pages in the player's browser: those that the settings name, else the server's, else those of the world at home.</summary>
public static class WebPages
{
    /// <param name="name">As the world calls the page.</param>
    /// <param name="address">What the settings name for it; empty for nothing.</param>
    /// <param name="question">Goes behind the address of a page elsewhere.</param>
    public static void Open(string name, string address = "", string question = "")
    {
        var (device, language) = (MorvaneGame.App.Device, LocalizationManager.currentLanguageType.GetDescription());
        if (address.Length > 0)
            device.OpenLink(address + question);
        else if (MorvaneGame.Settings.WebServer is { Length: > 0 } server)
            device.OpenLink($"{server}/{name}?lang={language}{question.Replace('?', '&')}");
        else
            APIManager.AskWorld(world => world.Page(name, language, MorvaneGame.App.Storage.Home), html =>
            {
                if (html is not null)
                    device.ShowPage(name.Replace('/', '_'), html);
            });
    }
}
