/*
 * Draws a jagged line from a given height down to a target and gives it new noise at each flicker
 * until the duration is over. ShowThunder starts a task that works out the bolt's axes once, moves
 * the points along and across them, and finally returns the object to its pool.
 */
using System.Numerics;

namespace Morvane.Game;

/// <summary>A lightning bolt that strikes a target from above. Its shape flickers.</summary>
public sealed class ThunderAnimation(ThunderPool pool) : Behaviour
{
    private const float FlickerIntervalSeconds = 0.05f;

    private Line _line = null!;

    protected override void OnCreated() => _line = Object.Add(new Line
    {
        Width = 0.07f, SortingLayer = "UI", SortingOrder = 30, Shadow = new Shadow(Color.FromHex("#4FC3FF"), Vector2.Zero, 0.09f),
    });

    public void ShowThunder(SceneObject target, float duration, int numberOfPoints, float maxNoiseValueX, float maxNoiseValueY,
        float startingPointY)
    {
        Run(C_Strike());

        IEnumerator<Wait> C_Strike()
        {
            // The line needs local points: its parent, the board, is moved and scaled to fit the window.
            var start = Object.WorldToLocal(new Vector2(target.Position.X, startingPointY));
            var bolt = Object.WorldToLocal(target.Position) - start;
            // Normalizing a vector of zero length would give NaN. With a zero axis, the noise
            // simply has no effect.
            var along = bolt.Length() > 1e-5f ? Vector2.Normalize(bolt) : Vector2.Zero;
            var across = new Vector2(-along.Y, along.X);
            var points = new Vector2[numberOfPoints + 1];
            for (var secondsLeft = duration; secondsLeft > 0; secondsLeft -= FlickerIntervalSeconds)
            {
                for (var i = 0; i < numberOfPoints; i++)
                {
                    var pointOnStraightLine = start + bolt * i / numberOfPoints;
                    var noiseAlong = GetNoise(maxNoiseValueY);
                    var noiseAcross = GetNoise(maxNoiseValueX);
                    points[i] = pointOnStraightLine + along * noiseAlong + across * noiseAcross;
                }
                // The tip gets no noise and is read again at each flicker, so it stays on a moving
                // target. The other points keep to the line measured at the start.
                points[^1] = Object.WorldToLocal(target.Position);
                _line.SetPoints(points);
                yield return Wait.Seconds(FlickerIntervalSeconds);
            }
            // Empty the line before recycling, so that the next user of this object doesn't start
            // with the old bolt.
            _line.SetPoints([]);
            pool.RecycleObject(this);
        }
    }

    private float GetNoise(float max) => App.Random.Range(-max, max);
}

public sealed class ThunderPool(Func<SceneObject, ThunderAnimation> factory) : GenericPool<ThunderAnimation>(factory);
