using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>The pictures of chapters, for whoever shows one.</summary>
public sealed partial class ContentPacksManager
{
    private readonly Dictionary<int, Sprite> _gradients = [];

    /// <summary>Where a chapter has no picture, the one of the daily challenge stands in.</summary>
    public static void LoadBackgroundAsync(int chapter, int subchapter, SpriteVisual target) =>
        Show(Background.Of(chapter, subchapter), target);

    public static void LoadDailyChallengeBackgroundAsync(SpriteVisual target) => Show(Background.DailyChallenge, target);

    private static void Show(Background background, SpriteVisual target) =>
        (target.Object.Get<ShownBackground>() ?? target.Object.Add<ShownBackground>()).Address = background.Address;

    /// <summary>The same as a small picture, for as long as the target can be seen.</summary>
    public static void LoadThumbnailAsync(int chapter, int subchapter, Image target) =>
        (target.Object.Get<ShownThumbnail>() ?? target.Object.Add<ShownThumbnail>()).Show(Background.Of(chapter, subchapter).Address);

    /// <summary>The colours of a chapter's card, at once. None for chapters without pictures.</summary>
    public void LoadChapterGradientAsync(int chapter, Image image)
    {
        if (chapter is < 1 or > DataManager.MAX_GAME_CHAPTERS)
            image.Sprite = null;
        else if (_gradients.TryGetValue(chapter, out var known))
            image.Sprite = known;
        else
        {
            var name = $"{chapter}_Gradient";
            image.Sprite = _gradients[chapter] = Sprite.Of(name, Scenery.Paint(name));
        }
    }
}
