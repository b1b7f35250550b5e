using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Special animations of the tiles themselves: bells ring, flames burn, balloons fly away.</summary>
internal static class TileAnimations
{
    public static IEnumerator<Wait> C_RingBells(MatchStage stage)
    {
        const float SwingDuration = 0.08f;
        foreach (var (i, tile) in stage.Tiles.Index())
        {
            var bell = tile.animableTile.spritesGroupTransform;
            stage.App.Tweens.CreateSequence().SetTarget(bell)
                .Append(bell.RotateTo(14, SwingDuration / 2))
                .Append(bell.RotateTo(-14, SwingDuration))
                .Append(bell.RotateTo(14, SwingDuration))
                .Append(bell.RotateTo(0, SwingDuration / 2));
            var ring = stage.TileOverlays[i].AddPicture(Picture.light_ring).Sized(200, 200).Centred();
            ring.Object.ScaleTo(1.7f, 0.4f).From(0.6f).SetEase(Ease.OutCubic);
            ring.FadeTo(0, 0.4f).SetEase(Ease.InQuad);
        }
        yield return Wait.Seconds(0.1f);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_bell_tones);
        for (var wave = 0; wave < 2; wave++)
        {
            stage.EmitParticles(MatchEmissions.MusicNotes, 3);
            yield return Wait.Seconds(0.1f);
        }
    }

    public static IEnumerator<Wait> C_BurnTiles(MatchStage stage, float delay)
    {
        const float BurnDuration = 0.5f, RestDuration = 0.25f, CrumbleDuration = 0.2f;
        yield return Wait.Seconds(delay);
        List<Image> burntImages = [];
        foreach (var overlay in stage.TileOverlays)
        {
            var glow = overlay.AddPicture(Picture.glow).Sized(330, 330).Centred();
            glow.Color = Color.FromHex("#FF9A3C");
            glow.FadeTo(0, BurnDuration + RestDuration).SetEase(Ease.InQuad);
            var burntImage = overlay.AddPicture(Picture.burnt_stone).Sized(127, 140).Centred();
            burntImage.FadeTo(1, BurnDuration).From(0);
            burntImages.Add(burntImage);
            AddFlames(overlay);
        }
        stage.EmitParticles(MatchEmissions.Embers, 10);
        yield return Wait.Seconds(BurnDuration);
        foreach (var tile in stage.Tiles)
            tile.spritesContainer.Active = false;
        yield return Wait.Seconds(RestDuration);
        stage.EmitParticles(MatchEmissions.Ash, 12);
        burntImages.ForEach(static image => image.FadeTo(0, CrumbleDuration));
    }

    private static void AddFlames(UIRect overlay)
    {
        for (var i = 0; i < 4; i++)
        {
            var flame = overlay.AddPicture(Picture.fire).Sized(62, 79).Centred();
            flame.Rect.Pivot = new Vector2(0.5f, 0);
            flame.Rect.LocalPosition = new Vector2(34 * (i - 1.5f), -66);
            var isMirrored = i % 2 != 0;
            flame.Object.LocalScale = new Vector2(isMirrored ? -1 : 1, 0.3f);
            overlay.App.Tweens.CreateSequence().SetTarget(flame)
                .Append(flame.Object.ScaleYTo(1.25f, 0.25f))
                .Append(flame.Object.ScaleYTo(0.85f, 0.12f))
                .Append(flame.Object.ScaleYTo(1.1f, 0.13f))
                .Append(flame.Object.ScaleYTo(0, 0.35f));
        }
    }

    public static IEnumerator<Wait> C_FlyBalloonsAway(MatchStage stage, float delay)
    {
        yield return Wait.Seconds(delay);
        foreach (var (i, tile) in stage.Tiles.Index())
        {
            tile.spritesContainer.Active = false;
            FlyBalloonAway(stage, from: stage.TileOverlays[i].Position);
        }
    }

    /// <param name="from">Position of the tile, in world space.</param>
    private static void FlyBalloonAway(MatchStage stage, Vector2 from)
    {
        var balloon = stage.Container.AddImage(null).Centred();
        balloon.Object.Add(Layers.BehindTilesInBar);
        balloon.Sprite = StonesLocaldatabase.GetTileIcon(E_TileType.hot_air_balloon);
        balloon.Sized(MatchStage.IconSize.X, MatchStage.IconSize.Y).Object.Position = from;

        var random = stage.App.Random;
        var angle = random.Range(15f, 30);
        if (!random.Chance(0.5f))
            angle = -angle;
        var swingDuration = random.Range(0.5f, 1f);
        stage.App.Tweens.CreateSequence().SetTarget(balloon)
            .Append(balloon.Object.RotateTo(angle, swingDuration).SetEase(Ease.InOutSine))
            .Append(balloon.Object.RotateTo(-angle, 2 * swingDuration).SetEase(Ease.InOutSine))
            .Append(balloon.Object.RotateTo(angle, swingDuration).SetEase(Ease.InOutSine));

        balloon.FadeTo(0, 3).SetEase(Ease.InExpo);
        balloon.Object.ScaleTo(1.15f, 0.3f).From(1).SetEase(Ease.OutBack);
        var endY = balloon.Object.LocalPosition.Y + 3 * QueueBarVisualController.DesignUnitsPerBoardUnit;
        balloon.Object.MoveYTo(endY, random.Range(2.5f, 3f)).SetEase(Ease.InSine);
    }
}
