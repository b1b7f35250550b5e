namespace Morvane.Game.Tests.Dashboard;

public sealed class LevelButtonTests : IDisposable
{
    private readonly Pilot _pilot;
    private GeneralLevelButton _button = null!;
    private int _taps;

    public LevelButtonTests() => _pilot = TestGame.StartPart(page =>
    {
        page.App.Scenes.PersistentScene.AddObject("Packs").Add<ContentPacksManager>();
        page.App.Scenes.Active!.AddMasterCanvas();
        _button = page.AddLevelButton(E_LevelButtonLocation.Dashboard, () => _taps++).At(230, 1789, 782, 276);
        _button.SetLevel(3);
    });

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void The_level_on_the_button_changes_to_the_next_one_while_the_button_appears()
    {
        _button.SetLabel("LEVEL 3");
        _button.RectTransform.LocalScale = default;
        var animation = _pilot.App.Tasks.Run(_button.C_ShowLevelButtonAnimation("LEVEL 4", withParticles: true));
        _pilot.Wait(0.45f);
        Assert.Equal("LEVEL 3", _button.Button.Label!.PlainText);
        _pilot.Wait(0.1f);
        Assert.Equal("LEVEL 4", _button.Button.Label!.PlainText);
        _pilot.Wait(0.6f);
        Assert.Equal((false, 1f), (animation.IsRunning, _button.RectTransform.LocalScale.X));
    }

    [Fact]
    public void A_level_does_not_start_after_its_download_while_a_dialog_is_open()
    {
        Progress.CurrentlyPlayingLevel = 85;
        _pilot.App.Content.PackSources.Insert(0, new FakePackSource());
        _button.ShowChapterDownloadGroup();
        _pilot.Wait(1);
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.exit_game);
        _pilot.Execute("wait 3", "tap NO", "wait 0.5", "tap Button");
        Assert.Equal(1, _taps);
    }

    /// <summary>The download succeeds at once, fails the first time, or ends after the player has left.</summary>
    [Theory]
    [InlineData(0, false, 1)]
    [InlineData(1, false, 1)]
    [InlineData(0, true, 0)]
    public void A_missing_chapter_is_downloaded_before_its_level_starts(int failures, bool hasLeft, int taps)
    {
        Progress.CurrentlyPlayingLevel = 85;
        _pilot.App.Content.PackSources.Insert(0, new FakePackSource { Failures = failures });
        _button.ShowChapterDownloadGroup();
        _pilot.Wait(0.9f);
        Assert.Equal((false, true), (_button.RectTransform.Active, _pilot.Screen.Find("Maple Lawn") is not null));
        if (hasLeft)
            _button.Object.Active = false;
        _pilot.Wait(1.7f);
        if (failures > 0)
        {
            Assert.Equal(0, _taps);
            _pilot.Execute("wait for RetryButton 1", "tap RetryButton", "wait 1.7");
        }
        Assert.Equal(taps, _taps);
        _pilot.Wait(1);
        Assert.Equal((taps, !hasLeft), (_taps, _pilot.Screen.Find("Button") is not null));
    }

    private sealed class FakePackSource : IPackSource
    {
        public int Failures { get; set; }

        public Task<long?> GetDownloadSize(string pack, CancellationToken stop) => Task.FromResult<long?>(1);

        public Task Download(string pack, string folder, Action<float> progress, CancellationToken stop) =>
            Failures-- > 0 ? throw new IOException("The connection broke") : Task.CompletedTask;
    }
}
