using Morvane.Server;

ServerSettings settings;
try
{
    settings = ServerSettings.Load(Path.Combine(AppContext.BaseDirectory, "server.json"));
}
catch (Exception error)
{
    Console.Error.WriteLine($"The settings are of no use: {error.Message}");
    return 1;
}
await using var server = new GameServer(settings, Console.Error.WriteLine);
try
{
    await server.Start();
}
catch (Exception error)
{
    Console.Error.WriteLine($"The server can't start: {error.Message}");
    return 1;
}
Console.WriteLine($"Games find this server at {server.Address}");
if (settings.Certificate.Length == 0)
    Console.WriteLine("Only games on this machine: for others, name a certificate in server.json");
await server.End;
return 0;
