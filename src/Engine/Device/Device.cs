using System.Globalization;
using System.Net.NetworkInformation;

namespace Morvane.Engine;

public enum Reachability { None, Mobile, Local }
public enum Haptic { Selection, Light, Medium, Heavy }

/// <summary>The computer that the program runs on, with its browser and clipboard.</summary>
public sealed class Device
{
    private readonly App _app;
    private string? _id;
    private string _clipboardText = "";
    private (string? Name, DateTime OpenedAt) _lastOpenedPage;

    internal Device(App app)
    {
        _app = app;
        Language = app.Options.Language ?? (UsesSimulatedTime ? CultureInfo.InvariantCulture : CultureInfo.CurrentUICulture);
    }

    /// <summary>True in a reproducible run, whose result must be the same on every computer.</summary>
    private bool UsesSimulatedTime => _app.Options.SimulatedStartTime is not null;

    /// <summary>The user's language. If the system doesn't specify one, this is the invariant culture.</summary>
    public CultureInfo Language { get; }

    /// <summary>The user's country. Null if unknown.</summary>
    public RegionInfo? Region
    {
        get
        {
            // Windows has a separate setting for the country. The language isn't a reliable hint, as many people outside of the USA use American
            // English.
            if (OperatingSystem.IsWindows() && !UsesSimulatedTime && _app.Options.Language is null
                && RegionInfo.CurrentRegion is { TwoLetterISORegionName: { Length: 2 } and not "IV" } home)
                return home;
            // RegionInfo would mistake a language without a country for a country: "sv" (Swedish) is also the code of El Salvador.
            if (Language.IsNeutralCulture)
                return null;
            try
            {
                // "IV" stands for an unknown country. .NET returns it if the system has no data about countries.
                return new RegionInfo(Language.Name) is { TwoLetterISORegionName: not "IV" } region ? region : null;
            }
            catch (ArgumentException)
            {
                return null;
            }
        }
    }

    /// <summary>Random id of this computer and user account. Stays the same even if all data of the program is deleted.</summary>
    public string Id => _id ??= UsesSimulatedTime
        ? new Guid(_app.Options.Seed ?? 0, 0, 0, new byte[8]).ToString("N")
        : DeviceId.ReadOrCreate(Storage.AppDataFolder, _app.Options.Name);

    public Reachability NetworkReachability => UsesSimulatedTime || NetworkInterface.GetIsNetworkAvailable() ? Reachability.Local : Reachability.None;

    /// <summary>The address that was opened last.</summary>
    public string? LastOpenedLink { get; private set; }

    /// <summary>Opens a web page, or a new mail to an address. Returns false if the address is invalid or no program can open it.</summary>
    public bool OpenLink(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var link) || link.Scheme is not ("http" or "https" or "mailto"))
            return false;
        return OpenDebounced(address, () =>
        {
            LastOpenedLink = address;
            return _app.Window?.OpenLink(link) ?? true;
        });
    }

    /// <summary>Shows a generated page in the user's browser.</summary>
    /// <param name="name">File name of the page, without extension.</param>
    /// <returns>False if no browser can be opened.</returns>
    /// <exception cref="IOException">The page can't be saved.</exception>
    /// <exception cref="UnauthorizedAccessException">The page can't be saved.</exception>
    public bool ShowPage(string name, string html) => OpenDebounced(name, () => WriteAndShowPage(name, html));

    /// <summary>Opens a page, but only once if the user double-clicks.</summary>
    private bool OpenDebounced(string pageName, Func<bool> open)
    {
        if (_lastOpenedPage.Name == pageName && (_app.Clock.UtcNow - _lastOpenedPage.OpenedAt).Duration().TotalSeconds < Pointer.DoubleClickSeconds)
            return true;
        if (!open())
            return false;
        _lastOpenedPage = (pageName, _app.Clock.UtcNow);
        return true;
    }

    private bool WriteAndShowPage(string name, string html)
    {
        var folder = Path.Combine(_app.Storage.Home, "pages");
        var isTemporary = _app.Window is not null && OperatingSystem.IsLinux();
        var file = isTemporary ? TemporaryPage.CreatePath(_app.Options.Name, name) : Path.Combine(folder, $"{name}.html");
        // Earlier versions stored the pages in this folder. Delete it.
        if (isTemporary && Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
        Storage.WritePrivateFile(file, html);
        LastOpenedLink = new Uri(file).AbsoluteUri;
        return isTemporary ? TemporaryPage.Show(file) : _app.Window?.OpenLink(new Uri(file)) ?? true;
    }

    /// <summary>Text in the clipboard, which may come from another program.</summary>
    public string ClipboardText => _app.Window?.ClipboardText ?? _clipboardText;

    public void CopyToClipboard(string text)
    {
        _clipboardText = text;
        if (_app.Window is { } window)
            window.ClipboardText = text;
    }

    /// <summary>Number of vibrations that the program has requested. Desktop computers can't vibrate.</summary>
    public int VibrationCount { get; private set; }

    public void Vibrate(Haptic strength) => VibrationCount++;
}
