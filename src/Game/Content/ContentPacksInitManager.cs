namespace Morvane.Game;

public static class ContentPacksInitManager
{
    /// <summary>Corrects the stored download status of all chapters. Their files may be missing, or come from another version of the game.</summary>
    public static IEnumerator<Wait> StartContentPacks()
    {
        MarkChapters();
        yield return Wait.Frame;
    }

    internal static void MarkChapters() =>
        ContentPacks.MarkChapters(chapter => MorvaneGame.App.Content.Has(ChapterPacks.NameOf(chapter)));
}
