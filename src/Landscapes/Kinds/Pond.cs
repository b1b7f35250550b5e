namespace Morvane.Landscapes;

/// <summary>A pond, seen from above, with carp in the water and lily pads along the edges.</summary>
internal sealed class Pond : Landscape
{
    private readonly OklabColor _brightWaterColor, _deepWaterColor, _leafColor, _blossomColor;

    public Pond(Painting painting) : base(painting)
    {
        var hue = GetRandomForChapter(165, 215);
        _brightWaterColor = GetLitColor(0.84, 0.055, hue);
        _deepWaterColor = GetLitColor(0.74, 0.065, hue + 12);
        _leafColor = GetLitColor(0.745, 0.095, hue - 45).Mix(_brightWaterColor, 0.16);
        _blossomColor = GetLitColor(0.87, 0.075, GetRandomForChapter(-25, 15));
    }

    public override double OverlayOpacity => 0.22;

    public override void Draw()
    {
        DrawWater();
        DrawCarp();
        DrawLilyPadsAndLotuses();
    }

    /// <summary>Paints the water with dark spots on the ground, and with reflections of the light.</summary>
    private void DrawWater()
    {
        DrawBox(0, 0, Width, Height, Fill.Diagonal(0.6, 1, (0, _brightWaterColor.Lighten(0.03)), (0.5, _brightWaterColor), (1, _deepWaterColor)));
        DrawGlow(250, 500, radius: 1000, LightColor, opacity: Light.HasDarkSky ? 0.2 : 0.5, heightRatio: 1.3);
        for (var i = 0; i < ScaleCountToWidth(26); i++)
        {
            var y = GetRandom(0, Height);
            var spot = CreateBlob(GetRandom(0, Width), y, GetRandom(40, 130), cornerCount: 7, heightRatio: 0.7);
            DrawShape(spot, _brightWaterColor.Mix(_deepWaterColor, y / Height).Lighten(-0.025), opacity: 0.38);
        }
        for (var i = 0; i < ScaleCountToWidth(13); i++)
        {
            var reflection = CreateBlob(GetRandom(0, Width), GetRandom(0, Height), GetRandom(130, 330), cornerCount: 8, heightRatio: 0.62);
            DrawStroke(reflection, LightColor, width: GetRandom(4, 10), opacity: 0.16);
        }
    }

    /// <summary>Creates an irregular round shape.</summary>
    private Outline CreateBlob(double x, double y, double radius, int cornerCount, double heightRatio)
    {
        var corners = new Point[cornerCount];
        for (var i = 0; i < cornerCount; i++)
        {
            var (sin, cos) = Math.SinCos(Math.Tau * i / cornerCount);
            corners[i] = new Point(x + cos * radius * GetRandom(0.8, 1.1), y + sin * radius * heightRatio * GetRandom(0.8, 1.1));
        }
        return new Outline().AddClosedCurve(corners);
    }

    private void DrawCarp()
    {
        var orange = GetLitColor(0.78, 0.12, GetRandom(35, 60));
        var white = GetLitColor(0.96, 0.02, 80);
        var yellow = GetLitColor(0.86, 0.09, 75);
        for (var i = 0; i < ScaleCountToWidth(5); i++)
        {
            var x = GetRandom(180, Width - 180);
            var y = 420 + i * 430 + GetRandom(-120, 120);
            var degrees = GetRandom(0, 360);
            var size = GetRandom(1.2, 1.9);
            switch (i % 3)
            {
                case 0:
                    DrawFish(x, y, size, degrees, orange, spots: null);
                    break;
                case 1:
                    DrawFish(x, y, size, degrees, white, spots: orange);
                    break;
                default:
                    DrawFish(x, y, size, degrees, yellow, spots: yellow.Lighten(-0.08));
                    break;
            }
        }
    }

    /// <summary>Paints a carp with its shadow on the ground. Its colours are mixed with the colour of the water.</summary>
    private void DrawFish(double x, double y, double size, double degrees, OklabColor color, OklabColor? spots)
    {
        var shadow = RecordPicture(() => DrawShape(AddFins(CreateBody()), _deepWaterColor.Lighten(-0.10), opacity: 0.28));
        DrawPicture(shadow, x + 22, y + 46, size, degrees);
        var fish = RecordPicture(() =>
        {
            DrawShape(AddFins(new Outline()), color.Mix(_brightWaterColor, 0.6));
            DrawShape(CreateBody(), color.Mix(_brightWaterColor, 0.28));
            if (spots is { } spotColor)
                DrawShape(CreateSpots(), spotColor.Mix(_brightWaterColor, 0.28));
        });
        DrawPicture(fish, x, y, size, degrees);
    }

    /// <summary>Creates the outline of a carp's body. The fish swims upwards, and its centre is at the origin.</summary>
    private static Outline CreateBody() => new Outline()
        .MoveTo(0, -60)
        .CurveTo((20, -56), (24, -20), (18, 8))
        .CurveTo((14, 34), (5, 52), (0, 62))
        .CurveTo((-5, 52), (-14, 34), (-18, 8))
        .CurveTo((-24, -20), (-20, -56), (0, -60))
        .Close();

    /// <summary>Adds the right fin, the left fin and the tail.</summary>
    private static Outline AddFins(Outline outline) => outline
        .MoveTo(16, -18)
        .CurveTo((44, -8), (40, 14))
        .CurveTo((26, 6), (16, 2))
        .Close()
        .MoveTo(-16, -18)
        .CurveTo((-44, -8), (-40, 14))
        .CurveTo((-26, 6), (-16, 2))
        .Close()
        .MoveTo(0, 54)
        .CurveTo((22, 74), (18, 104))
        .CurveTo((6, 92), (0, 86))
        .CurveTo((-6, 92), (-18, 104))
        .CurveTo((-22, 74), (0, 54))
        .Close();

    private static Outline CreateSpots() => new Outline()
        .MoveTo(-8, -46)
        .CurveTo((10, -54), (14, -30))
        .CurveTo((4, -14), (-10, -22))
        .Close()
        .MoveTo(-12, 2)
        .CurveTo((8, -6), (14, 12))
        .CurveTo((4, 30), (-8, 24))
        .Close();

    private void DrawLilyPadsAndLotuses()
    {
        var pads = PlaceLilyPads();
        foreach (var pad in pads.OrderBy(pad => pad.Radius))
            DrawLilyPad(pad.Centre.X, pad.Centre.Y, pad.Radius, rotation: GetRandom(0, Math.Tau), _leafColor.Lighten(GetRandom(-0.03, 0.03)));
        // Up to six lotuses grow on the largest pads.
        var lotuses = new List<Point>();
        foreach (var pad in pads.OrderByDescending(pad => pad.Radius))
            if (lotuses.Count < 6 && HasSpaceForLotus(pad.Centre, lotuses))
            {
                lotuses.Add(pad.Centre);
                DrawLotus(pad.Centre.X + pad.Radius * 0.3, pad.Centre.Y - pad.Radius * 0.25, GetRandom(0.86, 1.2));
            }
    }

    /// <summary>Chooses places for many lily pads along the edges of the picture, and leaves the middle free.</summary>
    private List<(Point Centre, double Radius)> PlaceLilyPads()
    {
        var pads = new List<(Point Centre, double Radius)>();
        // Try many random places, and keep those that are near an edge and not covered by other pads.
        for (var i = 0; i < ScaleCountToWidth(900); i++)
        {
            var centre = new Point(GetRandom(-40, Width + 40), GetRandom(-40, Height + 40));
            var distanceFromEdge = GetRelativeDistanceFromEdge(centre);
            var radius = GetRandom(60, 150) * (1.08 - 0.5 * Math.Clamp(distanceFromEdge, 0, 1));
            var isFree = pads.TrueForAll(pad => centre.DistanceTo(pad.Centre) >= (radius + pad.Radius) * 0.86);
            if (distanceFromEdge <= 0.62 && isFree)
                pads.Add((centre, radius));
        }
        return pads;
    }

    /// <summary>Returns the distance from the nearest edge. 1 is where the free area in the middle begins. Its upper and lower ends are narrower.</summary>
    private double GetRelativeDistanceFromEdge(Point point)
    {
        var distanceFromSide = Math.Min(point.X, Width - point.X);
        if (point.Y is > 420 and < 2060)
            return distanceFromSide / 330;
        var distanceFromEnd = point.Y < 1300 ? point.Y : Height - point.Y;
        return Math.Min(distanceFromSide / 520, distanceFromEnd / 430);
    }

    private bool HasSpaceForLotus(Point point, List<Point> lotuses)
    {
        var isInsidePicture = point.X > 60 && point.X < Width - 60 && point.Y is > 60 and < Height - 60;
        var isAtTopOrBottomCentre = point.X > 230 && point.X < Width - 230 && point.Y is < 440 or > 2280;
        return isInsidePicture && !isAtTopOrBottomCentre && lotuses.TrueForAll(lotus => lotus.DistanceTo(point) > 420);
    }

    /// <summary>Paints a round leaf with a notch.</summary>
    /// <param name="rotation">Direction of the notch, in radians.</param>
    private void DrawLilyPad(double x, double y, double radius, double rotation, OklabColor color)
    {
        DrawShape(CreateLeaf(), _deepWaterColor.Lighten(-0.16), opacity: 0.28, offsetY: radius * 0.20);
        DrawShape(CreateLeaf(), color.Lighten(-0.05), offsetY: radius * 0.045);
        DrawShape(CreateLeaf(), Fill.Diagonal(0.7, 1, (0, color.Lighten(0.055)), (1, color.Lighten(-0.02))));
        var veins = new Outline();
        for (var i = 1; i < 10; i++)
        {
            var start = GetPoint(i / 10.0, distance: 0.12);
            var end = GetPoint(i / 10.0, distance: 0.84);
            veins.MoveTo(start).LineTo(end);
        }
        DrawStroke(veins, color.Lighten(0.075), width: Math.Max(2, radius * 0.018), opacity: 0.55);

        Outline CreateLeaf()
        {
            var rim = Enumerable.Range(0, 41).Select(i => GetPoint(i / 40.0, distance: 1));
            return new Outline().AddPolyline([new(x, y), .. rim]).Close();
        }

        // Goes around the leaf from one side of the notch to the other. A distance of 0 is the centre, and 1 the rim.
        Point GetPoint(double part, double distance)
        {
            const double HalfNotchAngle = 0.23;
            var (sin, cos) = Math.SinCos(rotation + HalfNotchAngle + part * (Math.Tau - 2 * HalfNotchAngle));
            return new Point(x + cos * radius * distance, y + sin * radius * distance * 0.92);
        }
    }

    /// <summary>Paints a lotus: three rings of petals, from the outer to the inner one.</summary>
    private void DrawLotus(double x, double y, double size)
    {
        var lotus = RecordPicture(() =>
        {
            DrawDisc(10, 26, radius: 92, _deepWaterColor.Lighten(-0.16), opacity: 0.22, heightRatio: 0.8);
            DrawRingOfPetals(9, firstDegrees: 8, length: 100, width: 30, _blossomColor.Lighten(-0.05));
            DrawRingOfPetals(8, firstDegrees: 30.5, length: 78, width: 27, _blossomColor);
            DrawRingOfPetals(6, firstDegrees: 68, length: 54, width: 22, _blossomColor.Lighten(0.045));
            DrawDisc(0, 0, radius: 20, GetLitColor(0.88, 0.12, 88), heightRatio: 0.9);
            DrawDisc(0, -2, radius: 11, GetLitColor(0.80, 0.12, 75), heightRatio: 0.9);
        });
        DrawPicture(lotus, x, y, size);
    }

    private void DrawRingOfPetals(int count, double firstDegrees, double length, double width, OklabColor color)
    {
        for (var i = 0; i < count; i++)
        {
            var degrees = firstDegrees + 360.0 * i / count;
            var petal = new Outline()
                .MoveTo(0, 0)
                .CurveTo((width, -length * 0.25), (width * 0.9, -length * 0.72), (0, -length))
                .CurveTo((-width * 0.9, -length * 0.72), (-width, -length * 0.25), (0, 0))
                .Close();
            var isOnLeftSide = degrees is > 180 and < 360;
            DrawRotated(degrees, 0, 0, () => DrawShape(petal, color.Lighten(isOnLeftSide ? 0.02 : -0.01)));
        }
    }
}
