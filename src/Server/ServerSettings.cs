using System.Collections;
using System.Globalization;
using System.Net;
using System.Reflection;
using System.Text.Json;
using System.Text.RegularExpressions;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Server;

/// <summary>
/// What differs from one server to the next. It stands in the server.json of whoever runs it, which no new version touches; MORVANE_ and a
/// name in the environment go before it.
/// </summary>
public sealed partial class ServerSettings
{
    private const string Variables = "MORVANE_";

    public int Port { get; set; } = 8443;

    // Files in PEM. Without them the server speaks to this machine alone, where a proxy can stand before it.
    public string Certificate { get; set; } = "";
    public string Key { get; set; } = "";

    /// <summary>As games elsewhere find it, and invitations name it. Without it, the name in the certificate counts.</summary>
    public string Address { get; set; } = "";

    /// <summary>Addresses of proxies that say for whom they speak.</summary>
    public List<string> Proxies { get; set; } = ["127.0.0.1", "::1"];

    /// <summary>Keeps all that the server knows; from the folder of server.json on.</summary>
    public string DataFile { get; set; } = "world.db";

    /// <summary>Signs the requests; the games know it too.</summary>
    public string Salt { get; set; } = "";

    // Games before the first are not let in, and those before the second are told of an update.
    public string OldestVersion { get; set; } = "";
    public string NewestVersion { get; set; } = "";

    /// <summary>Purchases are granted though nobody has paid.</summary>
    public bool PlayMoney { get; set; }

    /// <summary>Whoever gives a name on this machine is believed to be that one; never with a certificate, which lets others in.</summary>
    public bool LocalIdentities { get; set; }

    /// <summary>Players are asked whether data about them may be used, and can change their answer in the settings.</summary>
    public bool AskConsent { get; set; }

    /// <summary>Games tell of hangs and crashes, in their own logs.</summary>
    public bool WatchGames { get; set; } = true;

    /// <summary>Simulated people fill the places that no player takes.</summary>
    public bool People { get; set; } = true;
    public List<IdentityProvider> IdentityProviders { get; set; } = [];

    /// <summary>News and gifts for all players.</summary>
    public List<Announcement> Announcements { get; set; } = [];

    /// <param name="folder">Where server.json is, if there is one.</param>
    /// <param name="tell">Hears of what may be a slip, but does no harm.</param>
    /// <exception cref="InvalidDataException">A value can't be what it says.</exception>
    public static ServerSettings Load(string folder, Action<string> tell)
    {
        var settings = new ServerSettings();
        foreach (var file in (string[])[Path.Combine(AppContext.BaseDirectory, "settings.json"), Path.Combine(folder, "server.json")])
            if (File.Exists(file))
                settings = Read(file, settings, tell);
        var properties = typeof(ServerSettings).GetProperties(BindingFlags.Instance | BindingFlags.Public);
        var names = OperatingSystem.IsWindows() ? StringComparer.OrdinalIgnoreCase : StringComparer.Ordinal;
        var variables = Environment.GetEnvironmentVariables().Cast<DictionaryEntry>().Select(static one => (Name: $"{one.Key}", Value: $"{one.Value}"))
            .Where(static one => one.Name.StartsWith(Variables, StringComparison.OrdinalIgnoreCase) && !TellsOfService().IsMatch($"{one.Name}={one.Value}"))
            .ToDictionary(static one => one.Name, static one => one.Value, names);
        if (variables.Keys.Except(properties.Select(NameOf), names).FirstOrDefault() is { } unknown)
            throw new InvalidDataException($"The environment has {unknown}, and there is no such setting");
        foreach (var property in properties)
            if (variables.TryGetValue(NameOf(property), out var value))
                try
                {
                    property.SetValue(settings, property.PropertyType == typeof(List<string>)
                        ? value.Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries).ToList()
                        : Convert.ChangeType(value, property.PropertyType, CultureInfo.InvariantCulture));
                }
                catch (Exception error) when (error is FormatException or InvalidCastException or OverflowException)
                {
                    throw new InvalidDataException($"{property.Name} can't be {value}", error);
                }
        if (settings.Port is < 0 or > 65535)
            throw new InvalidDataException($"Port can't be {settings.Port}");
        if (settings.Address.Length > 0 && !(Uri.TryCreate(settings.Address, UriKind.Absolute, out var address) && address.Scheme == Uri.UriSchemeWss))
            throw new InvalidDataException($"Address can't be {settings.Address}, but must look like wss://example.org:8443");
        if (settings.Proxies.Find(proxy => !IPAddress.TryParse(proxy, out _)) is { } name)
            throw new InvalidDataException($"Proxies can't hold {name}, but only addresses");
        foreach (var announcement in settings.Announcements.Where(static one => string.IsNullOrEmpty(one.description)))
            tell($"The announcement {announcement.id} has no description: players see its title alone");
        settings.DataFile = Path.Combine(folder, settings.DataFile);
        if (settings.Certificate.Length > 0)
            settings.Certificate = Path.Combine(folder, settings.Certificate);
        if (settings.Key.Length > 0)
            settings.Key = Path.Combine(folder, settings.Key);
        return settings;
    }

    private static string NameOf(PropertyInfo property) => Variables + property.Name.ToUpperInvariant();

    /// <summary>
    /// Container systems tell each program where all services are. Of one with this program's name they say MORVANE_SERVICE_HOST,
    /// MORVANE_SERVICE_PORT_WEB, MORVANE_PORT=tcp://10.0.0.7:8443, MORVANE_PORT_8443_TCP_ADDR and more of the kind.
    /// </summary>
    [GeneratedRegex(@"^\w+_(SERVICE_HOST|SERVICE_PORT(_\w+)?|PORT_\d+_\w+)=|^\w+_PORT=\w+://")]
    private static partial Regex TellsOfService();

    private static ServerSettings Read(string file, ServerSettings over, Action<string> tell)
    {
        try
        {
            var text = File.ReadAllText(file);
            var settings = Json.Read(text, over: over);
            using var lines = JsonDocument.Parse(text);
            // A slip of the pen must not leave a server as it was, without a word.
            foreach (var (name, type) in UnknownIn(lines.RootElement, typeof(ServerSettings)))
                if (type == typeof(Announcement))
                    tell($"{file} has {name} in an announcement, and no game reads it");
                else
                    throw new InvalidDataException($"{file} has {name}, and there is no such setting");
            return settings;
        }
        catch (JsonException error)
        {
            throw new InvalidDataException($"{file} is of no use: {error.Message}", error);
        }
    }

    /// <returns>All names, however deep, that nothing in a record of this type has, and the type that they are missing in.</returns>
    private static IEnumerable<(string Name, Type Type)> UnknownIn(JsonElement value, Type type) => value.ValueKind switch
    {
        JsonValueKind.Object => value.EnumerateObject()
            .SelectMany(line => type.GetProperty(line.Name) is { } property ? UnknownIn(line.Value, property.PropertyType) : [(line.Name, type)]),
        JsonValueKind.Array => value.EnumerateArray().SelectMany(item => UnknownIn(item, type.GetGenericArguments()[0])),
        _ => [],
    };
}
