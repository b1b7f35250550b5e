using System.Globalization;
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
try
{
    var settings = ServerSettings.Load(folder);
    await using var server = new GameServer(settings, Console.Error.WriteLine);
    await server.Start();
    Console.WriteLine($"Games find this server at {server.Address}");
    if (settings.Certificate.Length == 0)
        Console.WriteLine("Only this machine reaches it: for others, name a certificate in server.json, or put a proxy before it.");
    return await server.End() ? 0 : 1;
}
catch (Exception error)
{
    Console.Error.WriteLine($"The server can't start: {error.Message}");
    return 1;
}
