/*
 * Checks the number of live particles over time, what happens to an effect when its object is
 * hidden, and where particles and lines are drawn. The first two only read the state of the
 * behaviour after running frames. The drawing tests render a picture of 100 × 100 pixels, in which
 * a unit is 10 pixels and the origin is in the middle, and look at single pixels.
 */
using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine.Tests;

public class ParticleTests
{
    [Fact]
    public void Particles_start_with_a_burst_and_die_out_after_a_stop()
    {
        using var app = TestApp.Start();
        var sparks = app.Scenes.Active!.AddObject("sparks")
            .Add(new Particles { Settings = new ParticleSettings { BurstCount = 5, ParticlesPerSecond = 30, Lifetime = 0.5f } });
        sparks.Play();
        Assert.Equal(5, sparks.Count);
        app.Run(0.4f);
        // 5 from the burst and 30 × 0.4 = 12 since then make 17. None has reached its lifetime of
        // 0.5 seconds yet.
        Assert.InRange(sparks.Count, 15, 18);
        sparks.Stop();
        app.Run(0.2f);
        // At 0.6 seconds, the burst and all particles older than 0.5 are gone, which leaves about
        // 9. The last ones, emitted at 0.4, end at 0.9, before the next check at 1.0.
        Assert.InRange(sparks.Count, 1, 12);
        app.Run(0.4f);
        Assert.Equal(0, sparks.Count);
        // Emit works without Play, also after a stop.
        sparks.Emit(3);
        Assert.Equal(3, sparks.Count);

        sparks.Settings = sparks.Settings with { PlaySeconds = 0.2f };
        sparks.Play();
        app.Run(0.3f);
        Assert.False(sparks.IsPlaying);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Only_lasting_effects_are_shown_again_with_their_object(bool continues)
    {
        using var app = TestApp.Start();
        var page = app.Scenes.Active!.AddObject("page");
        var sparks = page.AddChild("sparks").Add(new Particles
        {
            Settings = new ParticleSettings { BurstCount = 5, Lifetime = 10, ContinuesWhenShownAgain = continues },
        });
        // The lifetime of 10 seconds is never reached here, so particles can only vanish because
        // the page was hidden.
        var expected = continues ? (5, true) : (0, false);
        sparks.Play();
        HideAndShowPage();
        Assert.Equal(expected, (sparks.Count, sparks.IsPlaying));

        // An effect that was stopped doesn't come back with its page, even if it is a lasting one.
        sparks.Stop();
        HideAndShowPage();
        Assert.Equal(0, sparks.Count);

        // The effect starts while the page is inactive.
        HideAndShowPage(sparks.Play);
        Assert.Equal(expected, (sparks.Count, sparks.IsPlaying));

        void HideAndShowPage(Action? whileInactive = null)
        {
            page.Active = false;
            whileInactive?.Invoke();
            page.Active = true;
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Particles_move_in_their_direction_and_follow_the_emitter_unless_told_to_stay_behind(bool staysBehind)
    {
        using var app = TestApp.Start(100, 100);
        var emitter = app.Scenes.Active!.AddObject("emitter");
        emitter.LocalScale = new Vector2(2);
        var particles = emitter.Add(new Particles
        {
            Color = new Color(0, 1, 0),
            Settings = new ParticleSettings { Lifetime = 10, Direction = 90, Speed = 1, Size = 1, UsesWorldSpace = staysBehind },
        });
        particles.Emit(1);
        app.Run(1);
        // Moved only after the particle was emitted, as otherwise both cases would look the same.
        emitter.Position = new Vector2(3, 0);
        // One second at one unit per second, doubled by the scale: 20 pixels up, and 30 to the right if the particle follows the emitter.
        using var picture = SKBitmap.FromImage(app.RenderToImage());
        Assert.Equal(SKColors.Lime, picture.GetPixel(staysBehind ? 50 : 80, 30));
        Assert.Equal(SKColors.Black, picture.GetPixel(staysBehind ? 80 : 50, 30));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_line_runs_through_its_points_straight_or_in_curves(bool isSmooth)
    {
        using var app = TestApp.Start(100, 100);
        // The two middle points are at pixels (60, 30) and (60, 70), which the line must hit in
        // both modes. It is only 2 pixels wide, so a straight one hardly touches column 61 halfway
        // between them.
        app.Scenes.Active!.AddObject("line").Add(new Line { Points = [new(0, -4), new(1, -2), new(1, 2), new(0, 4)], Width = 0.2f, IsSmooth = isSmooth });
        using var picture = SKBitmap.FromImage(app.RenderToImage());
        Assert.All([30, 70], y => Assert.True(picture.GetPixel(60, y).Red > 200));
        // Between two points, the curve bulges outwards.
        Assert.Equal(isSmooth, picture.GetPixel(61, 50).Red > 100);
        // Limits the bulge: the curve must stay less than 7 pixels away from the straight line.
        Assert.Equal(SKColors.Black, picture.GetPixel(67, 50));
    }
}
