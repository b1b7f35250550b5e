using System.Net;
using System.Net.Sockets;
using System.Text;
using SkiaSharp;

namespace Morvane.Game.Tests.GameContent;

public sealed class DailyBackgroundTests : StoreTest
{
    private readonly HttpListener _server = new();

    public DailyBackgroundTests()
    {
        using var portFinder = new TcpListener(IPAddress.Loopback, 0);
        portFinder.Start();
        MorvaneGame.Settings.LiveServer = $"ws://localhost:{((IPEndPoint)portFinder.LocalEndpoint).Port}";
        MorvaneGame.Settings.Development = false;
        portFinder.Stop();
        _server.Prefixes.Add(MorvaneGame.Settings.WebServerAddress + "/daily/");
        _server.Start();
        _server.BeginGetContext(HandleRequest, null);
    }

    /// <summary>Serves a black picture and its copyright notice.</summary>
    private void HandleRequest(IAsyncResult result)
    {
        if (!_server.IsListening)
            return;
        var context = _server.EndGetContext(result);
        using var bitmap = new SKBitmap(new SKImageInfo(8, 12, SKColorType.Rgba8888, SKAlphaType.Opaque));
        using var picture = SKImage.FromBitmap(bitmap).Encode(SKEncodedImageFormat.Jpeg, 90);
        var isNotice = context.Request.Url!.AbsolutePath.EndsWith(".txt");
        context.Response.Close(isNotice ? Encoding.UTF8.GetBytes("© A. Painter\n") : picture.ToArray(), willBlock: true);
        _server.BeginGetContext(HandleRequest, null);
    }

    [Fact]
    public void The_background_of_the_day_is_downloaded_with_its_copyright_notice_until_it_is_cleared()
    {
        var downloader = Pilot.App.Scenes.PersistentScene.AddObject("Backgrounds").Add<DailyBackgroundDownloader>();
        Assert.Null(DailyBackgroundDownloader.BackgroundAddress);
        downloader.GetMasterDailyBackground();
        for (var i = 0; i < 20 && DailyBackgroundDownloader.BackgroundAddress is null; i++)
            Pilot.RunFrame();
        var address = DailyBackgroundDownloader.BackgroundAddress!;
        Assert.Equal((8f, true, "© A. Painter"), (DailyBackgroundDownloader.FindBackground(address)!.Size.X,
            DailyBackgroundDownloader.IsBackgroundDark, DailyBackgroundDownloader.imageCopyright));
        downloader.ClearBackground();
        Assert.Null(DailyBackgroundDownloader.FindBackground(address));
    }

    public override void Dispose()
    {
        base.Dispose();
        _server.Close();
    }
}
