/*
 * Checks how the server loads its TLS certificate, replaces it while running, derives its public
 * host name and warns when it has expired. Each test writes self-signed PEM files into a temporary
 * folder of its own, since xUnit creates a new instance per test and disposes of it afterwards.
 * Two tests use the Certificate class directly, and the last one starts the real server as a
 * process.
 */
using System.Diagnostics;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Morvane.Server.Tests;

public sealed class CertificateTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("certificate").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private string GetPath(string file) => Path.Combine(_folder, file);

    /// <summary>
    /// The validity starts 60 days ago, so that a negative number of days gives an expired
    /// certificate whose end still lies after its start.
    /// </summary>
    private static (string Certificate, string Key) CreateCertificate(string name, int days = 30)
    {
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        using var certificate = new CertificateRequest($"CN={name}", key, HashAlgorithmName.SHA256)
            .CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-60), DateTimeOffset.UtcNow.AddDays(days));
        return (certificate.ExportCertificatePem(), key.ExportECPrivateKeyPem());
    }

    [Fact]
    public void A_renewed_certificate_is_loaded_even_if_its_key_is_written_later()
    {
        var old = CreateCertificate("old");
        var renewed = CreateCertificate("renewed");
        File.WriteAllText(GetPath("key.pem"), old.Key);
        File.WriteAllText(GetPath("certificate.pem"), old.Certificate);
        var faults = new List<string>();
        var certificate = new Certificate(GetPath("certificate.pem"), GetPath("key.pem"), new FaultLog(faults.Add));
        string GetSubject() => certificate.TlsOptions.ServerCertificateContext!.TargetCertificate.Subject;

        // The file keeps its modification time, like a link whose target has changed.
        var time = File.GetLastWriteTimeUtc(GetPath("certificate.pem"));
        File.WriteAllText(GetPath("certificate.pem"), renewed.Certificate);
        File.SetLastWriteTimeUtc(GetPath("certificate.pem"), time);
        // The new certificate doesn't match the old key yet, so the reload fails, is reported once
        // and leaves the loaded pair in use.
        certificate.ReloadIfChanged();
        Assert.Equal("CN=old", GetSubject());
        Assert.Contains("the old one stays", Assert.Single(faults));

        File.WriteAllText(GetPath("key.pem"), renewed.Key);
        // Now both files match. The reload succeeds although the certificate file hasn't changed
        // since the failed attempt.
        certificate.ReloadIfChanged();
        Assert.Equal("CN=renewed", GetSubject());
        Assert.Single(faults);
    }

    [Theory]
    [InlineData("games.example.org", "games.example.org")]
    [InlineData("localhost", "")]
    [InlineData("*.example.org", "")]
    [InlineData("Our garden", "")]
    public void The_public_address_is_only_taken_from_a_certificate_that_names_a_usable_host(string name, string address)
    {
        var (certificate, key) = CreateCertificate(name);
        // With an empty key path, the key is read from the certificate file.
        File.WriteAllText(GetPath("certificate.pem"), certificate + "\n" + key);
        Assert.Equal(address, new Certificate(GetPath("certificate.pem"), "", new FaultLog(Assert.Fail)).HostName);
    }

    [Fact]
    public void The_warning_about_an_expired_certificate_uses_Gregorian_dates_in_every_locale()
    {
        var (certificate, key) = CreateCertificate("expired", days: -1);
        File.WriteAllText(GetPath("certificate.pem"), certificate + "\n" + key);
        // The Persian locale has a calendar of its own, in which current years begin with 14. The
        // pattern below therefore checks both the time stamp of the line and the expiry date.
        var start = new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Morvane.Server.dll"), _folder])
        {
            RedirectStandardError = true,
            Environment = { ["LC_ALL"] = "fa_IR.UTF-8", ["MORVANE_PORT"] = "0", ["MORVANE_CERTIFICATE"] = "certificate.pem" }
        };
        using var server = Process.Start(start)!;
        try
        {
            Assert.Matches(@"^20\d\d-.* expired on 20\d\d-", server.StandardError.ReadLine());
        }
        finally
        {
            // The process must have ended before Dispose deletes the folder it was started with.
            server.Kill();
            server.WaitForExit();
        }
    }
}
