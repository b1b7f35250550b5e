using System.Net.Security;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Morvane.Server;

/// <summary>The certificate with those that vouch for it, as its files have them now: a new one is taken without a restart.</summary>
internal sealed class Certificate
{
    private static readonly TimeSpan _betweenLooks = TimeSpan.FromMinutes(1), _soon = TimeSpan.FromDays(10);

    private readonly string _file, _key;
    private readonly FaultLog _faults;
    private string _text = "", _toldOfEnd = "";
    private DateTime _end;
    private long _looked;

    /// <param name="file">In PEM, the server's own first.</param>
    /// <param name="key">Empty if it stands in the same file.</param>
    /// <exception cref="InvalidDataException">It is of no use.</exception>
    public Certificate(string file, string key, FaultLog faults)
    {
        (_file, _key, _faults) = (file, key.Length > 0 ? key : file, faults);
        try
        {
            Options = Read(File.ReadAllText(_file));
        }
        catch (Exception error)
        {
            throw new InvalidDataException($"The certificate {file} with the key {_key} is of no use: {error.Message}", error);
        }
        TellEnd();
    }

    public SslServerAuthenticationOptions Options { get; private set; }

    private X509Certificate2 Own => Options.ServerCertificateContext!.TargetCertificate;

    /// <summary>The name in it by which other machines find this one; empty if there is none.</summary>
    public string Name => Own.GetNameInfo(X509NameType.DnsName, false) is var name && name != "localhost"
        && Uri.CheckHostName(name) is UriHostNameType.Dns or UriHostNameType.IPv4 ? name : "";

    /// <summary>By which a game knows it that has nobody who vouches for it; empty if somebody does.</summary>
    public string Fingerprint => Own.Subject == Own.Issuer ? Own.GetCertHashString(HashAlgorithmName.SHA256) : "";

    private SslServerAuthenticationOptions Read(string text)
    {
        using var certificate = X509Certificate2.CreateFromPem(text, File.ReadAllText(_key));
        // Not all systems can use a key that was never in a file of this kind.
        var usable = X509CertificateLoader.LoadPkcs12(certificate.Export(X509ContentType.Pkcs12), null);
        var others = new X509Certificate2Collection();
        others.ImportFromPem(text);
        others.RemoveAt(0);
        var context = SslStreamCertificateContext.Create(usable, others, offline: true);
        // Not before: what is of no use yet may only lack its key, which is written a moment later.
        (_text, _end) = (text, certificate.NotAfter.ToUniversalTime());
        return new() { ServerCertificateContext = context };
    }

    /// <summary>To be called now and then.</summary>
    public void Look()
    {
        if (Environment.TickCount64 - _looked < _betweenLooks.TotalMilliseconds)
            return;
        _looked = Environment.TickCount64;
        Renew();
        TellEnd();
    }

    /// <summary>Takes the new one, if there is one and it is of use.</summary>
    internal void Renew()
    {
        try
        {
            // Not by the time of the file: where it is a link, that is the link's own.
            if (File.ReadAllText(_file) is var text && text != _text)
                Options = Read(text);
        }
        catch (Exception error)
        {
            _faults.Tell($"The new certificate in {_file} is of no use, so the old one stays: {error.Message}");
        }
    }

    private void TellEnd()
    {
        var isKnown = Fingerprint.Length > 0;
        var who = isKnown ? "Games without its ServerCertificate" : "Games";
        var text = _end < DateTime.UtcNow ? $"The certificate in {_file} has ended on {_end:yyyy-MM-dd}. {who} don't connect until there is a new one."
            : _end < DateTime.UtcNow + _soon ? $"The certificate in {_file} ends on {_end:yyyy-MM-dd}." : "";
        // Who knows it by its fingerprint doesn't mind: there, once is enough.
        if (text.Length == 0 || isKnown && text == _toldOfEnd)
            return;
        _toldOfEnd = text;
        _faults.Tell(text);
    }
}
