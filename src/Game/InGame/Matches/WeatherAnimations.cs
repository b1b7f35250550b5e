using System.Numerics;

namespace Morvane.Game;

/// <summary>Special animations of the weather: lightning and rain.</summary>
internal static class WeatherAnimations
{
    public static IEnumerator<Wait> C_StrikeLightning(MatchStage stage, float interval)
    {
        var darkness = stage.Container.AddRect("Darkness").Centred();
        darkness.Add(Layers.BehindAllTiles);
        darkness.AddBox(Theme.Ink.WithAlpha(0.25f)).Sized(6000, 6000).Centred().FadeTo(0, 0.2f).SetDelay(5 * interval);
        AudioManager.Instance?.PlayRandomThunderSound();
        foreach (var overlay in stage.TileOverlays)
        {
            yield return Wait.Seconds(interval);
            // Place the lower end of the bolt on the tile. In the picture, which is 240 by 560, that end is at (120, 540).
            var bolt = overlay.AddPicture(Picture.lightning).Sized(190, 443).Centred();
            bolt.Rect.LocalPosition = new Vector2(0, 206);
            bolt.FadeTo(0, 0.12f).SetDelay(0.06f);
            var sparks = overlay.AddPicture(Picture.lightning_spark).Sized(250, 250).Centred();
            sparks.Object.ScaleTo(1, 0.06f).From(0.6f);
            sparks.FadeTo(0, 0.14f).SetDelay(0.09f);
        }
        yield return Wait.Seconds(3 * interval);
    }

    public static IEnumerator<Wait> C_ShowRain(MatchStage stage, float delay)
    {
        AddRain(stage);
        // The drops splash on the upper edge of the queue bar.
        var barEdge = stage.Container.AddRect("Edge").Centred();
        barEdge.Add(Layers.BehindTilesInBar);
        barEdge.LocalPosition = new Vector2(0, QueueBarVisualController.Height / 2 + 6);
        barEdge.Add(new Particles { Settings = MatchEmissions.Splashes }).Play();
        yield return Wait.Seconds(delay);
        foreach (var overlay in stage.TileOverlays)
        {
            var splash = overlay.AddPicture(Picture.splash).Sized(190, 86).Centred();
            splash.Rect.LocalPosition = new Vector2(0, -24);
            splash.Object.ScaleTo(1, 0.2f).From(0.4f).SetEase(Ease.OutCubic);
            splash.FadeTo(0, 0.25f).SetDelay(0.15f);
        }
        yield return Wait.Seconds(0.1f);
    }

    /// <summary>Lets rain fall over the whole window, wherever the queue bar is.</summary>
    private static void AddRain(MatchStage stage)
    {
        const float DistanceAboveWindow = 170, MaxDistanceAboveBar = 560, MinCloudHeight = 120;
        var view = stage.App.Camera.ViewBounds;
        var window = new Box(stage.Container.WorldToLocal(view.Min), stage.Container.WorldToLocal(view.Max));
        var highestStart = window.Max.Y + DistanceAboveWindow;
        // If the queue bar is below the board, some drops must start inside the window. Otherwise, they would reach the bar after the splashes.
        var lowestStart = MathF.Min(highestStart, MaxDistanceAboveBar);
        var cloudHeight = highestStart - lowestStart + MinCloudHeight;

        var rain = stage.Container.AddRect("Rain").Centred();
        rain.Add(Layers.BehindAllTiles);
        rain.LocalPosition = new Vector2(window.Centre.X, (highestStart + lowestStart) / 2);
        rain.Add(new Particles { Settings = MatchEmissions.CreateRain(window.Size.X, cloudHeight) }).Play();
    }
}
