using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game.Tests;

public sealed class ChapterPacksTests : IDisposable
{
    private readonly Pilot _pilot = Play.Game();

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void The_first_chapters_come_with_the_game_and_later_ones_by_download()
    {
        var content = _pilot.App.Content;
        Assert.NotNull(content.Find("Assets/_ROOT/Levels/Level_80.json"));
        Assert.NotNull(content.Find("Assets/_ROOT/ChallengeLevels/ChallengeLevel_732.json"));
        Assert.Null(content.Find("Assets/_ROOT/Levels/Level_81.json"));

        var download = content.Download("Chapter_3");
        for (var frame = 0; frame < 2000 && !download.Done; frame++)
        {
            _pilot.App.Step(0.01f);
            Thread.Sleep(5);
        }
        Assert.Equal(LoadStatus.Succeeded, download.Status);
        Assert.True(Json.TryRead<LevelStructure>(File.ReadAllText(content.Find("Assets/_ROOT/Levels/Level_160.json")!), out var level));
        Assert.NotEmpty(level.layers);
    }
}
