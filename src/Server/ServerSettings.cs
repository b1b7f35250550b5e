using System.Globalization;
using System.Reflection;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Server;

/// <summary>What differs from one server to the next. It stands in server.json; MORVANE_ and a name in the environment go before it.</summary>
public sealed class ServerSettings
{
    public int Port { get; set; } = 8443;

    // Files in PEM. Without them the server speaks to this machine alone.
    public string Certificate { get; set; } = "";
    public string Key { get; set; } = "";

    /// <summary>Keeps all that the server knows.</summary>
    public string DataFile { get; set; } = "world.db";

    /// <summary>Signs the requests; the games know it too.</summary>
    public string Salt { get; set; } = "";

    // Games before the first are not let in, and those before the second are told of an update.
    public string OldestVersion { get; set; } = "";
    public string NewestVersion { get; set; } = "";

    /// <summary>Purchases are granted though nobody has paid.</summary>
    public bool PlayMoney { get; set; }

    /// <summary>Whoever gives a name is believed to be that one; never with a certificate, which lets others in.</summary>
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

    /// <exception cref="InvalidDataException">A value can't be what it says.</exception>
    public static ServerSettings Load(string file)
    {
        var settings = File.Exists(file) ? Json.Read<ServerSettings>(File.ReadAllText(file)) : new();
        foreach (var property in typeof(ServerSettings).GetProperties(BindingFlags.Instance | BindingFlags.Public))
            if (Environment.GetEnvironmentVariable($"MORVANE_{property.Name.ToUpperInvariant()}") is { } value)
                try
                {
                    property.SetValue(settings, Convert.ChangeType(value, property.PropertyType, CultureInfo.InvariantCulture));
                }
                catch (Exception error) when (error is FormatException or InvalidCastException or OverflowException)
                {
                    throw new InvalidDataException($"{property.Name} can't be {value}", error);
                }
        return settings;
    }
}
