/*
 * Checks which chapter a level number belongs to, including master levels, which replay earlier
 * boards.
 */
namespace Morvane.Game.Tests.Data;

public sealed class MasterLevelsTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartWithEmptyPage();

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void A_master_level_uses_the_chapter_of_the_board_that_it_replays()
    {
        MasterLevelTable.masterLevels.levels = [new() { level = 10001, master_level = 12 }, new() { level = 10002, master_level = 161 }];
        // 10001 replays board 12 of chapter 1, 10002 board 161 of chapter 4. 99999 isn't in the
        // table, yet also gives 4.
        Assert.Equal([3, 126, 1, 4, 4], new[] { 81, 10000, 10001, 10002, 99999 }.Select(PlayerProgressSO.RealChapterFromLevel));
        Assert.Equal(1, MasterLevelTable.GetMasterLevel(10000));
    }
}
