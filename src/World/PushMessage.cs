using Morvane.Base;

namespace Morvane.World;

/// <summary>Creates messages that the server sends without a request.</summary>
internal static class PushMessage
{
    /// <param name="name">Name of the message in the protocol.</param>
    /// <param name="members">Record whose members have the same names as in the protocol.</param>
    public static string Create<T>(string name, T members) => $$"""{"response":"{{name}}",{{Json.Write(members)[1..]}}""";
}
