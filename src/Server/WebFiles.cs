using System.Diagnostics;
using Microsoft.AspNetCore.Http;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Server;

/// <summary>Serves pictures, texts and pages to games and browsers.</summary>
internal sealed class WebFiles(GameWorld world, RequestScheduler scheduler, DailyPictures dailyPictures)
{
    private const string TextPathPrefix = "/json/morvane/";
    private const string DownloadPathPrefix = "/download/";
    private const string DeletionPathPrefix = "/delete/";

    private static readonly string _pictureFolder = Path.Combine(AppContext.BaseDirectory, "network") + Path.DirectorySeparatorChar;

    /// <summary>
    /// Returns how much of the client's hourly download quota a request uses. Most files and pages count as 1. The whole game counts as 500, as it is
    /// large and rarely downloaded.
    /// </summary>
    public static int GetDownloadQuotaCost(string path) => path.StartsWith(DownloadPathPrefix, StringComparison.Ordinal) ? 500 : 1;

    /// <param name="client">The client that has sent the request.</param>
    /// <param name="isRemote">True if the client runs on another machine. In that case, players can't sign in with only a name.</param>
    public async Task HandleRequest(HttpContext context, Client client, bool isRemote)
    {
        context.Response.Headers.XContentTypeOptions = "nosniff";
        if (HttpMethods.IsGet(context.Request.Method))
            await SendFileOrPage(context, client, isRemote);
        else if (FindDeletionAnswer(context.Request) is { } answer)
            await SendPage(context, client, answer);
        else
            context.Response.StatusCode = StatusCodes.Status405MethodNotAllowed;
    }

    /// <summary>Returns which button was pressed on the page for deleting the account. Null if the request doesn't come from that page.</summary>
    private static PageAction? FindDeletionAnswer(HttpRequest request)
    {
        if (!HttpMethods.IsPost(request.Method) || !GetPath(request).StartsWith(DeletionPathPrefix, StringComparison.Ordinal))
            return null;
        return Enum.TryParse<PageAction>(request.Query["answer"].ToString(), out var answer) ? answer : null;
    }

    private async Task SendFileOrPage(HttpContext context, Client client, bool isRemote)
    {
        var path = GetPath(context.Request);
        var response = context.Response;
        if (FindPictureFile(path) is { } pictureFile)
        {
            response.Headers.CacheControl = "public, max-age=86400";
            await SendFile(response, pictureFile, "image/png");
        }
        else if (dailyPictures.FindFile(path) is { } dailyPicture)
            await SendFile(response, dailyPicture.FilePath, dailyPicture.ContentType);
        else if (FindTextFile(path) is { } textFile)
            await SendTextFile(context, textFile);
        else if (FindGameFile(path) is { } gameFile)
        {
            response.ContentLength = new FileInfo(gameFile).Length;
            await SendFile(response, gameFile, "application/octet-stream");
        }
        else if (path == "/identity" && !isRemote && SignIn(context.Request) is { } identity)
        {
            response.ContentType = "application/json";
            await response.WriteAsync($$"""{"id":{{Json.Write(identity.Subject)}},"token":{{Json.Write(identity.Token)}}}""");
        }
        else
            await SendPage(context, client, PageAction.None);
    }

    private static string? FindPictureFile(string path)
    {
        // Path.GetFullPath throws an exception for a path with a null character.
        if (!path.EndsWith(".png", StringComparison.Ordinal) || path.Contains('\0'))
            return null;
        var file = Path.GetFullPath(Path.Combine(_pictureFolder, path.TrimStart('/')));
        // A path with ".." could lead to files outside the folder.
        var isInPictureFolder = file.StartsWith(_pictureFolder, StringComparison.Ordinal);
        return isInPictureFolder && File.Exists(file) ? file : null;
    }

    private string? FindTextFile(string path) =>
        path.StartsWith(TextPathPrefix, StringComparison.Ordinal) ? world.FindTextFile(path[TextPathPrefix.Length..]) : null;

    private string? FindGameFile(string path) =>
        path.StartsWith(DownloadPathPrefix, StringComparison.Ordinal) ? world.FindGameFile(path[DownloadPathPrefix.Length..]) : null;

    private (string Subject, string Token)? SignIn(HttpRequest request) =>
        world.SignIn(request.Query["provider"].ToString(), request.Query["name"].ToString());

    private static async Task SendFile(HttpResponse response, string file, string contentType)
    {
        response.ContentType = contentType;
        await response.SendFileAsync(file);
    }

    /// <summary>
    /// Sends all texts of a language. Games request them at each start, and send the ETag of their own copy. Usually, that copy is up to date, and the
    /// response is empty.
    /// </summary>
    private static async Task SendTextFile(HttpContext context, string file)
    {
        var response = context.Response;
        var entityTag = $"\"{Sha1.ComputeHex(await File.ReadAllTextAsync(file))}\"";
        response.Headers.ETag = entityTag;
        response.ContentType = "application/json";
        var isCopyUpToDate = context.Request.Headers.IfNoneMatch.ToString().Contains(entityTag, StringComparison.Ordinal);
        if (isCopyUpToDate)
            response.StatusCode = StatusCodes.Status304NotModified;
        else
            await response.SendFileAsync(file);
    }

    /// <summary>
    /// Sends a web page. Creating a page can take even more time and memory than a request from a game, so pages use the same queue and rate limits.
    /// </summary>
    private async Task SendPage(HttpContext context, Client client, PageAction action)
    {
        var pageName = GetPath(context.Request).Trim('/');
        var language = GetLanguage(context.Request);
        var response = context.Response;
        string? page = null;
        var unsentCounter = client.AddUnsentCharacterCounter(closeConnection: context.Abort);
        try
        {
            await scheduler.ScheduleRequest(client, isLowPriority: true, () =>
            {
                var startTimestamp = Stopwatch.GetTimestamp();
                page = world.RenderPage(pageName, language, action: action);
                unsentCounter.Add(page?.Length ?? 0);
                client.CountUsage(Stopwatch.GetElapsedTime(startTimestamp), databaseGrowthInBytes: 0);
            }, context.RequestAborted);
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

    private static string GetPath(HttpRequest request) => request.Path.Value ?? "";

    /// <summary>
    /// Returns the language code for a page. When a game opens a page, it adds the player's language to the address. Links in invitations contain no
    /// language, so use the browser's.
    /// </summary>
    private static string GetLanguage(HttpRequest request)
    {
        if (request.Query["lang"] is [{ } requestedLanguage])
            return requestedLanguage;
        // For example, "de-AT,de;q=0.9" becomes "de".
        var browserLanguages = request.Headers.AcceptLanguage.ToString();
        return browserLanguages.Split('-', ',', ';')[0];
    }
}
