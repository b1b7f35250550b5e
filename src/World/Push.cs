using Morvane.Base;

namespace Morvane.World;

/// <summary>Messages that nobody asked for.</summary>
internal static class Push
{
    /// <param name="name">As the game knows it.</param>
    /// <param name="members">A record with the names of the wire.</param>
    public static string Write<T>(string name, T members) => $$"""{"response":"{{name}}",{{Json.Write(members)[1..]}}""";
}
