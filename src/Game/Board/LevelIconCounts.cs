using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Knows how many different icons each level has. The numbers are in a file of the game's content.</summary>
internal static class LevelIconCounts
{
    private const string FileName = "MinMaxTileTypes.json";

    /// <summary>Cached table of the file, and the app that has read it. Tests run several apps in one process.</summary>
    private static (App? App, MinMaxTileTypes Table) _minMaxTileTypes;

    public static int GetAmountOfDifferentIcon(int level, E_GameDifficulty difficulty)
    {
        var app = MorvaneGame.App;
        if (_minMaxTileTypes.App != app)
            _minMaxTileTypes = (app, ReadMinMaxTileTypes(app));
        return _minMaxTileTypes.Table.GetAmountOfDifferentIcon(MasterLevelTable.GetLevelWithSameBoard(level), difficulty);
    }

    /// <summary>Returns an empty table if the file is missing or damaged. The number of icons is then unlimited.</summary>
    private static MinMaxTileTypes ReadMinMaxTileTypes(App app)
    {
        var path = app.Content.FindFile(FileName);
        if (path is null)
            return new MinMaxTileTypes();
        return Json.TryRead<MinMaxTileTypes>(File.ReadAllText(path), out var table) ? table : new MinMaxTileTypes();
    }
}
