namespace Morvane.Game;

/// <summary>Window to choose the animation with which the tiles of a level appear.</summary>
public sealed class ChangeIntroAnimationScreenController() : ChangeOptionScreen<E_TileIntroAnimation>("intro_animation_upper",
    (E_TileIntroAnimation.TileRain, "intro_animation_rain"), (E_TileIntroAnimation.TileFade, "intro_animation_fade"))
{
    protected override E_TileIntroAnimation StoredValue { get => Settings.introAnimation; set => Settings.ChangeIntroAnimation(value); }
}
