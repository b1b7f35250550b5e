using System.Globalization;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The art tile, a special tile that appears in some levels. Its picture changes every week.</summary>
public sealed class AIArtTilesSO
{
    /// <summary>First level that can have the art tile.</summary>
    private const int MinLevel = 13;
    private const float Probability = 0.1f;
    private const int DesignCount = 16;

    private Sprite? _aiArtSprite;

    /// <summary>Loads this week's picture. In development, the picture changes every hour.</summary>
    public void LoadAIArtTiles()
    {
        var hourOrWeek = GameManager.Instance.InDevelopment ? MorvaneGame.App.Clock.Now.Hour : GetCurrentWeekOfYear();
        var name = $"default_art_tile_{hourOrWeek % DesignCount + 1}";
        URLSpritesDatabase.Instance.GetSpriteAsync(name, $"Art_Tiles/NewDefaultDesign/{name}.png", GetAIArtSpriteSuccess, GetAIArtSpriteFail,
            pixelsPerUnit: 300);
    }

    internal void GetAIArtSpriteSuccess(Sprite sprite)
    {
        _aiArtSprite = sprite;
        Log.Debug("Loaded an art tile");
    }

    private static void GetAIArtSpriteFail() => Log.Debug("An art tile could not be loaded");

    /// <summary>Null until the picture is loaded, or if it can't be downloaded.</summary>
    public Sprite? GetAIArtSprite() => _aiArtSprite;

    /// <summary>
    /// Decides at random whether a level has the art tile. Only call this once per level, as the result can change with each call.
    /// </summary>
    public bool HasAIArtTiles()
    {
        if (Progress.LastAvailableLevel < MinLevel)
            return LogAndReturn(false, $"Last available level: {Progress.LastAvailableLevel}");
        if (_aiArtSprite is null)
            return LogAndReturn(false, "null Art Tile");
        if (Settings.selectedTileset != E_TilesetName.original)
            return LogAndReturn(false, "Tileset not original");
        if (GameManager.Instance.InDevelopment && ABTests.developersPanelSO.AlwaysArtTilesEnabled)
            return LogAndReturn(true, "Dev panel toggle enabled");
        var randomValue = MorvaneGame.App.Random.Fraction;
        return LogAndReturn(randomValue < Probability, string.Create(CultureInfo.InvariantCulture, $"RNG: {randomValue}"));
    }

    private static bool LogAndReturn(bool hasArtTile, string reason)
    {
        Log.Debug($"[AIArtTilesSO][HasAIArtTiles] {(hasArtTile ? "TRUE" : "FALSE")} - {reason}");
        return hasArtTile;
    }

    /// <summary>Number of the current week, according to the calendar rules of the user's language.</summary>
    public static int GetCurrentWeekOfYear()
    {
        var format = MorvaneGame.App.Device.Language.DateTimeFormat;
        return format.Calendar.GetWeekOfYear(MorvaneGame.App.Clock.Now, format.CalendarWeekRule, format.FirstDayOfWeek);
    }
}
