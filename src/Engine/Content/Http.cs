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

    /// <summary>The file on the server matches one of the given ETags (HTTP status 304).</summary>
    Unchanged,

    /// <summary>No connection, no response in time, or an address that isn't allowed.</summary>
    ConnectionError,

    /// <summary>The server responded with an error status, or the requested local file doesn't exist.</summary>
    ProtocolError,

    /// <summary>The response is too long, or isn't a valid picture.</summary>
    DataError,
}

/// <summary>A web request and its result. Check <see cref="IsDone"/> once per frame.</summary>
public sealed class HttpRequest
{
    internal HttpRequest(string address) => Address = address;

    public string Address { get; }
    public HttpResult Result { get; internal set; }
    public bool IsDone => Result != HttpResult.None;

    /// <summary>HTTP status code; 0 if there was no response.</summary>
    public int StatusCode { get; internal set; }

    /// <summary>Error message, or the server's reason phrase for the status code.</summary>
    public string StatusMessage { get; internal set; } = "";

    /// <summary>Body of the response, even if the server responded with an error.</summary>
    public byte[] Body { get; internal set; } = [];
    public string BodyText => field ??= Encoding.UTF8.GetString(Body);

    /// <summary>ETag of the response; empty if there is none.</summary>
    public string ETag { get; internal set; } = "";

    /// <summary>The decoded picture. Null if no picture was requested, or if the request failed.</summary>
    public Texture? Picture { get; internal set; }
}

/// <summary>Requests texts and pictures from web servers. Unencrypted connections are only allowed to servers on this computer.</summary>
public sealed class Http : IDisposable
{
    /// <summary>Copies the result of a finished request into the <see cref="HttpRequest"/>. Must be called on the main thread.</summary>
    private delegate void ResultSetter(HttpRequest request);

    private readonly App _app;
    private readonly Lazy<HttpClient> _client;

    internal Http(App app)
    {
        _app = app;
        _client = new(() => new HttpClient(CreateHandler(ValidateCertificate)) { Timeout = Timeout.InfiniteTimeSpan });
    }

    /// <summary>
    /// SHA-256 fingerprint of an additional certificate to trust, e.g. a self-signed one. Empty if only certificates trusted by the system are
    /// accepted.
    /// </summary>
    public string TrustedFingerprint { get; set; } = "";

    public bool ValidateCertificate(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors) =>
        errors == SslPolicyErrors.None || TrustedFingerprint.Length > 0 && certificate is not null
            && TrustedFingerprint.Replace(":", "").Equals(certificate.GetCertHashString(HashAlgorithmName.SHA256), StringComparison.OrdinalIgnoreCase);

    /// <summary>Prefix of addresses that refer to files in the program's own "network" folder.</summary>
    public const string LocalFilePrefix = "game:/";

    /// <summary>Maximum length of a response in bytes. Requests with longer responses fail.</summary>
    public const int MaxResponseLength = 32 << 20;

    public HttpRequest Get(string address, float timeoutSeconds = 30) => Send(address, null, timeoutSeconds);

    /// <summary>Requests a file only if it has changed.</summary>
    /// <param name="knownETags">ETags of the known versions, separated by commas. See <see cref="HttpRequest.ETag"/>.</param>
    public HttpRequest GetIfChanged(string address, string knownETags, float timeoutSeconds = 30) =>
        Send(address, null, timeoutSeconds, knownETags: knownETags);

    public HttpRequest GetPicture(string address, float timeoutSeconds = 30) => Send(address, null, timeoutSeconds, isPicture: true);

    public HttpRequest Post(string address, string text, string contentType = "application/json", float timeoutSeconds = 30) =>
        Send(address, new StringContent(text, Encoding.UTF8, contentType), timeoutSeconds);

    /// <summary>Creates a message handler for HTTP requests and web sockets.</summary>
    /// <param name="validateCertificate">Validates the server's certificate.</param>
    /// <param name="onTcpConnectedChanged">Called with false after the DNS lookup, and with true when a TCP connection is open. Runs on another thread.</param>
    public static SocketsHttpHandler CreateHandler(RemoteCertificateValidationCallback validateCertificate, Action<bool>? onTcpConnectedChanged = null) => new()
    {
        AutomaticDecompression = DecompressionMethods.All,
        ConnectCallback = (context, cancellation) => TcpConnector.Connect(context.DnsEndPoint, onTcpConnectedChanged, cancellation),
        SslOptions = { RemoteCertificateValidationCallback = validateCertificate },
    };

    private HttpRequest Send(string address, HttpContent? body, float timeoutSeconds, bool isPicture = false, string knownETags = "")
    {
        var request = new HttpRequest(address);
        _app.Jobs.Run(() => SendAndCreateResultSetter(address, body, timeoutSeconds, isPicture, knownETags), setResult => setResult(request),
            error => CreateFailureSetter(HttpResult.DataError, error.Message)(request));
        return request;
    }

    private async Task<ResultSetter> SendAndCreateResultSetter(string address, HttpContent? body, float timeoutSeconds, bool isPicture, string knownETags)
    {
        if (address.StartsWith(LocalFilePrefix, StringComparison.Ordinal))
            return await ReadLocalFileAsync(address[LocalFilePrefix.Length..], isPicture);
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || !IsAllowed(uri))
            return CreateFailureSetter(HttpResult.ConnectionError, "Only https addresses are allowed");
        try
        {
            using var message = new HttpRequestMessage(body is null ? HttpMethod.Get : HttpMethod.Post, uri) { Content = body };
            if (knownETags.Length > 0)
                message.Headers.TryAddWithoutValidation("If-None-Match", knownETags);
            using var cancellation = new CancellationTokenSource(TimeSpan.FromSeconds(timeoutSeconds));
            using var response = await _client.Value.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, cancellation.Token);
            if (!IsAllowed(response.RequestMessage!.RequestUri!))
                return CreateFailureSetter(HttpResult.ConnectionError, "The server redirected to an unencrypted address");
            var bytes = await ReadBody(response.Content, timeoutSeconds, cancellation);
            var result = response switch
            {
                { IsSuccessStatusCode: true } => HttpResult.Success,
                { StatusCode: HttpStatusCode.NotModified } => HttpResult.Unchanged,
                _ => HttpResult.ProtocolError,
            };
            var code = (int)response.StatusCode;
            var reason = response.ReasonPhrase ?? "";
            var etag = $"{response.Headers.ETag}";
            var texture = isPicture && result == HttpResult.Success ? Texture.Load(new MemoryStream(bytes)) : null;
            return request =>
            {
                request.StatusCode = code;
                request.StatusMessage = reason;
                request.ETag = etag;
                request.Body = bytes;
                request.Picture = texture;
                request.Result = result;
            };
        }
        catch (OperationCanceledException)
        {
            return CreateFailureSetter(HttpResult.ConnectionError, "The server didn't respond in time");
        }
        catch (Exception error) when (error is HttpRequestException or IOException)
        {
            return CreateFailureSetter(HttpResult.ConnectionError, error.Message);
        }
    }

    /// <summary>Reads the body of a response. The timeout restarts whenever data is received, so that slow downloads can finish.</summary>
    internal static async Task<byte[]> ReadBody(HttpContent content, float timeoutSeconds, CancellationTokenSource cancellation)
    {
        await using var stream = await content.ReadAsStreamAsync(cancellation.Token);
        var result = new MemoryStream();
        var buffer = new byte[1 << 14];
        for (var length = content.Headers.ContentLength ?? 0; length <= MaxResponseLength; length = Math.Max(length, result.Length))
        {
            var readCount = await stream.ReadAsync(buffer, cancellation.Token);
            if (readCount == 0)
                return result.ToArray();
            result.Write(buffer, 0, readCount);
            cancellation.CancelAfter(TimeSpan.FromSeconds(timeoutSeconds));
        }
        throw new InvalidDataException("The response is too long");
    }

    private static async Task<ResultSetter> ReadLocalFileAsync(string path, bool isPicture)
    {
        var folder = Path.Combine(AppContext.BaseDirectory, "network") + Path.DirectorySeparatorChar;
        var file = Path.GetFullPath(Path.Combine(folder, path.TrimStart('/')));
        if (!file.StartsWith(folder, StringComparison.Ordinal) || !File.Exists(file))
            return CreateFailureSetter(HttpResult.ProtocolError, $"The program has no file {path}");
        var bytes = await File.ReadAllBytesAsync(file);
        var texture = isPicture ? Texture.Load(new MemoryStream(bytes)) : null;
        return request =>
        {
            request.StatusCode = (int)HttpStatusCode.OK;
            request.Body = bytes;
            request.Picture = texture;
            request.Result = HttpResult.Success;
        };
    }

    private static ResultSetter CreateFailureSetter(HttpResult result, string message) => request =>
    {
        request.StatusMessage = message;
        request.Result = result;
    };

    private static bool IsAllowed(Uri uri) => uri.Scheme == Uri.UriSchemeHttps || uri.Scheme == Uri.UriSchemeHttp && uri.IsLoopback;

    public void Dispose()
    {
        if (_client.IsValueCreated)
            _client.Value.Dispose();
    }
}
