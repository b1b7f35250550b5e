namespace Morvane.Game;

public static class ContentPacksInitManager
{
    /// <summary>Updates the stored download status of all chapters, because their files may be missing or outdated.</summary>
    public static IEnumerator<Wait> StartContentPacks()
    {
        UpdateChapterStatus();
        yield return Wait.NextFrame;
    }

    internal static void UpdateChapterStatus() =>
        ContentPacks.UpdateChapterStatuses(chapter => MorvaneGame.App.Content.IsPackUpToDate(ChapterPacks.GetPackName(chapter)));
}
