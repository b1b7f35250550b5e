using Morvane.Base;

namespace Morvane.Player;

public static class YVOJson
{
    /// <exception cref="System.Text.Json.JsonException">The text is no such record.</exception>
    public static T ToObject<T>(string json) => Json.Read<T>(json);
}
