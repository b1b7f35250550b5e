using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Morvane.Server.Tests;

public sealed class CertificateTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("certificate").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private string InFolder(string file) => Path.Combine(_folder, file);

    private static (string Certificate, string Key) Make(string name)
    {
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        using var certificate = new CertificateRequest($"CN={name}", key, HashAlgorithmName.SHA256)
            .CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-1), DateTimeOffset.UtcNow.AddDays(30));
        return (certificate.ExportCertificatePem(), key.ExportECPrivateKeyPem());
    }

    [Fact]
    public void A_new_one_is_taken_even_if_its_key_comes_later()
    {
        var (old, renewed) = (Make("old"), Make("renewed"));
        File.WriteAllText(InFolder("key.pem"), old.Key);
        File.WriteAllText(InFolder("certificate.pem"), old.Certificate);
        File.SetLastWriteTimeUtc(InFolder("certificate.pem"), DateTime.UtcNow.AddDays(-60));
        var faults = new List<string>();
        var certificate = new Certificate(InFolder("certificate.pem"), InFolder("key.pem"), new FaultLog(faults.Add));
        string Name() => certificate.Options.ServerCertificateContext!.TargetCertificate.Subject;

        File.WriteAllText(InFolder("certificate.pem"), renewed.Certificate);
        certificate.Renew();
        Assert.Equal("CN=old", Name());
        Assert.Contains("the old one stays", Assert.Single(faults));

        File.WriteAllText(InFolder("key.pem"), renewed.Key);
        certificate.Renew();
        Assert.Equal("CN=renewed", Name());
        Assert.Single(faults);
    }
}
