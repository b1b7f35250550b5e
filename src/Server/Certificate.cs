using System.Net.Security;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Morvane.Server;

/// <summary>The server's certificate and its chain. Loads changed files without a restart.</summary>
internal sealed class Certificate
{
    private static readonly TimeSpan _checkInterval = TimeSpan.FromMinutes(1), _expiryWarningPeriod = TimeSpan.FromDays(10);

    private readonly string _certificatePath, _keyPath;
    private readonly FaultLog _faultLog;
    private string _lastWarning = "";

    /// <summary>The certificate in use. Always replaced as a whole, as connections read it on other threads.</summary>
    private LoadedCertificate _current;

    /// <summary>Value of <see cref="Environment.TickCount64"/> at the last check of the files.</summary>
    private long _lastCheckTickCount;

    /// <param name="certificatePath">PEM file with the server's own certificate first, followed by the rest of the chain.</param>
    /// <param name="keyPath">PEM file with the private key. Empty if the key is in the same file as the certificate.</param>
    /// <exception cref="InvalidDataException">The certificate or the key can't be used.</exception>
    public Certificate(string certificatePath, string keyPath, FaultLog faultLog)
    {
        _certificatePath = certificatePath;
        _keyPath = keyPath.Length > 0 ? keyPath : certificatePath;
        _faultLog = faultLog;
        try
        {
            _current = Load(File.ReadAllText(_certificatePath));
        }
        catch (Exception error)
        {
            throw new InvalidDataException($"Can't use the certificate {certificatePath} with the key {_keyPath}: {error.Message}", error);
        }
        WarnAboutExpiry();
    }

    /// <param name="Text">Contents of the certificate's file.</param>
    /// <param name="ExpiryTime">In UTC.</param>
    private sealed record LoadedCertificate(string Text, DateTime ExpiryTime, SslServerAuthenticationOptions TlsOptions);

    public SslServerAuthenticationOptions TlsOptions => _current.TlsOptions;

    private X509Certificate2 OwnCertificate => TlsOptions.ServerCertificateContext!.TargetCertificate;

    /// <summary>Host name or IPv4 address from the certificate, by which other machines can reach the server. Empty if there is none.</summary>
    public string HostName
    {
        get
        {
            var name = OwnCertificate.GetNameInfo(X509NameType.DnsName, forIssuer: false);
            var isValid = Uri.CheckHostName(name) is UriHostNameType.Dns or UriHostNameType.IPv4;
            return isValid && name != "localhost" ? name : "";
        }
    }

    /// <summary>SHA-256 fingerprint by which games recognise a self-signed certificate. Empty for other certificates.</summary>
    public string Fingerprint => OwnCertificate.Subject == OwnCertificate.Issuer ? OwnCertificate.GetCertHashString(HashAlgorithmName.SHA256) : "";

    private LoadedCertificate Load(string certificateText)
    {
        using var certificate = X509Certificate2.CreateFromPem(certificateText, File.ReadAllText(_keyPath));
        // Convert the certificate to PKCS#12. On some systems, TLS can't use a key that was loaded from PEM.
        var converted = X509CertificateLoader.LoadPkcs12(certificate.Export(X509ContentType.Pkcs12), null);
        var chainCertificates = new X509Certificate2Collection();
        chainCertificates.ImportFromPem(certificateText);
        chainCertificates.RemoveAt(0);
        var context = SslStreamCertificateContext.Create(converted, chainCertificates, offline: true);
        return new(certificateText, certificate.NotAfter.ToUniversalTime(), new() { ServerCertificateContext = context });
    }

    /// <summary>Loads a renewed certificate, and warns before the current one expires. Call it regularly: it checks at most once a minute.</summary>
    public void CheckForRenewal()
    {
        if (Environment.TickCount64 - _lastCheckTickCount < _checkInterval.TotalMilliseconds)
            return;
        _lastCheckTickCount = Environment.TickCount64;
        ReloadIfChanged();
        WarnAboutExpiry();
    }

    /// <summary>
    /// Loads the certificate if its file has changed. If that fails, e.g. because the key file hasn't been replaced yet, the old one stays in use, and
    /// the next check tries again.
    /// </summary>
    internal void ReloadIfChanged()
    {
        try
        {
            // Compare the text. The modification time of a symbolic link doesn't change when the file behind it does.
            var certificateText = File.ReadAllText(_certificatePath);
            if (certificateText != _current.Text)
                _current = Load(certificateText);
        }
        catch (Exception error)
        {
            _faultLog.Report($"Can't use the new certificate in {_certificatePath}, so the old one stays in use: {error.Message}");
        }
    }

    /// <summary>Writes a warning to the log if the certificate has expired, or will expire soon.</summary>
    private void WarnAboutExpiry()
    {
        if (_current.ExpiryTime >= DateTime.UtcNow + _expiryWarningPeriod)
            return;
        var hasFingerprint = Fingerprint.Length > 0;
        var warning = GetExpiryWarning(hasFingerprint);
        // Games accept an expired certificate if they know its fingerprint, so one warning is enough.
        if (hasFingerprint && warning == _lastWarning)
            return;
        _lastWarning = warning;
        _faultLog.Report(warning);
    }

    private string GetExpiryWarning(bool hasFingerprint)
    {
        if (_current.ExpiryTime >= DateTime.UtcNow)
            return $"The certificate in {_certificatePath} expires on {_current.ExpiryTime:yyyy-MM-dd}.";
        var affectedGames = hasFingerprint ? "Games without its fingerprint in ServerCertificate" : "Games";
        return $"The certificate in {_certificatePath} expired on {_current.ExpiryTime:yyyy-MM-dd}. {affectedGames} can't connect until it is renewed.";
    }
}
