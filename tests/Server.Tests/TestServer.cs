using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Morvane.Bench;

namespace Morvane.Server.Tests;

/// <summary>A real server on a free port, with a new self-signed certificate.</summary>
public sealed class TestServer : IAsyncDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("server").FullName;
    private readonly bool _isEncrypted;
    private readonly Func<DateTime>? _clock;
    private GameServer _server = null!;

    private TestServer(bool isEncrypted, Func<DateTime>? clock)
    {
        _isEncrypted = isEncrypted;
        _clock = clock;
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var request = new CertificateRequest("CN=localhost", key, HashAlgorithmName.SHA256);
        var names = new SubjectAlternativeNameBuilder();
        names.AddDnsName("localhost");
        request.CertificateExtensions.Add(names.Build());
        using var certificate = request.CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-1), DateTimeOffset.UtcNow.AddDays(30));
        File.WriteAllText(GetPath("certificate.pem"), certificate.ExportCertificatePem());
        File.WriteAllText(GetPath("key.pem"), key.ExportECPrivateKeyPem());
        Fingerprint = certificate.GetCertHashString(HashAlgorithmName.SHA256);
    }

    public string Fingerprint { get; }
    public string Address { get; private set; } = "";
    public string PublicAddress => _server.PublicAddress;
    public List<string> Faults { get; } = [];

    /// <summary>Oldest version of the game that may connect. Takes effect with the next restart.</summary>
    public string OldestVersion { get; set; } = "";

    public string GetPath(string fileName) => Path.Combine(_folder, fileName);

    public static async Task<TestServer> Start(bool isEncrypted = true, Func<DateTime>? clock = null)
    {
        var server = new TestServer(isEncrypted, clock);
        await server.StartOn(port: 0);
        return server;
    }

    private async Task StartOn(int port)
    {
        _server = new GameServer(new()
        {
            Port = port,
            Certificate = _isEncrypted ? GetPath("certificate.pem") : "",
            Key = _isEncrypted ? GetPath("key.pem") : "",
            DataFile = GetPath("world.db"),
            Salt = TestClient.Salt,
            PlayMoney = true,
            LocalIdentities = true,
            OldestVersion = OldestVersion,
        }, fault =>
        {
            lock (Faults)
                Faults.Add(fault);
        }, _clock);
        await _server.Start();
        Address = _server.LocalAddress;
    }

    /// <summary>Restarts the server on the same port, with the same data file.</summary>
    /// <param name="whileStopped">Called while the server is stopped. Can replace the data file.</param>
    public async Task Restart(Action? whileStopped = null)
    {
        var port = new Uri(Address).Port;
        await _server.DisposeAsync();
        whileStopped?.Invoke();
        await StartOn(port);
    }

    public async ValueTask DisposeAsync()
    {
        await _server.DisposeAsync();
        Directory.Delete(_folder, recursive: true);
    }
}
