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
/// The settings of a server. Operators change them in server.json, which updates of the program don't touch. Environment variables such as
/// MORVANE_PORT take precedence.
/// </summary>
public sealed partial class ServerSettings
{
    /// <summary>Prefix of the environment variables that contain settings.</summary>
    private const string EnvironmentVariablePrefix = "MORVANE_";

    /// <summary>TCP port on which the server accepts connections. 0 selects any free port.</summary>
    public int Port { get; set; } = 8443;

    /// <summary>
    /// Path of a PEM file with the certificate for encrypted connections, and its chain. If it is empty, only clients on the server's own machine can
    /// connect, such as a proxy.
    /// </summary>
    public string Certificate { get; set; } = "";

    /// <summary>Path of a PEM file with the certificate's private key. If it is empty, the certificate's file must contain the key.</summary>
    public string Key { get; set; } = "";

    /// <summary>
    /// Address for games on other machines, and for links in invitations, such as wss://example.org:8443. If it is empty, the host name in the
    /// certificate is used.
    /// </summary>
    public string Address { get; set; } = "";

    /// <summary>IP addresses of trusted proxies. If a request comes from one of them, the client's address is read from its headers.</summary>
    public List<string> Proxies { get; set; } = ["127.0.0.1", "::1"];

    /// <summary>Path of the server's database, relative to the folder of server.json.</summary>
    public string DataFile { get; set; } = "world.db";

    /// <summary>Salt for the signatures of requests. The server rejects games that use another salt.</summary>
    public string Salt { get; set; } = "";

    /// <summary>Oldest version of the game that can log in, such as "1.2". If it is empty, all versions can.</summary>
    public string OldestVersion { get; set; } = "";

    /// <summary>Latest version of the game, such as "1.3". If players have an older version, the game tells them that an update is available.</summary>
    public string NewestVersion { get; set; } = "";

    /// <summary>Whether purchases for real money are granted without a payment. If not, they are refused, as the server can't verify payments.</summary>
    public bool PlayMoney { get; set; }

    /// <summary>
    /// Whether players on the server's own machine can sign in with only a name. Ignored if there is a certificate: games on other machines can connect
    /// then, and a name doesn't prove who the player is.
    /// </summary>
    public bool LocalIdentities { get; set; }

    /// <summary>Whether games ask players for consent to the use of their data. Players can change their answer in the game's settings.</summary>
    public bool AskConsent { get; set; }

    /// <summary>Whether games detect their own hangs and crashes, and log them at the next start.</summary>
    public bool WatchGames { get; set; } = true;

    /// <summary>Whether there are simulated players in rankings, tournaments and clubs.</summary>
    public bool People { get; set; } = true;

    /// <summary>External services with which players can sign in.</summary>
    public List<IdentityProvider> IdentityProviders { get; set; } = [];

    /// <summary>News and gifts for all players.</summary>
    public List<Announcement> Announcements { get; set; } = [];

    /// <summary>
    /// Loads the program's settings.json, then the operator's server.json, and then environment variables. Later settings override earlier ones.
    /// </summary>
    /// <param name="folder">The operator's folder, which may contain server.json. Relative paths in the settings start there.</param>
    /// <param name="warn">Called with warnings about probable mistakes that do no harm.</param>
    /// <exception cref="InvalidDataException">A setting is unknown or invalid.</exception>
    public static ServerSettings Load(string folder, Action<string> warn)
    {
        var settings = new ServerSettings();
        settings = ReadFileIfExists(Path.Combine(AppContext.BaseDirectory, "settings.json"), settings, warn);
        settings = ReadFileIfExists(Path.Combine(folder, "server.json"), settings, warn);
        settings.ReadEnvironmentVariables();
        settings.Validate(warn);
        settings.DataFile = Path.Combine(folder, settings.DataFile);
        if (settings.Certificate.Length > 0)
            settings.Certificate = Path.Combine(folder, settings.Certificate);
        if (settings.Key.Length > 0)
            settings.Key = Path.Combine(folder, settings.Key);
        return settings;
    }

    /// <param name="defaults">Values of the settings that the file doesn't contain.</param>
    private static ServerSettings ReadFileIfExists(string file, ServerSettings defaults, Action<string> warn)
    {
        if (!File.Exists(file))
            return defaults;
        try
        {
            var text = File.ReadAllText(file);
            var settings = Json.Read(text, defaults: defaults);
            using var document = JsonDocument.Parse(text);
            // A misspelled setting must not be ignored silently.
            foreach (var (name, type) in FindUnknownNames(document.RootElement, typeof(ServerSettings)))
                if (type == typeof(Announcement))
                    warn($"{file} contains {name} in an announcement, which has no effect");
                else
                    throw new InvalidDataException($"{file} contains {name}, but there is no such setting");
            return settings;
        }
        catch (JsonException error)
        {
            throw new InvalidDataException($"{file} is invalid: {error.Message}", error);
        }
    }

    /// <returns>Names in the JSON that match no property, each with the type in which the property was expected.</returns>
    private static IEnumerable<(string Name, Type Type)> FindUnknownNames(JsonElement value, Type type)
    {
        return value.ValueKind switch
        {
            JsonValueKind.Object => value.EnumerateObject().SelectMany(FindUnknownNamesInMember),
            JsonValueKind.Array => value.EnumerateArray().SelectMany(item => FindUnknownNames(item, type.GetGenericArguments()[0])),
            _ => [],
        };

        IEnumerable<(string Name, Type Type)> FindUnknownNamesInMember(JsonProperty member)
        {
            var property = type.GetProperty(member.Name);
            return property is null ? [(member.Name, type)] : FindUnknownNames(member.Value, property.PropertyType);
        }
    }

    private void ReadEnvironmentVariables()
    {
        var variables = GetEnvironmentVariables();
        var properties = typeof(ServerSettings).GetProperties(BindingFlags.Instance | BindingFlags.Public);
        var unknownName = variables.Keys.Except(properties.Select(GetEnvironmentVariableName), variables.Comparer).FirstOrDefault();
        if (unknownName is not null)
            throw new InvalidDataException($"There is no setting for the environment variable {unknownName}");
        foreach (var property in properties)
            if (variables.TryGetValue(GetEnvironmentVariableName(property), out var value))
                SetProperty(property, value);
    }

    /// <summary>Environment variables that contain settings.</summary>
    private static Dictionary<string, string> GetEnvironmentVariables()
    {
        var nameComparer = OperatingSystem.IsWindows() ? StringComparer.OrdinalIgnoreCase : StringComparer.Ordinal;
        var variables = new Dictionary<string, string>(nameComparer);
        foreach (DictionaryEntry variable in Environment.GetEnvironmentVariables())
        {
            var name = $"{variable.Key}";
            var value = $"{variable.Value}";
            var hasPrefix = name.StartsWith(EnvironmentVariablePrefix, StringComparison.OrdinalIgnoreCase);
            if (hasPrefix && !ContainerPlatformVariableRegex().IsMatch($"{name}={value}"))
                variables.Add(name, value);
        }
        return variables;
    }

    /// <summary>
    /// Matches environment variables that look like settings, but come from container systems, which describe each service in such variables. For a
    /// service named "morvane", these are MORVANE_SERVICE_HOST, MORVANE_SERVICE_PORT_WEB, MORVANE_PORT=tcp://10.0.0.7:8443,
    /// MORVANE_PORT_8443_TCP_ADDR and more.
    /// </summary>
    [GeneratedRegex(@"^\w+_(SERVICE_HOST|SERVICE_PORT(_\w+)?|PORT_\d+_\w+)=|^\w+_PORT=\w+://")]
    private static partial Regex ContainerPlatformVariableRegex();

    private static string GetEnvironmentVariableName(PropertyInfo property) => EnvironmentVariablePrefix + property.Name.ToUpperInvariant();

    private void SetProperty(PropertyInfo property, string text)
    {
        try
        {
            object value = property.PropertyType == typeof(List<string>)
                ? text.Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries).ToList()
                : Convert.ChangeType(text, property.PropertyType, CultureInfo.InvariantCulture);
            property.SetValue(this, value);
        }
        catch (Exception error) when (error is FormatException or InvalidCastException or OverflowException)
        {
            throw new InvalidDataException($"{property.Name} has the invalid value \"{text}\"", error);
        }
    }

    private void Validate(Action<string> warn)
    {
        if (Port is < 0 or > 65535)
            throw new InvalidDataException($"Port is {Port}, but must be from 0 to 65535");
        var isAddressValid = Uri.TryCreate(Address, UriKind.Absolute, out var address) && address.Scheme == Uri.UriSchemeWss;
        if (Address.Length > 0 && !isAddressValid)
            throw new InvalidDataException($"Address is \"{Address}\", but must look like wss://example.org:8443");
        ValidateVersion(nameof(OldestVersion), OldestVersion);
        ValidateVersion(nameof(NewestVersion), NewestVersion);
        var invalidProxy = Proxies.Find(proxy => !IPAddress.TryParse(proxy, out _));
        if (invalidProxy is not null)
            throw new InvalidDataException($"Proxies contains \"{invalidProxy}\", but may only contain IP addresses");
        foreach (var announcement in Announcements.Where(static one => string.IsNullOrEmpty(one.description)))
            warn($"The announcement {announcement.id} has no description: players only see its title");

        static void ValidateVersion(string name, string version)
        {
            if (version.Length > 0 && !Version.TryParse(version, out _))
                throw new InvalidDataException($"{name} is \"{version}\", but must look like 1.2");
        }
    }
}
