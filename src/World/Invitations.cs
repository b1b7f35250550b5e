using System.Security.Cryptography;
using System.Text;

namespace Morvane.World;

/// <summary>The page behind the link that players send to friends: it says who asks, how to get the game, and how to tell it who sent one.</summary>
public static class Invitations
{
    private const string Style = """
        <style>
        b { margin-left: .3em; font-size: 1.5em; letter-spacing: .12em; user-select: all }
        a, a + button { display: inline-block; margin: 0 .4em .6em 0; padding: .6em 1.6em; border-radius: 2em }
        a, a + button { color: #fff; background: #2fa37c; font-weight: 700; text-decoration: none }
        a + button { background: #4fa9d8 }
        nav a { color: inherit; background: #f3e6d0 }
        nav p { margin: 0; font-size: .85em }
        </style>
        """;

    /// <summary>On one line: browsers count line ends in their own way.</summary>
    private const string Script = "const copy = document.querySelector('button'); copy.onclick = () => "
        + "navigator.clipboard.writeText(document.querySelector('b').textContent).then(() => copy.textContent = '\u2713')";

    private const string Windows = "Windows";

    /// <summary>What the names of the files say, in words that all players know.</summary>
    private static readonly (string Part, string System)[] _systems =
        [("win-x64", Windows), ("osx-arm64", "Mac (M1 …)"), ("osx-x64", "Mac (Intel)"), ("linux-x64", "Linux"), ("linux-arm64", "Linux (ARM)")];

    /// <summary>What a browser wants to hear before it runs the one script of these pages.</summary>
    public static string MayRun { get; } = $"'sha256-{Convert.ToBase64String(SHA256.HashData(Encoding.UTF8.GetBytes(Script)))}'";

    /// <summary>Whether it looks like the code of a player, though nobody may have it.</summary>
    public static bool IsCode(string text) => Friends.IsCode(text);

    /// <summary>Whoever plays on the server's own machine calls it by a name that means another one to his friends.</summary>
    internal static void Tell(Call call)
    {
        if (!call.Visit.IsStranger && call.World.Settings.Pages() is { Length: > 0 } server)
            call.Tell("invitation_server", server);
    }

    /// <param name="name">"invitation/", and the code of who sent it.</param>
    /// <returns>None for another page, or for a code that nobody has.</returns>
    internal static string? Write(GameWorld world, string name, string language)
    {
        if (name.Split('/') is not ["invitation", var code] || Friends.Find(world, code) is not var (_, friend))
            return null;
        return Pages.Write(language, Say("page_invitation_title").Replace("{username}", friend), $"""
            {Style}
            {WayToGet()}{Pages.Paragraph(Say("page_invitation_paste"))}
            <p>{Pages.Safe(Say("page_invitation_code"))} <b>{code}</b></p>
            <a href="morvane://invitation/{code}">{Pages.Safe(Say("page_invitation_open"))}</a><button>{Pages.Safe(Say("page_invitation_copy"))}</button>
            <script>{Script}</script>

            """);

        string WayToGet()
        {
            var games = Games(world.Settings.Games).ToList();
            if (games.Count == 0)
                return Pages.Paragraph(Say("page_invitation_get"));
            var links = games.Select(static game => $"<a href=\"/download/{Uri.EscapeDataString(Path.GetFileName(game.File))}\">{game.System}</a>");
            var warning = games.Exists(static game => game.System == Windows) ? Pages.Paragraph(Say("page_invitation_windows")) : "";
            return $"{Pages.Paragraph(Say("page_invitation_download"))}<nav>{string.Concat(links)}{warning}</nav>";
        }

        string Say(string key) => world.Words.Say(language, key);
    }

    /// <summary>The published game for each system for which it is there.</summary>
    internal static IEnumerable<(string File, string System)> Games(string folder)
    {
        var files = Directory.Exists(folder) ? Directory.GetFiles(folder) : [];
        return from known in _systems
               from file in files
               where Path.GetFileName(file).Contains($"-{known.Part}.", StringComparison.Ordinal)
               select (file, known.System);
    }
}
