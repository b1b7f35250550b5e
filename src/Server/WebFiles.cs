using System.Diagnostics;
using Microsoft.AspNetCore.Http;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Server;

/// <summary>What games and browsers ask for beside the socket: pictures, texts and pages.</summary>
internal sealed class WebFiles(GameWorld world, Door door, DailyPictures dailyPictures)
{
    private const string Texts = "/json/morvane/", Games = "/download/";

    /// <summary>How many pictures or pages are as large as what is asked for. A whole game is more than a home needs often.</summary>
    public static int SizeOf(string path) => path.StartsWith(Games, StringComparison.Ordinal) ? 500 : 1;

    private static readonly string _pictures = Path.Combine(AppContext.BaseDirectory, "network") + Path.DirectorySeparatorChar;

    /// <param name="context">The question, and the answer.</param>
    /// <param name="reader">Who asks.</param>
    /// <param name="isStranger">Comes from another machine: nobody there is believed to be who he says.</param>
    public async Task Answer(HttpContext context, Guest reader, bool isStranger)
    {
        var (request, response) = (context.Request, context.Response);
        // Games say what their player speaks; of a friend whom he invites, only the browser knows.
        var language = request.Query["lang"] is [{ } asked] ? asked : $"{request.Headers.AcceptLanguage}".Split('-', ',', ';')[0];
        var path = request.Path.Value ?? "";
        response.Headers.XContentTypeOptions = "nosniff";
        var answer = PageAnswer.None;
        if (!HttpMethods.IsGet(request.Method) && !(HttpMethods.IsPost(request.Method) && path.StartsWith("/delete/", StringComparison.Ordinal)
            && Enum.TryParse($"{request.Query["answer"]}", out answer)))
            response.StatusCode = StatusCodes.Status405MethodNotAllowed;
        else if (PictureAt(path) is { } picture)
        {
            response.ContentType = "image/png";
            response.Headers.CacheControl = "public, max-age=86400";
            await response.SendFileAsync(picture);
        }
        else if (dailyPictures.Find(path) is var (file, type))
        {
            response.ContentType = type;
            await response.SendFileAsync(file);
        }
        else if (path.StartsWith(Texts, StringComparison.Ordinal) && world.Texts(path[Texts.Length..]) is { } texts)
        {
            // Games ask at each start, with the tag of what they have: mostly it is this very table.
            var tag = $"\"{Sha1.Hex(await File.ReadAllTextAsync(texts))}\"";
            response.Headers.ETag = tag;
            response.ContentType = "application/json";
            if ($"{request.Headers.IfNoneMatch}".Contains(tag, StringComparison.Ordinal))
                response.StatusCode = StatusCodes.Status304NotModified;
            else
                await response.SendFileAsync(texts);
        }
        else if (path.StartsWith(Games, StringComparison.Ordinal) && world.Game(path[Games.Length..]) is { } game)
        {
            response.ContentType = "application/octet-stream";
            response.ContentLength = new FileInfo(game).Length;
            await response.SendFileAsync(game);
        }
        else if (path == "/identity" && !isStranger && world.SignIn($"{request.Query["provider"]}", $"{request.Query["name"]}") is var (subject, token))
        {
            response.ContentType = "application/json";
            await response.WriteAsync($$"""{"id":{{Json.Write(subject)}},"token":{{Json.Write(token)}}}""");
        }
        else
            await TellPage(path.Trim('/'), language, answer, reader, response);
    }

    /// <summary>Some pages tell all that the world knows of a player: they cost it more than most requests of games, and are as long.</summary>
    private async Task TellPage(string name, string language, PageAnswer answer, Guest reader, HttpResponse response)
    {
        string? page = null;
        var unread = reader.Open(response.HttpContext.Abort);
        try
        {
            await door.Enter(reader, isNew: true, () =>
            {
                var began = Stopwatch.GetTimestamp();
                page = world.Page(name, language, answer: answer);
                unread.Add(page?.Length ?? 0);
                reader.Pay(Stopwatch.GetElapsedTime(began), 0);
            }, response.HttpContext.RequestAborted);
            if (page is null)
            {
                response.StatusCode = StatusCodes.Status404NotFound;
                return;
            }
            response.ContentType = "text/html; charset=utf-8";
            response.Headers.ContentSecurityPolicy = $"default-src 'none'; script-src {Invitations.MayRun}; style-src 'unsafe-inline'; "
                + "form-action 'self'; frame-ancestors 'none'";
            response.Headers["Referrer-Policy"] = "no-referrer";
            await response.WriteAsync(page);
        }
        finally
        {
            reader.Close(unread);
        }
    }

    private static string? PictureAt(string path)
    {
        if (!path.EndsWith(".png", StringComparison.Ordinal) || path.Contains('\0'))
            return null;
        var file = Path.GetFullPath(Path.Combine(_pictures, path.TrimStart('/')));
        return file.StartsWith(_pictures, StringComparison.Ordinal) && File.Exists(file) ? file : null;
    }
}
