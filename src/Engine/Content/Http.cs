using System.Net;
using System.Net.Security;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;

namespace Morvane.Engine;

public enum HttpResult
{
    /// <summary>There is no response yet.</summary>
    None,
    Success,

    /// <summary>The file on the server is one of the known versions (HTTP status 304).</summary>
    Unchanged,

    /// <summary>No connection, no response in time, or an address that isn't allowed.</summary>
    ConnectionError,

    /// <summary>The server responded with an error status.</summary>
    ProtocolError,

    /// <summary>The response is too long, or isn't a valid picture.</summary>
    DataError,
}

/// <summary>A web request and its result. Check <see cref="Done"/> once per frame.</summary>
public sealed class HttpRequest
{
    internal HttpRequest(string address) => Address = address;

    public string Address { get; }
    public HttpResult Result { get; internal set; }
    public bool Done => Result != HttpResult.None;

    /// <summary>HTTP status code; 0 if there was no response.</summary>
    public int Code { get; internal set; }

    /// <summary>Error message, or the server's reason phrase for the status code.</summary>
    public string Message { get; internal set; } = "";

    /// <summary>Body of the response, also in case of an error.</summary>
    public byte[] Bytes { get; internal set; } = [];
    public string Text => field ??= Encoding.UTF8.GetString(Bytes);

    /// <summary>ETag of the response; empty if there is none.</summary>
    public string Tag { get; internal set; } = "";

    /// <summary>The decoded picture; null unless one was requested successfully.</summary>
    public Texture? Picture { get; internal set; }
}

/// <summary>Requests texts and pictures from web servers. Unencrypted connections are only allowed to servers on this computer.</summary>
public sealed class Http : IDisposable
{
    private readonly App _app;
    private readonly Lazy<HttpClient> _client;

    internal Http(App app)
    {
        _app = app;
        _client = new(() => new HttpClient(MakeWay(Trusts)) { Timeout = Timeout.InfiniteTimeSpan });
    }

    /// <summary>
    /// SHA-256 fingerprint of an additional certificate to trust, e.g. a self-signed one. Empty if only certificates trusted by the system are
    /// accepted.
    /// </summary>
    public string TrustedCertificate { get; set; } = "";

    public bool Trusts(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors) =>
        errors == SslPolicyErrors.None || TrustedCertificate.Length > 0 && certificate is not null
            && TrustedCertificate.Replace(":", "").Equals(certificate.GetCertHashString(HashAlgorithmName.SHA256), StringComparison.OrdinalIgnoreCase);

    /// <summary>Prefix of addresses that refer to files in the program's own "network" folder.</summary>
    public const string OwnFiles = "game:/";

    /// <summary>Maximum length of a response in bytes. Requests with longer responses fail.</summary>
    public const int LongestAnswer = 32 << 20;

    public HttpRequest Get(string address, float patience = 30) => Send(address, null, patience);

    /// <summary>Requests a file only if it has changed.</summary>
    /// <param name="tags">ETags of the known versions, separated by commas. See <see cref="HttpRequest.Tag"/>.</param>
    public HttpRequest GetNewer(string address, string tags, float patience = 30) => Send(address, null, patience, tags: tags);

    public HttpRequest GetPicture(string address, float patience = 30) => Send(address, null, patience, picture: true);

    public HttpRequest Post(string address, string text, string type = "application/json", float patience = 30) =>
        Send(address, new StringContent(text, Encoding.UTF8, type), patience);

    /// <summary>Creates a message handler for HTTP requests and web sockets.</summary>
    /// <param name="trusts">Validates the server's certificate.</param>
    /// <param name="answers">Called with false after the DNS lookup, and with true when a TCP connection is open.</param>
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

    /// <summary>Sends a request. The returned action writes the result into the <see cref="HttpRequest"/> on the main thread.</summary>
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

    /// <summary>Reads the body of a response. The timeout restarts whenever data is received, so that slow downloads can finish.</summary>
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
        throw new InvalidDataException("The response is too long");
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
