using Morvane.Game.Tests.Board;

namespace Morvane.Game.Tests.InGame;

public class QuestionMarkTilesTests : BoardTest
{
    private static int QuestionMarkCount => Tiles.Count(tile => tile.IsQuestionMarkTile);

    private static void DrawQuestionMarks(int level)
    {
        Progress.LastAvailableLevel = level;
        Progress.CurrentlyPlayingLevel = level;
        for (var i = 0; i < 200; i++)
            QuestionMarkTiles.RaffleCurrentlyPlayingLevel(Gameplay.currentLevel);
    }

    [Fact]
    public void A_level_keeps_its_question_marks_until_their_tiles_are_taken()
    {
        Pilot.App.Preferences.Set("question_mark_tiles", "B");
        LayTiles("ABCDEFABCDEF");
        DrawQuestionMarks(39);
        LayTiles("ABCDEFABCDEF");
        Assert.Equal(0, QuestionMarkCount);
        DrawQuestionMarks(40);
        LayTiles("ABCDEFABCDEF");
        Assert.Equal(5, QuestionMarkCount);

        TapTiles(Tiles.Find(tile => tile.IsQuestionMarkTile)!.IndexOnBoard);
        LayTiles("ABCDEFABCDEF");
        Assert.Equal(4, QuestionMarkCount);
        UseBooster(Rules.E_BoosterName.shuffle);
        Pilot.Wait(1.5f);
        Assert.Equal(4, QuestionMarkCount);
        DrawQuestionMarks(42);
        LayTiles("ABCDEFABCDEF");
        Assert.Equal(0, QuestionMarkCount);
    }

    [Fact]
    public void Question_marks_are_removed_when_another_account_is_recovered()
    {
        Pilot.App.Preferences.Set("question_mark_tiles", "B");
        LayTiles("ABCDEFABCDEF");
        DrawQuestionMarks(40);
        DataManager.Instance.AccountRecovered("88", "new-token");
        LayTiles("ABCDEFABCDEF");
        Assert.Equal(0, QuestionMarkCount);
    }

    [Theory]
    [InlineData("")]
    [InlineData("{\"lastLevel")]
    [InlineData("[1]")]
    public void After_a_damaged_file_new_question_marks_can_still_be_drawn(string file)
    {
        SaveLoadManager.SaveFile(file, QuestionMarkTilesSO.QUESTION_MARK_TILES_LEVELS_REGISTRY_FILE_NAME, "Data");
        Pilot.App.Preferences.Set("question_mark_tiles", "B");
        LayTiles("ABCDEFABCDEF");
        Assert.Equal(0, QuestionMarkCount);
        DrawQuestionMarks(40);
        LayTiles("ABCDEFABCDEF");
        Assert.Equal(5, QuestionMarkCount);
    }
}
