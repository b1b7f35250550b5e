namespace Morvane.Game;

public static class ContentPacksInitManager
{
    /// <summary>Looks which chapters are on this device, made by this version of the game: the marks are only a memory of it.</summary>
    public static IEnumerator<Wait> StartContentPacks()
    {
        MarkChapters();
        yield return Wait.Frame;
    }

    internal static void MarkChapters() =>
        ContentPacks.MarkChapters(chapter => MorvaneGame.App.Content.Has(ChapterPacks.NameOf(chapter)));
}
