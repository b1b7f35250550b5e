namespace Morvane.Landscapes;

internal abstract partial class LandscapeView
{
    /// <summary>All kinds of views by name. CardHue is the hue of a chapter's card if the chapter's first subchapter has this kind of view.</summary>
    public static readonly Dictionary<string, (Func<LandscapeView> Create, double CardHue)> KindsByName = new()
    {
        ["Autumn"] = (() => new Autumn(), 62),
        ["Bamboo"] = (() => new Bamboo(), 160),
        ["Beach"] = (() => new Beach(), 200),
        ["BlackBeach"] = (() => new Beach(sandLightness: 0.58), 290),
        ["Blossom"] = (() => new Blossom(), 2),
        ["Canyon"] = (() => new Canyon(), 42),
        ["City"] = (() => new City(), 78),
        ["Cliffs"] = (() => new Cliffs(), 225),
        ["Clouds"] = (() => new Clouds(), 340),
        ["Dunes"] = (() => new Dunes(), 70),
        ["Falls"] = (() => new Falls(), 178),
        ["Forest"] = (() => new Forest(), 150),
        ["Ice"] = (() => new Ice(), 230),
        ["Isles"] = (() => new Isles(), 195),
        ["Lake"] = (() => new Lake(), 240),
        ["Lanterns"] = (() => new Lanterns(), 275),
        ["Lavender"] = (() => new Field(0.755, 0.075, 304), 305),
        ["Marsh"] = (() => new Marsh(), 110),
        ["Meadow"] = (() => new Meadow(), 135),
        ["Paddies"] = (() => new Paddies(), 145),
        ["Pond"] = (() => new Pond(), 215),
        ["Reef"] = (() => new Reef(), 205),
        ["Savanna"] = (() => new Savanna(), 90),
        ["Snow"] = (() => new Snow(), 250),
        ["Stars"] = (() => new Stars(), 295),
        ["Sunflowers"] = (() => new Field(0.86, 0.125, 90), 92),
        ["Tea"] = (() => new Tea(), 130),
        ["Tulips"] = (() => new Field(0.78, 0.105, 18), 15),
        ["Village"] = (() => new Village(), 30),
    };
}
