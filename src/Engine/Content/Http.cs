using System.Net;
using System.Net.Security;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;

namespace Morvane.Engine;

public enum HttpResult
{
    /// <summary>Not answered yet.</summary>
    None,
    Success,

    /// <summary>The server has nothing newer than what the asker has.</summary>
    Unchanged,

    /// <summary>No connection, no answer in time, or an address that may not be asked.</summary>
    ConnectionError,

    /// <summary>The server answered that it can't or won't.</summary>
    ProtocolError,

    /// <summary>The answer is too long, or not what was asked for.</summary>
    DataError,
}

/// <summary>A request to a web server and what came of it. Look at it once a frame.</summary>
public sealed class HttpRequest
{
    internal HttpRequest(string address) => Address = address;

    public string Address { get; }
    public HttpResult Result { get; internal set; }
    public bool Done => Result != HttpResult.None;

    /// <summary>The server's three-digit answer; 0 if there was none.</summary>
    public int Code { get; internal set; }

    /// <summary>What went wrong, or the server's words for its code.</summary>
    public string Message { get; internal set; } = "";

    /// <summary>What the server sent, also with an error.</summary>
    public byte[] Bytes { get; internal set; } = [];
    public string Text => field ??= Encoding.UTF8.GetString(Bytes);

    /// <summary>By what the server tells this answer from a later one; empty if it doesn't.</summary>
    public string Tag { get; internal set; } = "";

    /// <summary>Only for a picture that was asked for and came.</summary>
    public Texture? Picture { get; internal set; }
}

/// <summary>Asks web servers for texts and pictures. Only this machine itself is spoken to without encryption.</summary>
public sealed class Http : IDisposable
{
    private readonly App _app;
    private readonly Lazy<HttpClient> _client;

    internal Http(App app)
    {
        _app = app;
        _client = new(() => new HttpClient(MakeWay(Trusts)) { Timeout = Timeout.InfiniteTimeSpan });
    }

    /// <summary>The SHA-256 of one certificate that is trusted beside those that the system trusts; empty for none.</summary>
    public string TrustedCertificate { get; set; } = "";

    /// <summary>Whether a server is the one that it says it is.</summary>
    public bool Trusts(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors) =>
        errors == SslPolicyErrors.None || TrustedCertificate.Length > 0 && certificate is not null
            && TrustedCertificate.Replace(":", "").Equals(certificate.GetCertHashString(HashAlgorithmName.SHA256), StringComparison.OrdinalIgnoreCase);

    /// <summary>Addresses that begin so are files of the program itself, in its folder "network".</summary>
    public const string OwnFiles = "game:/";

    /// <summary>In bytes. Longer answers are given up.</summary>
    public const int LongestAnswer = 32 << 20;

    public HttpRequest Get(string address, float patience = 30) => Send(address, null, patience);

    /// <summary>Asks only for what is new.</summary>
    /// <param name="tags">Those of what is here already, with commas between them.</param>
    public HttpRequest GetNewer(string address, string tags, float patience = 30) => Send(address, null, patience, tags: tags);

    public HttpRequest GetPicture(string address, float patience = 30) => Send(address, null, patience, picture: true);

    public HttpRequest Post(string address, string text, string type = "application/json", float patience = 30) =>
        Send(address, new StringContent(text, Encoding.UTF8, type), patience);

    /// <summary>The way to a server, also for other than web requests.</summary>
    /// <param name="trusts">Whether the server is the one that it says it is.</param>
    /// <param name="answers">Hears false when the server is asked, and true as soon as anybody answers there.</param>
    public static SocketsHttpHandler MakeWay(RemoteCertificateValidationCallback trusts, Action<bool>? answers = null) => new()
    {
        AutomaticDecompression = DecompressionMethods.All,
        ConnectCallback = (context, stop) => Dialer.Connect(context.DnsEndPoint, answers, stop),
        SslOptions = { RemoteCertificateValidationCallback = trusts },
    };

    private HttpRequest Send(string address, HttpContent? body, float patience, bool picture = false, string tags = "")
    {
        var request = new HttpRequest(address);
        _app.Jobs.Run(() => Answer(address, body, patience, picture, tags), fill => fill(request),
            error => Failure(HttpResult.DataError, error.Message)(request));
        return request;
    }

    /// <summary>Asks, and returns what is to be written into the request on the main thread.</summary>
    private async Task<Action<HttpRequest>> Answer(string address, HttpContent? body, float patience, bool picture, string tags)
    {
        if (address.StartsWith(OwnFiles, StringComparison.Ordinal))
            return await OwnFile(address[OwnFiles.Length..], picture);
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || !MayAsk(uri))
            return Failure(HttpResult.ConnectionError, "Only https addresses can be asked");
        try
        {
            using var message = new HttpRequestMessage(body is null ? HttpMethod.Get : HttpMethod.Post, uri) { Content = body };
            if (tags.Length > 0)
                message.Headers.TryAddWithoutValidation("If-None-Match", tags);
            using var stop = new CancellationTokenSource(TimeSpan.FromSeconds(patience));
            using var answer = await _client.Value.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, stop.Token);
            if (!MayAsk(answer.RequestMessage!.RequestUri!))
                return Failure(HttpResult.ConnectionError, "The server pointed to an address without encryption");
            var bytes = await Read(answer.Content, patience, stop);
            var (fine, code, words, tag) = (answer.IsSuccessStatusCode, (int)answer.StatusCode, answer.ReasonPhrase ?? "", $"{answer.Headers.ETag}");
            var texture = picture && fine ? Texture.Load(new MemoryStream(bytes)) : null;
            return request =>
            {
                (request.Code, request.Message, request.Tag, request.Bytes, request.Picture) = (code, words, tag, bytes, texture);
                request.Result = fine ? HttpResult.Success : code == (int)HttpStatusCode.NotModified ? HttpResult.Unchanged : HttpResult.ProtocolError;
            };
        }
        catch (OperationCanceledException)
        {
            return Failure(HttpResult.ConnectionError, "No answer in time");
        }
        catch (Exception error) when (error is HttpRequestException or IOException)
        {
            return Failure(HttpResult.ConnectionError, error.Message);
        }
    }

    /// <summary>A slow line may take its time, as long as something comes.</summary>
    internal static async Task<byte[]> Read(HttpContent content, float patience, CancellationTokenSource stop)
    {
        await using var stream = await content.ReadAsStreamAsync(stop.Token);
        var (all, some) = (new MemoryStream(), new byte[1 << 14]);
        for (var length = content.Headers.ContentLength ?? 0; length <= LongestAnswer; length = Math.Max(length, all.Length))
        {
            var got = await stream.ReadAsync(some, stop.Token);
            if (got == 0)
                return all.ToArray();
            all.Write(some, 0, got);
            stop.CancelAfter(TimeSpan.FromSeconds(patience));
        }
        throw new InvalidDataException("The answer is too long");
    }

    private static async Task<Action<HttpRequest>> OwnFile(string path, bool picture)
    {
        var folder = Path.Combine(AppContext.BaseDirectory, "network") + Path.DirectorySeparatorChar;
        var file = Path.GetFullPath(Path.Combine(folder, path.TrimStart('/')));
        if (!file.StartsWith(folder, StringComparison.Ordinal) || !File.Exists(file))
            return Failure(HttpResult.ProtocolError, $"The program has no file {path}");
        var bytes = await File.ReadAllBytesAsync(file);
        var texture = picture ? Texture.Load(new MemoryStream(bytes)) : null;
        return request => (request.Code, request.Bytes, request.Picture, request.Result) = (200, bytes, texture, HttpResult.Success);
    }

    private static Action<HttpRequest> Failure(HttpResult result, string message) => request =>
    {
        request.Message = message;
        request.Result = result;
    };

    private static bool MayAsk(Uri uri) => uri.Scheme == Uri.UriSchemeHttps || uri.Scheme == Uri.UriSchemeHttp && uri.IsLoopback;

    public void Dispose()
    {
        if (_client.IsValueCreated)
            _client.Value.Dispose();
    }
}
