using System.Security.Cryptography;
using System.Text;

namespace Morvane.World;

/// <summary>
/// The web page to which invitations link. It shows the name of the friend who has sent the invitation, where to get the game, and the code to enter
/// in the game.
/// </summary>
public static class Invitations
{
    private const string PageStyle = """
        <style>
        b { margin-left: .3em; font-size: 1.5em; letter-spacing: .12em; user-select: all }
        a, a + button { display: inline-block; margin: 0 .4em .6em 0; padding: .6em 1.6em; border-radius: 2em }
        a, a + button { color: #fff; background: #2fa37c; font-weight: 700; text-decoration: none }
        a + button { background: #4fa9d8 }
        nav a { color: inherit; background: #f3e6d0 }
        nav p { margin: 0; font-size: .85em }
        </style>
        """;

    /// <summary>
    /// Copies the friend code when the reader clicks the button. Must be a single line, as browsers normalise line endings: the hash of several lines
    /// might not match <see cref="PageScriptHash"/>.
    /// </summary>
    private const string PageScript = "const copy = document.querySelector('button'); copy.onclick = () => "
        + "navigator.clipboard.writeText(document.querySelector('b').textContent).then(() => copy.textContent = '\u2713')";

    private const string WindowsDisplayName = "Windows";

    /// <summary>Operating systems for which the game is published. File names of the game contain FileNamePart, and the page shows Name.</summary>
    private static readonly (string FileNamePart, string Name)[] _operatingSystems =
        [("win-x64", WindowsDisplayName), ("osx-arm64", "Mac (M1 …)"), ("osx-x64", "Mac (Intel)"), ("linux-x64", "Linux"), ("linux-arm64", "Linux (ARM)")];

    /// <summary>Hash of the script for the Content-Security-Policy header. Without it, browsers wouldn't run the script.</summary>
    public static string PageScriptHash { get; } = $"'sha256-{Convert.ToBase64String(SHA256.HashData(Encoding.UTF8.GetBytes(PageScript)))}'";

    /// <summary>
    /// Adds the server's public address for links in invitations. Games on the server's own machine need it, as they know the server only as
    /// "localhost".
    /// </summary>
    internal static void AddToResponse(RequestContext context)
    {
        if (!context.Session.IsRemote && context.World.Settings.GetPublicAddress() is { Length: > 0 } server)
            context.Add("invitation_server", server);
    }

    /// <param name="name">"invitation/" and the friend code of the sender.</param>
    /// <returns>Null for any other page, and for unknown codes.</returns>
    internal static string? RenderPage(GameWorld world, string name, string language)
    {
        if (name.Split('/') is not ["invitation", var code] || Friends.FindPlayerByFriendCode(world, code) is not var (_, friendName))
            return null;
        var title = GetText("page_invitation_title").Replace("{username}", friendName);
        return PageRenderer.RenderPage(language, title, $"""
            {PageStyle}
            {RenderDownloads()}{RenderParagraph("page_invitation_paste")}
            <p>{GetHtml("page_invitation_code")} <b>{code}</b></p>
            <a href="morvane://invitation/{code}">{GetHtml("page_invitation_open")}</a><button>{GetHtml("page_invitation_copy")}</button>
            <script>{PageScript}</script>

            """);

        string RenderDownloads()
        {
            var games = FindDownloads(world.Settings.DownloadFolder).ToList();
            if (games.Count == 0)
                return RenderParagraph("page_invitation_get");
            var links = games.Select(static game => $"<a href=\"/download/{Uri.EscapeDataString(Path.GetFileName(game.File))}\">{game.OperatingSystem}</a>");
            var isForWindows = games.Exists(static game => game.OperatingSystem == WindowsDisplayName);
            var warning = isForWindows ? RenderParagraph("page_invitation_windows") : "";
            return $"{RenderParagraph("page_invitation_download")}<nav>{string.Concat(links)}{warning}</nav>";
        }

        string RenderParagraph(string textKey) => PageRenderer.RenderParagraph(GetText(textKey));
        string GetHtml(string textKey) => PageRenderer.EncodeHtml(GetText(textKey));
        string GetText(string key) => world.LocalizedTexts.GetText(language, key);
    }

    /// <summary>Finds the files of the game that invited players can download, each with the name of its operating system.</summary>
    internal static IEnumerable<(string File, string OperatingSystem)> FindDownloads(string folder)
    {
        var files = Directory.Exists(folder) ? Directory.GetFiles(folder) : [];
        return from known in _operatingSystems
               from file in files
               where Path.GetFileName(file).Contains($"-{known.FileNamePart}.", StringComparison.Ordinal)
               select (file, known.Name);
    }
}
