using System.Numerics;

namespace Morvane.Game;

/// <summary>A lightning bolt that strikes a target from above, and keeps changing its shape.</summary>
public sealed class ThunderAnimation(ThunderPool pool) : Behaviour
{
    private const float Flicker = 0.05f;

    private Line _line = null!;

    protected override void OnCreated() => _line = Object.Add(new Line
    {
        Width = 0.07f, Layer = "UI", Order = 30, Shadow = new Shadow(Color.Hex("#4FC3FF"), Vector2.Zero, 0.09f),
    });

    public void ShowThunder(SceneObject target, float duration, int numberOfPoints, float maxNoiseValueX, float maxNoiseValueY,
        float startingPointY)
    {
        Run(Strike());

        IEnumerator<Wait> Strike()
        {
            var start = new Vector2(target.Position.X, startingPointY);
            var way = target.Position - start;
            var forward = way.Length() > 1e-5f ? Vector2.Normalize(way) : Vector2.Zero;
            var aside = new Vector2(-forward.Y, forward.X);
            var points = new Vector2[numberOfPoints + 1];
            for (; duration > 0; duration -= Flicker)
            {
                for (var i = 0; i < numberOfPoints; i++)
                    points[i] = start + way * i / numberOfPoints + forward * Noise(maxNoiseValueY) + aside * Noise(maxNoiseValueX);
                points[^1] = target.Position;
                _line.SetPoints(points);
                yield return Wait.Seconds(Flicker);
            }
            _line.SetPoints([]);
            pool.RecycleObject(this);
        }
    }

    private float Noise(float most) => App.Random.Range(-most, most);
}

public sealed class ThunderPool(Func<SceneObject, ThunderAnimation> template) : GenericPool<ThunderAnimation>(template);
