using Morvane.Landscapes;

namespace Morvane.Game;

// Loads level backgrounds, their thumbnails, and the gradients of chapter cards.
public sealed partial class ContentPacksManager
{
    private readonly Dictionary<int, Sprite> _chapterGradients = [];

    /// <summary>Shows a subchapter's background, or the background of the daily challenge if the chapter isn't installed.</summary>
    public static void LoadBackgroundAsync(int chapter, int subchapter, SpriteVisual target) =>
        Show(Background.Create(chapter, subchapter), target);

    public static void LoadDailyChallengeBackgroundAsync(SpriteVisual target) => Show(Background.DailyChallenge, target);

    private static void Show(Background background, SpriteVisual target)
    {
        var loader = target.Object.GetBehaviour<BackgroundLoader>() ?? target.Object.Add<BackgroundLoader>();
        loader.Address = background.Address;
    }

    /// <summary>Shows a thumbnail of a subchapter's background once it has loaded. The thumbnail is unloaded when the target is disabled.</summary>
    public static void ShowThumbnailWhenLoaded(int chapter, int subchapter, Image target)
    {
        var loader = target.Object.GetBehaviour<ThumbnailLoader>() ?? target.Object.Add<ThumbnailLoader>();
        loader.Show(Background.Create(chapter, subchapter).Address);
    }

    /// <summary>Shows the gradient of a chapter card. Chapters of master levels have none.</summary>
    public void LoadChapterGradientAsync(int chapter, Image image)
    {
        if (chapter is < 1 or > DataManager.MAX_GAME_CHAPTERS)
        {
            image.Sprite = null;
            return;
        }
        if (!_chapterGradients.TryGetValue(chapter, out var gradient))
        {
            var name = $"{chapter}_Gradient";
            gradient = Sprite.Create(name, Scenery.Paint(name));
            _chapterGradients[chapter] = gradient;
        }
        image.Sprite = gradient;
    }
}
