using System.Globalization;
using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Server;

Cultures.MayBeMissing();
// Logs and pages must not depend on the machine's country: some count other years.
CultureInfo.DefaultThreadCurrentCulture = CultureInfo.InvariantCulture;
// A folder can be named in which settings and data are; else they are beside the program.
var folder = Path.GetFullPath(args.FirstOrDefault() ?? AppContext.BaseDirectory);
// Certificates are held against those that the user trusts, in his home: who was made for this program alone may have none.
if (Environment.GetEnvironmentVariable("HOME") is null)
    Environment.SetEnvironmentVariable("HOME", folder);
var isOver = new TaskCompletionSource();
GameServer? running = null;
// Who closes the window wants it to end as by Ctrl+C: killed, it would leave the newest of its world outside of world.db.
using var closed = PosixSignalRegistration.Create(PosixSignal.SIGHUP, signal =>
{
    signal.Cancel = running is not null;
    running?.Stop();
    // Windows ends the program when this returns.
    if (signal.Cancel && OperatingSystem.IsWindows())
        isOver.Task.Wait();
});
try
{
    OpenSsl.Require();
    var settings = ServerSettings.Load(folder, Console.Error.WriteLine);
    await using var server = new GameServer(settings, Console.Error.WriteLine);
    await server.Start();
    running = server;
    if (settings.Certificate.Length == 0)
    {
        Console.WriteLine($"Games find this server at {server.Address}");
        Console.WriteLine("Only this machine reaches it: for others, name a certificate in server.json, or put a proxy before it.");
    }
    else
    {
        Console.WriteLine($"Games find this server at {server.AddressForOthers}, and on this machine at {server.Address}");
        if (server.IsKnownAtHomeOnly)
            Console.WriteLine("That is its place in your own network. For friends elsewhere, write the address of your router into server.json, as Address.");
        if (server.Fingerprint.Length > 0)
            Console.WriteLine($$"""
                Nobody vouches for its certificate. So each game needs this in its settings.json:
                { "LiveServer": "{{server.AddressForOthers}}", "ServerCertificate": "{{server.Fingerprint}}" }
                """);
    }
    return await server.End() ? 0 : 1;
}
catch (Exception error)
{
    Console.Error.WriteLine($"The server can't start: {error.Message}");
    return 1;
}
finally
{
    isOver.SetResult();
}
