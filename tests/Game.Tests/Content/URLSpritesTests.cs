using System.Net;
using System.Net.Sockets;
using SkiaSharp;

namespace Morvane.Game.Tests.GameContent;

public sealed class URLSpritesTests : StoreTest
{
    private readonly HttpListener _server = new();
    private readonly List<string> _requestedPaths = [];

    public URLSpritesTests()
    {
        using var portFinder = new TcpListener(IPAddress.Loopback, 0);
        portFinder.Start();
        MorvaneGame.Settings.ContentNetwork = $"http://localhost:{((IPEndPoint)portFinder.LocalEndpoint).Port}";
        portFinder.Stop();
        _server.Prefixes.Add(MorvaneGame.Settings.ContentNetwork + "/");
        _server.Start();
        _server.BeginGetContext(HandleRequest, null);
    }

    /// <summary>Serves any picture, except those with "missing" in their path.</summary>
    private void HandleRequest(IAsyncResult result)
    {
        if (!_server.IsListening)
            return;
        var context = _server.EndGetContext(result);
        var path = context.Request.Url!.AbsolutePath;
        _requestedPaths.Add(path);
        using var bitmap = new SKBitmap(3, 2);
        using var picture = SKImage.FromBitmap(bitmap).Encode();
        context.Response.StatusCode = path.Contains("missing") ? 404 : 200;
        context.Response.Close(picture.ToArray(), willBlock: true);
        _server.BeginGetContext(HandleRequest, null);
    }

    private string GetSprite(string name)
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
        Assert.Equal(["easter 3", "easter 3"], [GetSprite("easter"), GetSprite("easter")]);
        var network = MorvaneGame.Settings.ContentNetwork;
        Restart();
        MorvaneGame.Settings.ContentNetwork = network;
        Assert.Equal(["easter 3", "failed", "failed"], [GetSprite("easter"), GetSprite("missing"), GetSprite("../key")]);
        Assert.Equal(["/Pictures/easter.png", "/Pictures/missing.png"], _requestedPaths);

        SaveLoadManager.SaveFile("no picture", "easter.png", URLSpritesDatabase.URL_SPRITES_DIRECTORY);
        Restart();
        MorvaneGame.Settings.ContentNetwork = network;
        Assert.Equal("easter 3", GetSprite("easter"));
    }

    [Fact]
    public void A_damaged_file_is_replaced_even_if_the_picture_is_only_downloaded_for_later()
    {
        SaveLoadManager.SaveFile("no picture", "easter.png", URLSpritesDatabase.URL_SPRITES_DIRECTORY);
        URLSpritesDatabase.Instance.GetSpriteAsync("easter", "Pictures/easter.png", onSuccess: null, onError: null, 1);
        for (var i = 0; i < 5 && URLSpritesDatabase.Instance.GetSprite("easter") is null; i++)
            Pilot.RunFrame();
        Assert.NotNull(URLSpritesDatabase.Instance.GetSprite("easter"));
    }

    public override void Dispose()
    {
        base.Dispose();
        _server.Close();
    }
}
