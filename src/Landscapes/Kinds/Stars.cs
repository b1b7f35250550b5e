namespace Morvane.Landscapes;

/// <summary>Outer space, with planets and a comet above a landscape of craters.</summary>
internal sealed class Stars(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        Sky.Draw(Height, cloudCount: 0);
        var hue = GetRandomForChapter(0, 360);
        var planet = OklabColor.FromLch(0.72, 0.085, hue);
        var ring = OklabColor.FromLch(0.80, 0.07, hue + 50);
        var otherPlanet = OklabColor.FromLch(0.76, 0.08, hue + 150);
        DrawMilkyWay(Light.Horizon.Mix(OklabColor.FromLch(0.70, 0.09, hue + 20), 0.4));
        if (ChooseMotifIndex(2) == 0)
        {
            DrawPlanet(FlipX(GetRandom(760, 900)), GetRandom(640, 780), radius: GetRandom(170, 230), planet, ring);
            DrawPlanet(FlipX(GetRandom(180, 300)), GetRandom(1010, 1130), radius: GetRandom(44, 70), otherPlanet);
        }
        else
        {
            DrawPlanet(FlipX(GetRandom(960, 1120)), GetRandom(1180, 1300), radius: GetRandom(330, 410), otherPlanet);
            DrawPlanet(FlipX(GetRandom(300, 420)), GetRandom(760, 900), radius: GetRandom(70, 100), planet, ring);
        }
        DrawComet(FlipX(GetRandom(230, 420)), GetRandom(360, 560));

        var ground = Light.FarMountains.Lighten(0.10).Mix(planet, 0.22);
        for (var i = 0; i < 4; i++)
            DrawHillWithCraters(i, ground);
    }

    /// <summary>Paints the bright band of the galaxy across the sky.</summary>
    private void DrawMilkyWay(OklabColor color)
    {
        const double CentreY = 800;
        DrawRotated(-24 * LeftDirectionX, Width / 2, CentreY, () =>
        {
            for (var i = 0; i < ScaleCountToWidth(16); i++)
            {
                var x = -300 + i * 120 + GetRandom(-40, 40);
                var y = CentreY + GetRandom(-60, 60);
                DrawGlow(x, y, GetRandom(170, 330), color, opacity: GetRandom(0.16, 0.32), heightRatio: 0.62);
            }
            var smallStars = new Outline();
            for (var i = 0; i < ScaleCountToWidth(170); i++)
            {
                var x = GetRandom(-300, Width + 300);
                // The product of two random numbers puts most stars near the middle of the band.
                var y = CentreY + GetRandom(-150, 150) * GetRandom(0, 1);
                smallStars.AddEllipse(x, y, GetRandom(1.5, 4));
            }
            DrawShape(smallStars, LightColor, opacity: 0.6);
        });
    }

    /// <summary>Paints a planet with stripes.</summary>
    /// <param name="ring">Colour of the rings. Null for a planet without rings.</param>
    private void DrawPlanet(double x, double y, double radius, OklabColor color, OklabColor? ring = null)
    {
        var tiltDegrees = -18 * LeftDirectionX;
        DrawGlow(x, y, radius * 2.1, color, opacity: 0.35);
        // The upper half of the rings is behind the planet, and the lower half in front of it.
        if (ring is { } backColor)
            DrawRotated(tiltDegrees, x, y, () => DrawHalfOfRings(x, y, radius, top: y - radius * 2, bottom: y, backColor));
        DrawDisc(x, y, radius, Fill.Diagonal(1, 1, (0, color.Lighten(0.10)), (0.55, color), (1, color.Lighten(-0.16))));
        DrawClipped(new Outline().AddEllipse(x, y, radius), () => DrawRotated(tiltDegrees, x, y, () => DrawStripes(x, y, radius, color)));
        if (ring is { } frontColor)
            DrawRotated(tiltDegrees, x, y, () => DrawHalfOfRings(x, y, radius, top: y, bottom: y + radius * 2, frontColor));
    }

    private void DrawStripes(double x, double y, double planetRadius, OklabColor color)
    {
        foreach (var (top, height, lightness) in new[] { (-0.62, 0.16, 0.05), (-0.18, 0.22, -0.04), (0.28, 0.14, 0.05), (0.62, 0.2, -0.05) })
        {
            var stripeHeight = height * planetRadius;
            DrawBox(x - planetRadius * 1.2, y + top * planetRadius, planetRadius * 2.4, stripeHeight, color.Lighten(lightness),
                opacity: 0.45, cornerRadius: stripeHeight / 2);
        }
    }

    /// <summary>Paints the part of both rings that is between two y coordinates.</summary>
    private void DrawHalfOfRings(double x, double y, double planetRadius, double top, double bottom, OklabColor color)
    {
        var visiblePart = new Outline()
            .MoveTo(x - planetRadius * 3, top)
            .LineTo(x + planetRadius * 3, top)
            .LineTo(x + planetRadius * 3, bottom)
            .LineTo(x - planetRadius * 3, bottom)
            .Close();
        DrawClipped(visiblePart, () =>
        {
            var innerRing = new Outline().AddEllipse(x, y, planetRadius * 1.62, 0.24);
            DrawStroke(innerRing, color, width: planetRadius * 0.15, opacity: 0.85);
            var outerRing = new Outline().AddEllipse(x, y, planetRadius * 1.88, 0.24);
            DrawStroke(outerRing, color.Lighten(0.05), width: planetRadius * 0.09, opacity: 0.85);
        });
    }

    private void DrawComet(double x, double y) => DrawRotated(LeftDirectionX < 0 ? 28 : 152, x, y, () =>
    {
        var tail = Outline.Around(x, y, size: 1)
            .MoveTo(0, -13)
            .CurveTo((-200, -10), (-430, -34))
            .LineTo(-430, 24)
            .CurveTo((-200, 10), (0, 13))
            .Close();
        DrawShape(tail, Fill.Horizontal((0, Light.SkyMiddle), (1, LightColor)), opacity: 0.45);
        DrawGlow(x, y, radius: 90, LightColor, opacity: 0.7);
        DrawDisc(x, y, radius: 15, LightColor);
    });

    /// <param name="index">Index of the hill. 0 is the farthest one.</param>
    private void DrawHillWithCraters(int index, OklabColor ground)
    {
        int[] averageY = [1640, 1860, 2130, 2420];
        var hill = CreateWave(averageY[index], height: 60, waveCount: 0.9, tilt: (index % 2 == 1 ? LeftDirectionX : -LeftDirectionX) * 120);
        var color = Light.SkyMiddle.Mix(ground, 0.35 + 0.2 * index).Lighten(-0.02 * index);
        DrawHill(hill, color.Lighten(0.04), color.Lighten(-0.05), bottom: averageY[index] + 620, edgeLightness: 0.04);
        for (var i = 0; i < ScaleCountToWidth(7); i++)
        {
            var x = GetRandom(-20, Width + 20);
            var radius = GetRandom(26, 80) * (0.6 + 0.35 * index);
            var y = hill.GetYAt(x) + GetRandom(60, 210);
            DrawDisc(x, y, radius, color.Lighten(0.05), heightRatio: 0.30);
            DrawDisc(x, y + radius * 0.05, radius * 0.88, Fill.Vertical((0, color.Lighten(-0.09)), (1, color.Lighten(-0.01))), heightRatio: 0.25);
        }
    }
}
