/*
 * Combines a pooled bolt, a pooled glow, a sound and one shared spark emitter into a strike.
 * ShowThunder starts the bolt, glow and sound at once, and the sparks follow after 0.3 seconds.
 * Bolts recycle themselves, whereas glows are recycled here.
 */
using System.Numerics;

namespace Morvane.Game;

/// <summary>Shows lightning that strikes objects on the board.</summary>
public sealed class ThunderAnimationController : Behaviour
{
    private const int BoltPointCount = 12, SparkCount = 13;
    private const float BoltSeconds = 0.4f, MaxNoiseValueX = 0.22f, MaxNoiseValueY = 0.12f;

    private ThunderPool _thundersPool = null!;
    private SpritePool _thunderGlowPool = null!;
    private Particles _thunderSparks = null!;

    protected override void OnCreated()
    {
        // The factory reads the field when it creates a bolt, not here. The field must be set by
        // then, or the bolt would get a null pool.
        _thundersPool = Object.AddChild("Thunders").Add(new ThunderPool(sceneObject => sceneObject.Add(new ThunderAnimation(_thundersPool))));
        _thunderGlowPool = Object.AddChild("Glows").Add(new SpritePool(AddGlow));
        _thunderSparks = Object.AddChild("Sparks").Add(new Particles { Settings = BoardEmissions.ThunderSparks, SortingLayer = "UI", SortingOrder = 31 });
    }

    private static SpriteView AddGlow(SceneObject sceneObject)
    {
        var glow = sceneObject.Add(new SpriteView { Size = new Vector2(2.6f), SortingLayer = "UI", SortingOrder = 29 });
        return glow.Show(Picture.glow);
    }

    public void ShowThunder(SceneObject target)
    {
        var position = target.Position;
        // Adding the camera's distance from Y = 0 means the bolt never starts below the view's
        // upper edge.
        var top = App.Camera.ViewBounds.Max.Y + MathF.Abs(App.Camera.Position.Y);
        _thundersPool.GetObject().ShowThunder(target, BoltSeconds, BoltPointCount, MaxNoiseValueX, MaxNoiseValueY, top);

        var glow = _thunderGlowPool.GetObject();
        glow.Object.Position = position + new Vector2(-0.0265f, 0.032f);
        glow.Color = Color.Clear;
        // Two loops of 0.2 seconds fade the glow in and out again. Together they last as long as
        // the 0.4 second delay before it is recycled, so change both together.
        glow.FadeTo(1, 0.2f).SetEase(Ease.OutCubic).SetLoops(2, LoopMode.YoYo);

        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_boosters_thunder_1 + App.Random.Range(0, 4));
        App.Tasks.RunDelayed(0.3f, () =>
        {
            // Move the emitter just before it is used, because another strike may have moved it in the meantime.
            _thunderSparks.Object.Position = position;
            _thunderSparks.Emit(SparkCount);
        }, Object);
        App.Tasks.RunDelayed(0.4f, () => _thunderGlowPool.RecycleObject(glow), Object);
    }
}
