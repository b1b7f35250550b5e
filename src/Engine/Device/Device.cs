using System.Globalization;
using System.Net.NetworkInformation;

namespace Morvane.Engine;

public enum Reachability { None, Mobile, Local }
public enum Haptic { Selection, Light, Medium, Heavy }

/// <summary>The machine that the program runs on, as far as a game may ask.</summary>
public sealed class Device
{
    private readonly App _app;
    private string? _id;
    private string _copied = "";
    private (string? Name, DateTime At) _lastPage;

    internal Device(App app)
    {
        _app = app;
        Language = app.Options.Language ?? (Steady ? CultureInfo.InvariantCulture : CultureInfo.CurrentUICulture);
    }

    /// <summary>A run that can be repeated sees the same device on every machine.</summary>
    private bool Steady => _app.Options.SteadyClock is not null;

    /// <summary>The user's own; the invariant one where the system names none.</summary>
    public CultureInfo Language { get; }

    /// <summary>The user's country, if the system names one.</summary>
    public RegionInfo? Region
    {
        get
        {
            // Windows speaks German to an Austrian as to a German, and English to half the world. Where its user lives it knows apart from that.
            if (OperatingSystem.IsWindows() && !Steady && _app.Options.Language is null
                && RegionInfo.CurrentRegion is { TwoLetterISORegionName: { Length: 2 } and not "IV" } home)
                return home;
            // The short name of a language without a country would be read as one: "sv" as El Salvador.
            if (Language.IsNeutralCulture)
                return null;
            try
            {
                // Where the system knows no countries, each of them is "IV".
                return new RegionInfo(Language.Name) is { TwoLetterISORegionName: not "IV" } region ? region : null;
            }
            catch (ArgumentException)
            {
                return null;
            }
        }
    }

    /// <summary>Random, but the same at every start, also after all that the program keeps was deleted.</summary>
    public string Id => _id ??= Steady
        ? new Guid(_app.Options.Seed ?? 0, 0, 0, new byte[8]).ToString("N")
        : DeviceId.Keep(Storage.SystemFolder, _app.Options.Name);

    public Reachability Network => Steady || NetworkInterface.GetIsNetworkAvailable() ? Reachability.Local : Reachability.None;

    /// <summary>The address that was opened last.</summary>
    public string? OpenedLink { get; private set; }

    /// <summary>Shows a web page in the user's browser; false if the address is none or nothing can show it.</summary>
    public bool OpenLink(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var link) || link.Scheme is not ("http" or "https" or "mailto"))
            return false;
        return Once(address, () =>
        {
            OpenedLink = address;
            return _app.Window?.OpenLink(link) ?? true;
        });
    }

    /// <summary>Shows a page that the program itself has written, in the user's browser.</summary>
    /// <param name="name">That of its file, without the ending.</param>
    /// <returns>False if nothing can show it.</returns>
    /// <exception cref="IOException">The disk doesn't take it.</exception>
    /// <exception cref="UnauthorizedAccessException">The same.</exception>
    public bool ShowPage(string name, string html) => Once(name, () => WriteAndShow(name, html));

    /// <summary>Who clicks twice wants the page once.</summary>
    private bool Once(string page, Func<bool> open)
    {
        if (_lastPage.Name == page && (_app.Clock.UtcNow - _lastPage.At).Duration().TotalSeconds < Pointer.DoubleClick)
            return true;
        if (!open())
            return false;
        _lastPage = (page, _app.Clock.UtcNow);
        return true;
    }

    private bool WriteAndShow(string name, string html)
    {
        var folder = Path.Combine(_app.Storage.Home, "pages");
        var passes = _app.Window is not null && OperatingSystem.IsLinux();
        var file = passes ? PassingPage.NewFile(_app.Options.Name, name) : Path.Combine(folder, $"{name}.html");
        // Earlier versions left them there.
        if (passes && Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
        Storage.WriteAlone(file, html);
        OpenedLink = new Uri(file).AbsoluteUri;
        return passes ? PassingPage.Show(file) : _app.Window?.OpenLink(new Uri(file)) ?? true;
    }

    /// <summary>What the user copied last, here or in another program.</summary>
    public string CopiedText => _app.Window?.Clipboard ?? _copied;

    public void CopyText(string text)
    {
        _copied = text;
        if (_app.Window is { } window)
            window.Clipboard = text;
    }

    /// <summary>How often the game asked for a buzz that a desktop can't give.</summary>
    public int Buzzes { get; private set; }

    public void Buzz(Haptic strength) => Buzzes++;
}
