namespace Morvane.Game;

/// <summary>Window in which the player selects how the tiles appear when a level starts.</summary>
public sealed class ChangeIntroAnimationScreenController() : ChangeOptionScreen<E_TileIntroAnimation>("intro_animation_upper",
    (E_TileIntroAnimation.TileRain, "intro_animation_rain"), (E_TileIntroAnimation.TileFade, "intro_animation_fade"))
{
    protected override E_TileIntroAnimation StoredValue { get => Settings.introAnimation; set => Settings.ChangeIntroAnimation(value); }
}
