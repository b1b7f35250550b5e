namespace Morvane.Game;

/// <summary>
/// Downloads content while the game starts: chapters, texts, tilesets and pictures. This is a part of the start sequence, so the log entries have the name
/// of <see cref="LoadingSceneManager"/>.
/// </summary>
internal static class StartDownloads
{
    /// <summary>Makes sure that the player's chapter can be played. If there is a connection, also updates all other content.</summary>
    public static IEnumerator<Wait> C_LoadContent()
    {
        yield return Wait.NextFrame;
        LoadingSceneManager.LogStep("Chapters");
        yield return Wait.For(ContentPacksManager.Instance.C_CheckIfPlayerHasCurrentChapterDLC());
        if (APIManager.IsConnected)
            yield return Wait.For(C_UpdateContent());
    }

    private static IEnumerator<Wait> C_UpdateContent()
    {
        Log.Debug("[LoadingSceneManager][C_LoadGameData] Updating Language File....");
        LocalizationManager.UpdateMobileGameLanguageFile();
        yield return Wait.NextFrame;
        LoadingSceneManager.LogStep("Tilesets");
        yield return Wait.For(ContentPacksManager.Instance.C_DownloadPurchasedTilesets());
        DownloadHolidayPicture();
        LoadingSceneManager.LogStep("Art tiles");
        AIArtTiles.LoadAIArtTiles();
        yield return Wait.NextFrame;
    }

    private static void DownloadHolidayPicture()
    {
        var season = GameManager.Instance.HolidaySeason;
        var pictures = URLSpritesDatabase.Instance;
        if (season == E_HolidaySeason.none || pictures.GetSprite($"{season}") is not null)
            return;
        pictures.LoadHolidaySprite($"{season}", onSuccess: null,
            onError: () => Log.Error($"[LoadingSceneManager][C_LoadGameData] Error getting sprite for holiday {season}"));
    }
}
