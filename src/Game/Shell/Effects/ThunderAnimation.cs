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
        Run(Strike());

        IEnumerator<Wait> Strike()
        {
            var start = new Vector2(target.Position.X, startingPointY);
            var delta = target.Position - start;
            var forward = delta.Length() > 1e-5f ? Vector2.Normalize(delta) : Vector2.Zero;
            var aside = new Vector2(-forward.Y, forward.X);
            var points = new Vector2[numberOfPoints + 1];
            for (; duration > 0; duration -= FlickerIntervalSeconds)
            {
                for (var i = 0; i < numberOfPoints; i++)
                    points[i] = start + delta * i / numberOfPoints + forward * GetNoise(maxNoiseValueY) + aside * GetNoise(maxNoiseValueX);
                points[^1] = target.Position;
                _line.SetPoints(points);
                yield return Wait.Seconds(FlickerIntervalSeconds);
            }
            _line.SetPoints([]);
            pool.RecycleObject(this);
        }
    }

    private float GetNoise(float max) => App.Random.Range(-max, max);
}

public sealed class ThunderPool(Func<SceneObject, ThunderAnimation> factory) : GenericPool<ThunderAnimation>(factory);
