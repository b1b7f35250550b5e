namespace Morvane.Landscapes;

/// <summary>A kind of landscape that a subchapter can show.</summary>
/// <param name="Create">Creates the landscape, ready to be painted.</param>
/// <param name="CardHue">Hue of a chapter's card if the chapter's first subchapter has this kind of landscape.</param>
internal sealed record LandscapeKind(Func<Painting, Landscape> Create, double CardHue)
{
    /// <summary>All kinds, by the names that <see cref="ChapterScenery"/> uses.</summary>
    public static IReadOnlyDictionary<string, LandscapeKind> ByName { get; } = new Dictionary<string, LandscapeKind>
    {
        ["Autumn"] = new(painting => new Autumn(painting), CardHue: 62),
        ["Bamboo"] = new(painting => new Bamboo(painting), CardHue: 160),
        ["Beach"] = new(painting => new Beach(painting), CardHue: 200),
        ["BlackBeach"] = new(painting => new Beach(painting, sandLightness: 0.58), CardHue: 290),
        ["Blossom"] = new(painting => new Blossom(painting), CardHue: 2),
        ["Canyon"] = new(painting => new Canyon(painting), CardHue: 42),
        ["City"] = new(painting => new City(painting), CardHue: 78),
        ["Cliffs"] = new(painting => new Cliffs(painting), CardHue: 225),
        ["Clouds"] = new(painting => new Clouds(painting), CardHue: 340),
        ["Dunes"] = new(painting => new Dunes(painting), CardHue: 70),
        ["Falls"] = new(painting => new Falls(painting), CardHue: 178),
        ["Flamingos"] = new(painting => new Marsh(painting, Marsh.Motif.Flamingos), CardHue: 110),
        ["Forest"] = new(painting => new Forest(painting), CardHue: 150),
        ["Heron"] = new(painting => new Marsh(painting, Marsh.Motif.Heron), CardHue: 110),
        ["Ice"] = new(painting => new Ice(painting), CardHue: 230),
        ["Isles"] = new(painting => new Isles(painting), CardHue: 195),
        ["Lake"] = new(painting => new Lake(painting), CardHue: 240),
        ["Lanterns"] = new(painting => new Lanterns(painting), CardHue: 275),
        ["Lavender"] = new(painting => new Field(painting, lightness: 0.755, chroma: 0.075, hue: 304), CardHue: 305),
        ["Lilies"] = new(painting => new Marsh(painting, Marsh.Motif.Lilies), CardHue: 110),
        ["Marsh"] = new(painting => new Marsh(painting), CardHue: 110),
        ["Meadow"] = new(painting => new Meadow(painting), CardHue: 135),
        ["Paddies"] = new(painting => new Paddies(painting), CardHue: 145),
        ["Pond"] = new(painting => new Pond(painting), CardHue: 215),
        ["Reef"] = new(painting => new Reef(painting), CardHue: 205),
        ["Savanna"] = new(painting => new Savanna(painting), CardHue: 90),
        ["Snow"] = new(painting => new Snow(painting), CardHue: 250),
        ["Stars"] = new(painting => new Stars(painting), CardHue: 295),
        ["Sunflowers"] = new(painting => new Field(painting, lightness: 0.86, chroma: 0.125, hue: 90), CardHue: 92),
        ["Tea"] = new(painting => new Tea(painting), CardHue: 130),
        ["Tulips"] = new(painting => new Field(painting, lightness: 0.78, chroma: 0.105, hue: 18), CardHue: 15),
        ["Village"] = new(painting => new Village(painting), CardHue: 30),
        ["Windmill"] = new(painting => new Meadow(painting, Meadow.Motif.Windmill), CardHue: 135),
    };
}
