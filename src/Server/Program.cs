using System.Globalization;
using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Server;

Cultures.AllowMissingIcu();
// Use the same culture on all machines. Otherwise, dates in logs and web pages could use another calendar.
CultureInfo.DefaultThreadCurrentCulture = CultureInfo.InvariantCulture;
// The first argument is the folder with settings and data. By default, it is the program's own folder.
var folder = Path.GetFullPath(args.FirstOrDefault() ?? AppContext.BaseDirectory);
// .NET looks for trusted certificates in the user's home folder. HOME may not be set for a user account that was created only for this server.
if (Environment.GetEnvironmentVariable("HOME") is null)
    Environment.SetEnvironmentVariable("HOME", folder);
var exitSignal = new TaskCompletionSource();
GameServer? runningServer = null;
// Closing the terminal must stop the server properly, like Ctrl+C. Otherwise, the latest changes would only be in world.db-wal, and not in world.db.
using var hangUpRegistration = PosixSignalRegistration.Create(PosixSignal.SIGHUP, signal =>
{
    signal.Cancel = runningServer is not null;
    runningServer?.Stop();
    // Windows ends the process as soon as this handler returns, so wait until the server has stopped.
    if (signal.Cancel && OperatingSystem.IsWindows())
        exitSignal.Task.Wait();
});
try
{
    OpenSsl.EnsureInstalled();
    var settings = ServerSettingsLoader.Load(folder, Console.Error.WriteLine);
    await using var server = new GameServer(settings, Console.Error.WriteLine);
    await server.Start();
    runningServer = server;
    PrintAddresses(server, hasCertificate: settings.Certificate.Length > 0);
    return await server.WaitForShutdown() ? 0 : 1;
}
catch (Exception error)
{
    // For example, the last changes can't be saved if the disk is full. Games then repeat their requests after the next start.
    Console.Error.WriteLine(runningServer is null ? $"The server can't start: {error.Message}" : $"The server has stopped after an error: {error.Message}");
    return 1;
}
finally
{
    exitSignal.SetResult();
}

static void PrintAddresses(GameServer server, bool hasCertificate)
{
    if (!hasCertificate)
    {
        Console.WriteLine($"Games can connect to {server.LocalAddress}");
        Console.WriteLine("This address only works on this machine. For others, set Certificate in server.json, or use a proxy.");
        return;
    }
    Console.WriteLine($"Games can connect to {server.PublicAddress}, or on this machine to {server.LocalAddress}");
    if (server.IsLimitedToLocalNetwork)
        Console.WriteLine("The first address only works in your own network. For games elsewhere, set Address in server.json "
            + "to the public address of your router.");
    if (server.CertificateFingerprint.Length > 0)
        Console.WriteLine($$"""
            The certificate is self-signed, so each game needs this in its settings.json:
            { "LiveServer": "{{server.PublicAddress}}", "ServerCertificate": "{{server.CertificateFingerprint}}" }
            """);
}
