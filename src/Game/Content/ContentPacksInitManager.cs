namespace Morvane.Game;

public static class ContentPacksInitManager
{
    /// <summary>Corrects the stored download status of all chapters. Their files may be missing, or come from another version of the game.</summary>
    public static IEnumerator<Wait> StartContentPacks()
    {
        UpdateChapterStatus();
        yield return Wait.NextFrame;
    }

    internal static void UpdateChapterStatus() =>
        ContentPacks.UpdateChapterStatuses(chapter => MorvaneGame.App.Content.IsPackUpToDate(ChapterPacks.GetPackName(chapter)));
}
