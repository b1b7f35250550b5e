using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Stores which server the game last reached, to distinguish wrong settings from temporary connection faults.</summary>
internal static class ReachedServer
{
    private const string ServerAddressKey = "reached_server";

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    /// <summary>Called after each login.</summary>
    public static void Save() => Preferences.Set(ServerAddressKey, MorvaneGame.Settings.ServerAddress);

    /// <summary>
    /// Whether to inform the player about a connection fault. This is only useful if the server settings may be wrong. If the game has reached the
    /// same server before, the fault is probably temporary, e.g. because the server is switched off.
    /// </summary>
    public static bool ShouldReportFault(ConnectionFault fault)
    {
        var settings = MorvaneGame.Settings;
        if (!settings.HasRemoteServer)
            return false;
        return fault switch
        {
            ConnectionFault.None => false,
            ConnectionFault.InvalidAddress => true,
            // Probably, the server's salt or database was replaced, so it no longer accepts this player.
            ConnectionFault.Rejected => true,
            // The settings still contain the fingerprint of an old certificate.
            ConnectionFault.UntrustedCertificate when settings.ServerCertificate.Length > 0 => true,
            _ => MorvaneGame.App.Device.NetworkReachability != Reachability.None && !WasReached(settings.ServerAddress),
        };
    }

    private static bool WasReached(string server)
    {
        // Earlier versions of the game didn't store the address. If it is missing, assume that a registered player has reached this server.
        var defaultServer = DataManager.Instance.IsPlayerRegistered ? server : "";
        return Preferences.GetText(ServerAddressKey, defaultServer) == server;
    }
}
