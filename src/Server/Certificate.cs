using System.Net.Security;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Morvane.Server;

/// <summary>The server's certificate and its chain. Changed files are loaded without a restart.</summary>
internal sealed class Certificate
{
    private static readonly TimeSpan _betweenLooks = TimeSpan.FromMinutes(1), _soon = TimeSpan.FromDays(10);

    private readonly string _file, _key;
    private readonly FaultLog _faults;
    private string _text = "", _toldOfEnd = "";
    private DateTime _end;
    private long _looked;

    /// <param name="file">PEM file with the server's own certificate first, followed by the rest of the chain.</param>
    /// <param name="key">PEM file with the private key. Empty if the key is in the same file as the certificate.</param>
    /// <exception cref="InvalidDataException">The certificate or the key can't be used.</exception>
    public Certificate(string file, string key, FaultLog faults)
    {
        (_file, _key, _faults) = (file, key.Length > 0 ? key : file, faults);
        try
        {
            Options = Read(File.ReadAllText(_file));
        }
        catch (Exception error)
        {
            throw new InvalidDataException($"Can't use the certificate {file} with the key {_key}: {error.Message}", error);
        }
        TellEnd();
    }

    public SslServerAuthenticationOptions Options { get; private set; }

    private X509Certificate2 Own => Options.ServerCertificateContext!.TargetCertificate;

    /// <summary>Host name or IPv4 address from the certificate, by which other machines can reach the server. Empty if there is none.</summary>
    public string Name => Own.GetNameInfo(X509NameType.DnsName, false) is var name && name != "localhost"
        && Uri.CheckHostName(name) is UriHostNameType.Dns or UriHostNameType.IPv4 ? name : "";

    /// <summary>SHA-256 fingerprint by which games recognise a self-signed certificate. Empty for other certificates.</summary>
    public string Fingerprint => Own.Subject == Own.Issuer ? Own.GetCertHashString(HashAlgorithmName.SHA256) : "";

    private SslServerAuthenticationOptions Read(string text)
    {
        using var certificate = X509Certificate2.CreateFromPem(text, File.ReadAllText(_key));
        // On some systems, TLS can't use a key that was loaded from PEM. So convert it to PKCS#12.
        var usable = X509CertificateLoader.LoadPkcs12(certificate.Export(X509ContentType.Pkcs12), null);
        var others = new X509Certificate2Collection();
        others.ImportFromPem(text);
        others.RemoveAt(0);
        var context = SslStreamCertificateContext.Create(usable, others, offline: true);
        // Set these fields last. If the key file isn't replaced yet, loading fails, and has to be tried again.
        (_text, _end) = (text, certificate.NotAfter.ToUniversalTime());
        return new() { ServerCertificateContext = context };
    }

    /// <summary>Loads changed files, and warns before the certificate expires. To be called regularly.</summary>
    public void Look()
    {
        if (Environment.TickCount64 - _looked < _betweenLooks.TotalMilliseconds)
            return;
        _looked = Environment.TickCount64;
        Renew();
        TellEnd();
    }

    /// <summary>Loads the certificate if its file has changed. If that fails, the old one stays in use.</summary>
    internal void Renew()
    {
        try
        {
            // Compare the text, not the file's time: the time of a symbolic link doesn't change when its target does.
            if (File.ReadAllText(_file) is var text && text != _text)
                Options = Read(text);
        }
        catch (Exception error)
        {
            _faults.Tell($"Can't use the new certificate in {_file}, so the old one stays in use: {error.Message}");
        }
    }

    private void TellEnd()
    {
        var isKnown = Fingerprint.Length > 0;
        var who = isKnown ? "Games without its fingerprint in ServerCertificate" : "Games";
        var text = _end < DateTime.UtcNow ? $"The certificate in {_file} expired on {_end:yyyy-MM-dd}. {who} can't connect until it is renewed."
            : _end < DateTime.UtcNow + _soon ? $"The certificate in {_file} expires on {_end:yyyy-MM-dd}." : "";
        // Games that know the fingerprint ignore the expiry date, so one warning is enough.
        if (text.Length == 0 || isKnown && text == _toldOfEnd)
            return;
        _toldOfEnd = text;
        _faults.Tell(text);
    }
}
