/*
 * Turns a text table into the light, the landscape kinds and the random seed of each chapter. All
 * runs every line of the table through Parse once, when the type is initialised, and keeps the
 * finished list. Parse looks up the words in Light.ByName and LandscapeKind.ByName, so each name
 * in the table must be a key there. A line's position is its chapter number: All[0] holds chapter
 * 1, and inserting or moving a line renumbers the chapters after it, which also changes their
 * seeds.
 */
using Morvane.Base;

namespace Morvane.Landscapes;

/// <summary>Scenery of a chapter: the light of all its pictures, and the kind of landscape for each subchapter.</summary>
internal sealed record ChapterScenery(int Seed, Light Light, IReadOnlyList<LandscapeKind> Kinds)
{
    /// <summary>
    /// One line per chapter: the light, and the kind of landscape for each subchapter. The dash is followed by the name of the chapter, which the
    /// landscapes should suit. "+snow" covers the landscapes with snow. If a chapter has the same kind of landscape twice, the two pictures show different
    /// places.
    /// </summary>
    private const string ChapterTableText = """
        First        Tea Meadow Blossom                     - Morning Terrace
        Clear        Pond Lake Blossom Pond Isles           - Koi Pond
        Gold         Autumn Meadow Tea Autumn Blossom       - Maple Lawn
        Mint         Bamboo Pond Isles Bamboo Falls         - Bamboo Corner
        Peach        Tea Paddies Blossom Tea Lake           - Tea House
        Rose         Blossom Tea Meadow Blossom Pond        - Plum Orchard
        Mint         Falls Forest Pond Falls Bamboo         - Mossy Stones
        Lilac        Lanterns Blossom Isles Lanterns Tea    - Wind Chime Tree
        First        Forest Bamboo Meadow Forest Village    - Little Green Door
        Clear        Meadow Village Tea Meadow Lavender     - Clover Meadow
        Rose         Village Lavender Meadow Village Lake   - Sleepy Village
        Gold         Village Autumn Tulips Village Marsh    - Cobblestone Lane
        First        Windmill Tulips Village Meadow Lake    - Old Windmill
        Clear        Sunflowers Meadow Village Sunflowers Tea - Sunflower Fields
        Gold         Lavender Meadow Sunflowers Lavender Village - Honey Farm
        Mint         Meadow Cliffs Tea Meadow Village       - Kite Hill
        Clear        Marsh Meadow Forest Marsh Lake         - Willow Brook
        Peach        Isles Marsh Village Isles Lake         - Ferry Landing
        Night        Lanterns Isles Lake Lanterns Village   - Lantern Lake
        Gold         Marsh Lake Isles Marsh Paddies         - Reed Islands
        First        Heron Forest Lake Lilies Isles         - Heron Marsh
        Mint         Pond Marsh Falls Pond Meadow           - Dragonfly Creek
        Lilac        Lake Paddies Marsh Lake Lavender       - Slow River
        Clear        Village Falls Marsh Village Meadow     - Water Mill
        First        Falls Lake Forest Falls Marsh          - Otter Falls
        Rose         Isles Falls Bamboo Isles Lake          - Misty Gorge
        Gold         Falls Autumn Lake Falls Forest         - Salmon Rapids
        Clear        Lake Forest Meadow Lake Falls          - Pine Foothills
        Peach        Tea Isles Lake Tea Canyon              - Goat Trail
        Moon         Lake Falls Isles Lake Meadow           - Echo Valley
        Mint         Tea Meadow Lake Tea Village            - Shepherd Hut
        Gold         Isles Lake Canyon Isles Falls          - Eagle Ridge
        First        Canyon Isles Meadow Canyon Lake        - Balancing Rock
        Lilac        Ice Falls Isles Ice Lake               - Crystal Cave
        Dusk         Canyon Village Isles Canyon Lake       - Copper Mine
        Clear        Snow Lake Isles Snow Falls             - Windy Pass
        Rose         Meadow Tea Lake Meadow Falls           - Marmot Meadow
        Peach        Blossom Lake Tea Blossom Isles         - Bell Mountain
        Night        Lake Village Snow Lake Isles           - Sleeping Giant
        Gold         Clouds Lake Snow Clouds Isles          - Sunrise Peak
        Clear        Cliffs Meadow Beach Cliffs Village     - Chalk Cliffs
        Moon         Cliffs Village Beach Cliffs Isles      - Lighthouse Point
        First        Village Cliffs Beach Village Marsh     - Seagull Harbor
        Peach        Lake Beach Village Cliffs Marsh        - Boat House
        Mint         Beach Cliffs Marsh Beach Village       - Pebble Cove
        Rose         Beach Reef Cliffs Beach Marsh          - Tide Pools
        Gold         Beach Cliffs Village Beach Dunes       - Amber Beach
        Clear        Reef Beach Cliffs Reef Isles           - Coral Reef
        Moon         Reef Cliffs Beach Reef Marsh           - Sunken Ship
        Lilac        Cliffs Ice Beach Reef Cliffs           - Whale Bay
        First        Marsh Beach Forest Marsh Reef          - Mangrove Coast
        Dusk         Beach Cliffs Marsh Beach Village       - Driftwood Shore
        Gold         Dunes City Canyon Dunes Savanna        - Whispering Dunes
        Clear        City Dunes Marsh City Canyon           - Palm Oasis
        Peach        Dunes Canyon City Dunes Savanna        - Camel Road
        Rose         City Dunes Canyon City Village         - Spice Market
        First        Canyon Dunes City Canyon Savanna       - Red Canyon
        Lilac        Isles Canyon Dunes City Canyon         - Sandstone Pillars
        Gold         City Canyon Dunes City Savanna         - Clay City
        Peach        Dunes Savanna City Dunes Clouds        - Mirage Plain
        Clear        Canyon Savanna Dunes Canyon City       - Cactus Valley
        Rose         Canyon City Savanna Canyon Dunes       - Painted Rocks
        Mint         Lake Dunes Canyon Lake Savanna         - Salt Flats
        Gold         City Savanna Village City Dunes        - Fig Tree Village
        Clear        City Dunes Canyon City Savanna         - Blue Tile City
        Night        Dunes City Canyon Dunes Marsh          - Caravan Camp
        Gold         Savanna Canyon Marsh Savanna Dunes     - Lion Savanna
        First        Savanna Forest Dunes Savanna Village   - Baobab Trees
        Peach        Marsh Savanna Falls Marsh Canyon       - Elephant River
        Clear        Savanna Meadow Marsh Savanna Canyon    - Zebra Plains
        Dusk         Savanna Village City Savanna Lake      - Drum Village
        Rose         Flamingos Savanna Lake Lilies Beach    - Flamingo Lake
        Clear        Falls Savanna Forest Falls Marsh       - Rainbow Falls
        Mint         Forest Falls Bamboo Forest Marsh       - Fern Forest
        First        Bamboo Forest Falls Bamboo Beach       - Monkey Vines
        Rose         Forest Pond Falls Forest Isles         - Orchid Jungle
        Gold         Forest City Isles Forest Falls         - Forgotten Ruins
        Clear        Bamboo Clouds Forest Falls Bamboo      - Parrot Treetops
        Moon         Pond Marsh Forest Pond Falls           - Frog Swamp
        Night        Forest Lanterns Marsh Forest Meadow    - Firefly Woods
        Mint         Forest Meadow Falls Forest Pond        - Mushroom Hollow
        Dusk         Forest Village Meadow Forest Lake      - Owl Oak
        Gold         Meadow Forest Autumn Meadow Lake       - Deer Clearing
        First        Autumn Meadow Lake Autumn Forest       - Silver Birches
        Peach        Autumn Forest Village Autumn Tea       - Fox Den
        Mint         Forest Autumn Meadow Forest Marsh      - Hazel Thicket
        Gold         Autumn Lake Village Autumn Falls       - Autumn Woods
        First+snow   Snow Village Meadow Snow Forest        - First Snow
        Lilac+snow   Marsh Snow Lake Ice Village            - Frozen River
        Clear+snow   Forest Snow Lake Forest Ice            - Snowy Pines
        Rose+snow    Meadow Snow Village Meadow Tea         - Sled Hill
        Clear+snow   Ice Falls Snow Ice Isles               - Ice Cave
        Moon+snow    Snow Forest Lake Snow Ice              - Wolf Valley
        Peach+snow   Falls Snow Marsh Falls Village         - Steaming Springs
        Clear+snow   Ice Snow Lake Ice Falls                - Blue Glacier
        Gold+snow    Ice Cliffs Snow Ice Marsh              - Penguin Coast
        Night+snow   Snow Village Forest Snow Lake          - Winter Cabin
        Aurora+snow  Ice Snow Lake Village Ice              - Northern Lights
        Clear        Cliffs Beach Clouds Reef Cliffs        - Open Sea
        Gold         Beach Isles Cliffs Beach Clouds        - Hundredth Island
        First        Beach Reef Marsh Beach Isles           - Turtle Island
        Peach        Beach Cliffs Reef Beach Village        - Coconut Bay
        Dusk         BlackBeach Isles Cliffs BlackBeach Reef - Smoking Volcano
        Lilac        BlackBeach Cliffs Isles BlackBeach Marsh - Black Sand Cove
        Rose         Tulips Beach Blossom Tulips Tea        - Hibiscus Hill
        Mint         Reef Beach Isles Reef Marsh            - Pearl Lagoon
        Clear        Cliffs Reef Beach Cliffs Isles         - Dolphin Strait
        Gold         Lanterns Isles Marsh Lanterns Paddies  - Floating Market
        Peach        Marsh Paddies Beach Marsh Isles        - Stilt Houses
        Night        Cliffs Beach Isles Cliffs Reef         - Last Lighthouse
        Clear        Meadow Clouds Sunflowers Meadow Village - Balloon Field
        Rose         Clouds Isles Village Clouds Cliffs     - Cloud Harbor
        Lilac        Clouds Lake Marsh Clouds Forest        - Silver Rain
        Dusk         Lake Clouds Lavender Stars Clouds      - Evening Star
        Moon         Stars Clouds Lanterns Stars Lake       - Crescent Moon
        Night        Stars Dunes Canyon Stars Ice           - Moon Craters
        Dusk         Stars Village Clouds Stars City        - Comet Station
        Moon         Blossom Stars Meadow Blossom Clouds    - Star Orchard
        Aurora       Lake Stars Marsh Stars Clouds          - River of Stars
        Night        Stars Canyon Clouds Stars Isles        - Ringed Planet
        Moon         Clouds Stars Lake Village Stars        - Falling Stars
        Peach        Clouds Isles Blossom Clouds Lake       - Dawn Clouds
        Gold         Lavender Village Lake Autumn Meadow    - Long Way Home
        First        Tea Paddies Meadow Tea Lavender        - Familiar Hills
        Dusk         Village Lanterns Lake Village Forest   - Lit Windows
        Rose         Tea Meadow Blossom Pond Lanterns       - Evening Terrace
        """;

    /// <summary>All chapters in order.</summary>
    public static IReadOnlyList<ChapterScenery> All { get; } = [.. ChapterTableText.Split('\n').Select((line, index) => Parse(line, index + 1))];

    /// <summary>
    /// Reads one line of the table; chapter counts from 1. For example, chapter 88, "First+snow
    /// Snow Village Meadow Snow Forest - First Snow", gets seed 88, a variation of the light First
    /// with HasSnow set, and five kinds, of which the first and the fourth are the same. A line
    /// needs at least a light before the dash. A blank line would have no first word, and the
    /// exception would surface as a TypeInitializationException, which makes all chapters
    /// unavailable and not just this one.
    /// </summary>
    private static ChapterScenery Parse(string line, int chapter)
    {
        // Only the part before the first dash counts. The chapter's name after it is dropped,
        // along with a carriage return if the lines end in one. So the name of a light or a kind
        // can't contain a dash, whereas the name of a chapter can. Removing the empty entries
        // makes the padding between the columns irrelevant: "Clear        Pond Lake" becomes three
        // words, with the light in words[0] and the kinds from words[1] on. Only spaces separate
        // words, so tabs can't be used to align the columns.
        var words = line.Split('-')[0].Split(' ', StringSplitOptions.RemoveEmptyEntries);
        // The suffix must go before the lookup, because it isn't part of the light's name:
        // "Moon+snow" becomes "Moon", and a plain "Moon" stays as it is. Replace is
        // case-sensitive, so "+Snow" would be left in the name. The suffix is removed only here,
        // so it can't follow a kind.
        var lightName = words[0].Replace("+snow", "");
        // The last chapter returns to the places of the first one, in evening light. So it uses the same random seed.
        var seed = chapter == 126 ? 1 : chapter;
        // Each chapter gets its own random source, so its variation depends on its seed and not on
        // the chapters parsed before it. Chapters 1 and 9 both use First, but vary it with seeds 1
        // and 9. Chapters 1 and 126 share seed 1 but start from different lights, First and Rose.
        // Their lines also begin with the same kinds, Tea, Meadow and Blossom; change these in
        // both lines, or the last chapter no longer returns to the same places.
        var light = Light.ByName[lightName].Vary(new RandomSource(seed));
        // Replace changes the word only if the suffix was there, so a difference means snow. This
        // is independent of the kind named Snow: chapter 36 has that kind twice but no suffix, so
        // HasSnow is false for its five pictures, while in chapter 88 it is true for the village
        // and the meadow too.
        var hasSnow = words[0] != lightName;
        // HasSnow is set in either case, so the table alone decides it, whatever the varied light
        // contains. The with expression makes a copy, so chapters with the same light don't pass
        // on their snow: 30 and 93 both use Moon, but only 93 has snow. The kinds keep the order
        // of the words, so Kinds[0] belongs to subchapter 1, and repeated kinds stay in the list.
        // A line with a light but no kinds gives an empty list rather than an error.
        return new ChapterScenery(seed, light with { HasSnow = hasSnow }, [.. words[1..].Select(name => LandscapeKind.ByName[name])]);
    }
}
