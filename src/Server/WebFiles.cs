using System.Diagnostics;
using Microsoft.AspNetCore.Http;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Server;

/// <summary>Serves pictures, texts and pages to games and browsers.</summary>
internal sealed class WebFiles(GameWorld world, RequestScheduler scheduler, DailyPictures dailyPictures)
{
    private const string TextPathPrefix = "/json/morvane/", DownloadPathPrefix = "/download/";

    /// <summary>
    /// Returns how much of the client's hourly download quota a request uses. Most files and pages count as 1. The whole game counts as 500, as it is
    /// large and rarely downloaded.
    /// </summary>
    public static int GetDownloadQuotaCost(string path) => path.StartsWith(DownloadPathPrefix, StringComparison.Ordinal) ? 500 : 1;

    private static readonly string _pictureFolder = Path.Combine(AppContext.BaseDirectory, "network") + Path.DirectorySeparatorChar;

    /// <param name="client">The client that has sent the request.</param>
    /// <param name="isRemote">True if the client runs on another machine. In that case, players can't sign in with only a name.</param>
    public async Task HandleRequest(HttpContext context, Client client, bool isRemote)
    {
        var (request, response) = (context.Request, context.Response);
        // When a game opens a page, it adds the player's language to the address. Links in invitations contain no language, so use the browser's.
        var language = request.Query["lang"] is [{ } requestedLanguage] ? requestedLanguage : $"{request.Headers.AcceptLanguage}".Split('-', ',', ';')[0];
        var path = request.Path.Value ?? "";
        response.Headers.XContentTypeOptions = "nosniff";
        var action = PageAction.None;
        if (!HttpMethods.IsGet(request.Method) && !(HttpMethods.IsPost(request.Method) && path.StartsWith("/delete/", StringComparison.Ordinal)
            && Enum.TryParse($"{request.Query["answer"]}", out action)))
            response.StatusCode = StatusCodes.Status405MethodNotAllowed;
        else if (FindPictureFile(path) is { } pictureFile)
        {
            response.ContentType = "image/png";
            response.Headers.CacheControl = "public, max-age=86400";
            await response.SendFileAsync(pictureFile);
        }
        else if (dailyPictures.FindFile(path) is var (file, type))
        {
            response.ContentType = type;
            await response.SendFileAsync(file);
        }
        else if (path.StartsWith(TextPathPrefix, StringComparison.Ordinal) && world.FindTextFile(path[TextPathPrefix.Length..]) is { } textFile)
        {
            // Games request their texts at each start, and send the ETag of their own copy. Usually, that copy is up to date.
            var entityTag = $"\"{Sha1.ComputeHex(await File.ReadAllTextAsync(textFile))}\"";
            response.Headers.ETag = entityTag;
            response.ContentType = "application/json";
            if ($"{request.Headers.IfNoneMatch}".Contains(entityTag, StringComparison.Ordinal))
                response.StatusCode = StatusCodes.Status304NotModified;
            else
                await response.SendFileAsync(textFile);
        }
        else if (path.StartsWith(DownloadPathPrefix, StringComparison.Ordinal) && world.FindGameFile(path[DownloadPathPrefix.Length..]) is { } gameFile)
        {
            response.ContentType = "application/octet-stream";
            response.ContentLength = new FileInfo(gameFile).Length;
            await response.SendFileAsync(gameFile);
        }
        else if (path == "/identity" && !isRemote && world.SignIn($"{request.Query["provider"]}", $"{request.Query["name"]}") is var (subject, token))
        {
            response.ContentType = "application/json";
            await response.WriteAsync($$"""{"id":{{Json.Write(subject)}},"token":{{Json.Write(token)}}}""");
        }
        else
            await SendPage(path.Trim('/'), language, action, client, response);
    }

    /// <summary>
    /// Sends a web page. Creating a page can take even more time and memory than a request from a game, so pages use the same queue and rate limits.
    /// </summary>
    private async Task SendPage(string pageName, string language, PageAction action, Client client, HttpResponse response)
    {
        string? page = null;
        var unsentCounter = client.AddUnsentCharacterCounter(response.HttpContext.Abort);
        try
        {
            await scheduler.ScheduleRequest(client, isLowPriority: true, () =>
            {
                var startTimestamp = Stopwatch.GetTimestamp();
                page = world.RenderPage(pageName, language, action: action);
                unsentCounter.Add(page?.Length ?? 0);
                client.CountUsage(Stopwatch.GetElapsedTime(startTimestamp), 0);
            }, response.HttpContext.RequestAborted);
            if (page is null)
            {
                response.StatusCode = StatusCodes.Status404NotFound;
                return;
            }
            response.ContentType = "text/html; charset=utf-8";
            response.Headers.ContentSecurityPolicy = $"default-src 'none'; script-src {Invitations.PageScriptHash}; style-src 'unsafe-inline'; "
                + "form-action 'self'; frame-ancestors 'none'";
            response.Headers["Referrer-Policy"] = "no-referrer";
            await response.WriteAsync(page);
        }
        finally
        {
            client.RemoveUnsentCharacterCounter(unsentCounter);
        }
    }

    private static string? FindPictureFile(string path)
    {
        if (!path.EndsWith(".png", StringComparison.Ordinal) || path.Contains('\0'))
            return null;
        var file = Path.GetFullPath(Path.Combine(_pictureFolder, path.TrimStart('/')));
        return file.StartsWith(_pictureFolder, StringComparison.Ordinal) && File.Exists(file) ? file : null;
    }
}
