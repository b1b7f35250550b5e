using System.Net;
using System.Net.Sockets;
using SkiaSharp;

namespace Morvane.Game.Tests;

public sealed class URLSpritesTests : StoreTest
{
    private readonly HttpListener _network = new();
    private readonly List<string> _requested = [];

    public URLSpritesTests()
    {
        using var free = new TcpListener(IPAddress.Loopback, 0);
        free.Start();
        MorvaneGame.Settings.ContentNetwork = $"http://localhost:{((IPEndPoint)free.LocalEndpoint).Port}";
        free.Stop();
        _network.Prefixes.Add(MorvaneGame.Settings.ContentNetwork + "/");
        _network.Start();
        _network.BeginGetContext(Answer, null);
    }

    /// <summary>Serves any picture, except those with "missing" in their path.</summary>
    private void Answer(IAsyncResult result)
    {
        if (!_network.IsListening)
            return;
        var context = _network.EndGetContext(result);
        var path = context.Request.Url!.AbsolutePath;
        _requested.Add(path);
        using var bitmap = new SKBitmap(3, 2);
        using var picture = SKImage.FromBitmap(bitmap).Encode();
        context.Response.StatusCode = path.Contains("missing") ? 404 : 200;
        context.Response.Close(picture.ToArray(), willBlock: true);
        _network.BeginGetContext(Answer, null);
    }

    private string Get(string name)
    {
        var result = "";
        URLSpritesDatabase.Instance.GetSpriteAsync(name, $"Pictures/{name}.png", sprite => result = $"{sprite.Name} {sprite.Size.X}",
            () => result = "failed", 1);
        for (var i = 0; i < 5 && result == ""; i++)
            Pilot.RunFrame();
        return result;
    }

    [Fact]
    public void A_picture_is_downloaded_once_and_again_only_if_its_file_is_damaged()
    {
        Assert.Equal(["easter 3", "easter 3"], [Get("easter"), Get("easter")]);
        var network = MorvaneGame.Settings.ContentNetwork;
        Restart();
        MorvaneGame.Settings.ContentNetwork = network;
        Assert.Equal(["easter 3", "failed", "failed"], [Get("easter"), Get("missing"), Get("../key")]);
        Assert.Equal(["/Pictures/easter.png", "/Pictures/missing.png"], _requested);

        SaveLoadManager.SaveFile("no picture", "easter.png", URLSpritesDatabase.URL_SPRITES_DIRECTORY);
        Restart();
        MorvaneGame.Settings.ContentNetwork = network;
        Assert.Equal("easter 3", Get("easter"));
    }

    public override void Dispose()
    {
        base.Dispose();
        _network.Close();
    }
}
