using System.Numerics;

namespace Morvane.Game;

/// <summary>Two stars that fly towards each other. Where they meet, they vanish in a burst of sparks.</summary>
internal sealed class CollidingStars
{
    private readonly List<Image> _stars = [];
    private readonly Particles _sparks;

    public CollidingStars(UIRect parent)
    {
        foreach (var side in (float[])[-1, 1])
        {
            var star = parent.AddPicture(Picture.star_trail).Centred();
            star.Object.LocalScale = new Vector2(-side, 1);
            _stars.Add(star);
        }
        _sparks = parent.AddRect("Sparks").Centred().Add(new Particles { Settings = PraiseEmissions.CollidingStarSparks });
    }

    /// <param name="startDistance">Distance of each star from the centre when the flight begins.</param>
    /// <param name="seconds">Duration of the flight.</param>
    /// <param name="fadeInSeconds">Seconds in which the stars appear; 0 if they are visible from the start.</param>
    public IEnumerator<Wait> C_Collide(float startDistance, float seconds, Ease ease, float fadeInSeconds = 0)
    {
        _sparks.App.Tweens.Kill(_sparks);
        foreach (var (i, star) in _stars.Index())
        {
            star.Object.Active = true;
            star.Rect.LocalPosition = new Vector2(i == 0 ? -startDistance : startDistance, 0);
            star.Object.MoveXTo(0, seconds).SetEase(ease).SetTarget(_sparks);
            if (fadeInSeconds > 0)
                star.FadeTo(1, fadeInSeconds).From(0).SetTarget(_sparks);
        }
        yield return Wait.Seconds(seconds);
        _stars.ForEach(static star => star.Object.Active = false);
        _sparks.Play();
    }
}
