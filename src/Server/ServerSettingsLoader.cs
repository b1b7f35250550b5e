using System.Collections;
using System.Globalization;
using System.Reflection;
using System.Text.Json;
using System.Text.RegularExpressions;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Server;

/// <summary>Loads the <see cref="ServerSettings"/> from files and environment variables. Each setting is named after a property of that class.</summary>
public static partial class ServerSettingsLoader
{
    /// <summary>Prefix of the environment variables that contain settings.</summary>
    private const string EnvironmentVariablePrefix = "MORVANE_";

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
        ReadEnvironmentVariables(settings);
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

    private static void ReadEnvironmentVariables(ServerSettings settings)
    {
        var variables = GetEnvironmentVariables();
        var properties = typeof(ServerSettings).GetProperties(BindingFlags.Instance | BindingFlags.Public);
        var unknownName = variables.Keys.Except(properties.Select(GetEnvironmentVariableName), variables.Comparer).FirstOrDefault();
        if (unknownName is not null)
            throw new InvalidDataException($"There is no setting for the environment variable {unknownName}");
        foreach (var property in properties)
            if (variables.TryGetValue(GetEnvironmentVariableName(property), out var value))
                SetProperty(settings, property, value);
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

    private static void SetProperty(ServerSettings settings, PropertyInfo property, string text)
    {
        try
        {
            object value = property.PropertyType == typeof(List<string>)
                ? text.Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries).ToList()
                : Convert.ChangeType(text, property.PropertyType, CultureInfo.InvariantCulture);
            property.SetValue(settings, value);
        }
        catch (Exception error) when (error is FormatException or InvalidCastException or OverflowException)
        {
            throw new InvalidDataException($"{property.Name} has the invalid value \"{text}\"", error);
        }
    }
}
