namespace Morvane.World;

/// <summary>Web pages that are the same for everybody. The game opens them in the browser, in the player's language.</summary>
internal static class StaticPages
{
    /// <summary>Key of a text that is left out if there are no simulated players.</summary>
    private const string SimulatedPlayersTextKey = "people_simulated_server";

    private static readonly Dictionary<string, Page> _pagesByName = new()
    {
        ["terms"] = new("terms_settings", ["page_terms"]),
        ["support"] = new("support_settings", ["page_help_play", "page_help_save", SimulatedPlayersTextKey])
        {
            ParagraphsOfBuiltInServer = ["page_help_play", "page_help_save", "people_simulated", "page_folder"],
        },
        ["store"] = new("Morvane", ["page_store"]),
        ["update"] = new("Morvane", ["page_update"]),
        ["privacy"] = new("privacy_policy", ["page_privacy_server"]) { ParagraphsOfBuiltInServer = ["page_privacy_home", "page_folder"] },
        ["games/vostrand"] = new("vostrand_capital", ["vostrand_desc", "page_games_note"]),
        ["games/tessivar"] = new("tessivar_capital", ["tessivar_desc", "page_games_note"]),
        ["games/orrindel"] = new("orrindel_capital", ["orrindel_desc", "page_games_note"]),
    };

    /// <summary>Keys of a page's texts.</summary>
    private sealed record Page(string Title, string[] Paragraphs)
    {
        /// <summary>Paragraphs that the built-in server shows instead of <see cref="Paragraphs"/>. By default, both are the same.</summary>
        public string[] ParagraphsOfBuiltInServer { get; init; } = Paragraphs;
    }

    /// <param name="name">Path without a leading slash.</param>
    /// <param name="language">Language code of the reader.</param>
    /// <param name="homeFolder">The game's home folder; empty for a remote server.</param>
    /// <returns>The page as HTML; null if there is none with this name.</returns>
    public static string? Render(LocalizedTexts texts, string name, string language, string homeFolder, bool hasSimulatedPlayers)
    {
        if (!_pagesByName.TryGetValue(name, out var page))
            return null;
        var isBuiltInServer = homeFolder.Length > 0;
        var keys = isBuiltInServer ? page.ParagraphsOfBuiltInServer : page.Paragraphs;
        var paragraphs = keys.Where(key => key != SimulatedPlayersTextKey || hasSimulatedPlayers)
            .Select(key => PageRenderer.RenderParagraph(texts.GetText(language, key).Replace("{folder}", homeFolder)));
        return PageRenderer.RenderPage(language, texts.GetText(language, page.Title), string.Concat(paragraphs));
    }
}
