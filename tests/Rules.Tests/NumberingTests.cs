/*
 * Checks the arithmetic that maps a level number to its chapter, subchapter and position, and the
 * choice of boards for master levels. Fixed samples cover the borders between chapters, and a walk
 * through all 1251 chapters compares the functions with each other. Chapters 1 and 2 are shorter
 * than the later ones, so they need most of the special cases.
 */
namespace Morvane.Rules.Tests;

public class NumberingTests
{
    /// <summary>
    /// Chapter 1 has 12 levels, chapter 2 has 68, and later ones have 80. Level 10000 is therefore
    /// 80 + 124 * 80, the end of chapter 126. The number -1 belongs to chapter 0 and is returned
    /// unchanged as the relative level.
    /// </summary>
    [Theory]
    [InlineData(-1, 0, 0, -1)]
    [InlineData(1, 1, 1, 1)]
    [InlineData(8, 1, 2, 4)]
    [InlineData(12, 1, 3, 4)]
    [InlineData(13, 2, 1, 1)]
    [InlineData(20, 2, 1, 8)]
    [InlineData(21, 2, 2, 1)]
    [InlineData(80, 2, 5, 16)]
    [InlineData(81, 3, 1, 1)]
    [InlineData(160, 3, 5, 16)]
    [InlineData(10000, 126, 5, 16)]
    [InlineData(10001, 127, 1, 1)]
    [InlineData(100000, 1251, 5, 16)]
    public void Level_numbers_map_to_chapter_subchapter_and_relative_level(int level, int chapter, int subchapter, int relative) => Assert.Equal(
        (chapter, subchapter, relative),
        (LevelNumbering.GetChapterOfLevel(level), LevelNumbering.GetSubchapterOfLevel(level), LevelNumbering.GetRelativeLevel(level)));

    [Fact]
    public void Chapters_and_subchapters_follow_each_other_without_gaps()
    {
        // Holds the first level not yet covered. It grows only by the reported subchapter sizes,
        // so a gap or an overlap shows up at the next start.
        var next = 1;
        for (var chapter = 1; chapter <= 1251; chapter++)
        {
            Assert.Equal(next, LevelNumbering.GetInitialChapterLevel(chapter));
            for (var subchapter = 1; subchapter <= (chapter == 1 ? 3 : 5); subchapter++)
            {
                Assert.Equal(next, LevelNumbering.GetInitialSubchapterLevel(chapter, subchapter));
                Assert.Equal((chapter, subchapter, 1),
                    (LevelNumbering.GetChapterOfLevel(next), LevelNumbering.GetSubchapterOfLevel(next), LevelNumbering.GetRelativeLevel(next)));
                next += LevelNumbering.GetNumberOfLevels(chapter, subchapter);
                Assert.Equal(next - 1, LevelNumbering.GetFinalSubchapterLevel(chapter, subchapter));
            }
            Assert.Equal(next - 1, LevelNumbering.GetFinalChapterLevel(chapter));
            Assert.Equal(LevelNumbering.GetNumberOfLevels(chapter), next - LevelNumbering.GetInitialChapterLevel(chapter));
            Assert.True(LevelNumbering.IsLastChapterLevel(next - 1));
            Assert.False(LevelNumbering.IsLastChapterLevel(next));
        }
        Assert.Equal(LevelNumbering.MAX_LEVEL + 1, next);
        Assert.Equal(LevelNumbering.LastLevelWithOwnBoard, LevelNumbering.GetFinalChapterLevel(LevelNumbering.LastChapterWithOwnBoards));
    }

    /// <summary>
    /// Chapter 3 simply continues its pattern of 16 levels: subchapter 6 would start at 81 + 5 * 16
    /// = 161, which is the first level of chapter 4.
    /// </summary>
    [Fact]
    public void Nonexistent_subchapters_start_and_end_at_0_only_in_the_first_two_chapters()
    {
        Assert.Equal((0, 0), (LevelNumbering.GetInitialSubchapterLevel(2, 6), LevelNumbering.GetFinalSubchapterLevel(1, 4)));
        Assert.Equal((16, 161), (LevelNumbering.GetNumberOfLevels(2, 6), LevelNumbering.GetInitialSubchapterLevel(3, 6)));
    }

    /// <summary>
    /// The numbers are the progress before the win, the progress after it and the size of the
    /// subchapter. Level 20 is the eighth of 8, and level 21 starts a subchapter of 12.
    /// </summary>
    [Fact]
    public void A_win_advances_the_subchapter_progress_by_one_level() =>
        Assert.Equal([(0, 1, 8), (7, 8, 8), (0, 1, 12)], new[] { 13, 20, 21 }.Select(LevelNumbering.GetLevelProgress));

    /// <summary>
    /// Level 10001 takes the first entry, and levels beyond the end of the table keep the last one.
    /// Lower levels and an empty table give board 1.
    /// </summary>
    [Theory]
    [InlineData(10000, 1)]
    [InlineData(10001, 7)]
    [InlineData(10002, 9)]
    [InlineData(10003, 9)]
    public void Master_levels_reuse_the_boards_listed_in_their_table(int level, int board)
    {
        var table = new MasterLevels { levels = [new() { master_level = 7 }, new() { master_level = 9 }] };
        Assert.Equal((board, 1), (table.GetMasterLevel(level), new MasterLevels().GetMasterLevel(level)));
    }
}
