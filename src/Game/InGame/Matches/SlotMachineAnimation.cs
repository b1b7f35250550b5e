using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Special animation for cherries: the tiles become the reels of a slot machine, which stop one after the other.</summary>
internal static class SlotMachineAnimation
{
    /// <summary>Seconds until each reel stops.</summary>
    private static readonly float[] _reelSpinSeconds = [0.65f, 0.85f, 1.1f];

    /// <summary>Tile types whose icons pass by on the reels, before each reel stops at a cherry.</summary>
    private static readonly E_TileType[] _slotMachineTileTypes = [E_TileType.banana, E_TileType.bell, E_TileType.hot_air_balloon, E_TileType.rose];

    public static IEnumerator<Wait> C_SpinReels(MatchStage stage, float delay)
    {
        yield return Wait.Seconds(delay);
        foreach (var (i, tile) in stage.Tiles.Index())
        {
            tile.iconSprite.Enabled = false;
            var firstPicture = stage.App.Random.Range(0, _slotMachineTileTypes.Length);
            var reel = new SlotMachineReel(duration: _reelSpinSeconds[i], pictureCount: 6 + 2 * i, firstPicture);
            stage.TileOverlays[i].AddRect("Reel").Centred().Add(reel);
        }
        var previousDuration = 0f;
        foreach (var (i, tile) in stage.Tiles.Index())
        {
            yield return Wait.Seconds(_reelSpinSeconds[i] - previousDuration);
            previousDuration = _reelSpinSeconds[i];
            tile.iconSprite.Enabled = true;
            var ring = stage.TileOverlays[i].AddPicture(Picture.light_ring).Sized(200, 200).Centred();
            ring.Object.ScaleTo(1, 0.15f).From(0.7f).SetEase(Ease.OutBack);
            ring.FadeTo(0, 0.2f).SetDelay(0.1f);
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_coin_hit_ui);
        }
        stage.EmitParticles(MatchEmissions.WinningStars, 8);
        yield return Wait.Seconds(0.2f);
    }

    /// <summary>Reel of the slot machine. Its pictures move down behind a frame, and slow down until they stop at a cherry.</summary>
    /// <param name="pictureCount">Number of pictures that pass by before the cherry.</param>
    /// <param name="firstPicture">Index of the first picture in <see cref="_slotMachineTileTypes"/>.</param>
    private sealed class SlotMachineReel(float duration, int pictureCount, int firstPicture) : Behaviour
    {
        private const float PictureSpacing = 116;

        /// <summary>The two pictures that are visible at the same time while they pass.</summary>
        private readonly List<Image> _images = [];

        protected override void OnCreated()
        {
            var window = Rect.AddRect("Window").Sized(112, 112).Centred();
            window.LocalPosition = new Vector2(0, 10);
            window.Add(new Mask { CornerRadius = 18 });
            for (var i = 0; i < 2; i++)
                _images.Add(window.AddImage(null).Sized(MatchStage.IconSize.X, MatchStage.IconSize.Y).Centred());
            Rect.AddPicture(Picture.roulette_frame).Sized(127, 140).Centred();
            App.Tweens.AnimateValue(0, pictureCount, duration, ShowPictures).SetEase(Ease.OutQuad).SetTarget(this).OnComplete(Object.Destroy);
        }

        /// <param name="passedPictureCount">Number of pictures that have passed, including the fraction of the picture that is passing now.</param>
        private void ShowPictures(float passedPictureCount)
        {
            var speed = 1 - passedPictureCount / pictureCount;
            foreach (var (i, image) in _images.Index())
            {
                var number = (int)passedPictureCount + i;
                image.Sprite = StonesLocaldatabase.GetTileIcon(GetTileType(number));
                image.Rect.LocalPosition = new Vector2(0, (number - passedPictureCount) * PictureSpacing);
                image.Object.LocalScale = new Vector2(1 - 0.12f * speed, 1 + 0.7f * speed);
                image.Color = Color.White.WithAlpha(1 - 0.35f * speed);
            }
        }

        private E_TileType GetTileType(int pictureNumber) =>
            pictureNumber >= pictureCount ? E_TileType.cherry : _slotMachineTileTypes[(firstPicture + pictureNumber) % _slotMachineTileTypes.Length];
    }
}
