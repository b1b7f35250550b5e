/*
 * Tests how many icons a level uses, which ones, and how they are spread over the triples. The
 * number comes from a table by level and difficulty, the choice from a pool that grows with the
 * level. Newer icons are each paired with an original one as a substitute, and a substitute must
 * not be in use on the same board. The resulting triples are listed from the highest sequence
 * index down.
 */
using Morvane.Base;

namespace Morvane.Rules.Tests;

public class IconTests
{
    [Theory]
    [InlineData(E_GameDifficulty.VeryEasy, 4, 7, 4)]
    [InlineData(E_GameDifficulty.Easy, 4, 7, 5)]
    [InlineData(E_GameDifficulty.Easy, 4, 5, 4)]
    [InlineData(E_GameDifficulty.Medium, 4, 7, 5)]
    [InlineData(E_GameDifficulty.Hard, 4, 7, 6)]
    [InlineData(E_GameDifficulty.Hard, 4, 5, 5)]
    [InlineData(E_GameDifficulty.VeryHard, 4, 7, 7)]
    [InlineData((E_GameDifficulty)9, 4, 7, 5)]
    [InlineData(E_GameDifficulty.VeryHard, 6, 5, 6)]
    public void Difficulty_sets_the_number_of_icons_between_minimum_and_maximum(E_GameDifficulty difficulty, int min, int max, int icons)
    {
        // Both levels must use the second entry: an entry stays valid until a later one begins,
        // and the last has no end. In the cases above, an unknown difficulty counts like Medium,
        // and a minimum above the maximum wins.
        var table = new MinMaxTileTypes { minMaxTiles = [new(1, 99, 99), new(2, min, max)] };
        Assert.Equal([icons, icons], new[] { 2, 10000 }.Select(level => table.GetAmountOfDifferentIcon(level, difficulty)));
    }

    [Fact]
    public void Later_levels_draw_from_more_icons()
    {
        int[] first = [1, 3, 5, 9, 13, 33, 61, 101, 151, 211, 281];
        Assert.Equal([12, 14, 15, 16, 18, 20, 22, 24, 26, 28, 30], first.Select(level => LevelIcons.GetIconPoolSize(level, true)));
        // The level before each step still has the previous size, which fixes the exact start of
        // each step.
        Assert.Equal([12, 12, 14, 15, 16, 18, 20, 22, 24, 26, 28], first.Select(level => LevelIcons.GetIconPoolSize(level - 1, true)));
        Assert.Equal(20, LevelIcons.GetIconPoolSize(281, false));
    }

    [Fact]
    public void New_icons_appear_in_their_first_level_and_have_unused_original_icons_as_substitutes()
    {
        foreach (var (level, first, second) in new[]
        {
            (61, E_TileType.snowflake, E_TileType.button), (101, E_TileType.tree, E_TileType.moon), (151, E_TileType.leaf, E_TileType.diamond),
            (211, E_TileType.pen, E_TileType.lime), (281, E_TileType.box, E_TileType.star),
        })
            for (var seed = 0; seed < 200; seed++)
            {
                // Allows 2 to 10 icons. Both new ones must appear even when there is room for just
                // two, or when the 9 triples of 27 tiles can't show all 10.
                var icons = new LevelIcons(level, true, 2 + seed % 9, new RandomSource(seed));
                // With so few tiles, the pool of icons is reduced once more.
                var dealt = icons.GetSymbolPairsToUse(27, 0).Select(triple => triple.type).ToHashSet();
                Assert.Superset(new HashSet<E_TileType> { first, second }, dealt);
                // A substitute that was also dealt would make two different icons look alike; the
                // next check rules out one substitute for two new icons.
                Assert.All(dealt.Where(type => type > E_TileType.letuce), type => Assert.DoesNotContain(icons.NewOriginalTilePairs[type], dealt));
                Assert.Equal(icons.NewOriginalTilePairs.Count, icons.NewOriginalTilePairs.Values.Distinct().Count());
            }
    }

    [Fact]
    public void Icons_alternate_between_triples_and_golden_triples_lie_on_top()
    {
        var icons = new LevelIcons(20, true, 2, new RandomSource(5));
        var a = icons.Icons[0];
        var b = icons.Icons[1];
        // 16 tiles make 5 triples, and the odd tile is ignored. Two are golden and get the lowest
        // indexes, so they are first in the sequence.
        Assert.Equal([new(a, 5), new(b, 4), new(a, 3), new(E_TileType.golden_stone, 2), new(E_TileType.golden_stone, 1)], icons.GetSymbolPairsToUse(16, 2));
    }

    [Fact]
    public void No_icon_repeats_if_there_are_fewer_triples_than_icons()
    {
        // 10 tiles make 3 triples, far fewer than the 20 icons.
        var triples = new LevelIcons(50, true, 20, new RandomSource(5)).GetSymbolPairsToUse(10, 0);
        Assert.Equal(3, triples.Select(triple => triple.type).Distinct().Count());
    }

    [Fact]
    public void A_saved_board_gets_substitutes_for_its_new_icons_again()
    {
        // Besides tree, the list uses the values 1 to 19, so letuce is the only original icon left
        // as a substitute, and none remains unused after that.
        var icons = new LevelIcons([E_TileType.tree, .. Enumerable.Range(1, 19).Select(icon => (E_TileType)icon)]);
        Assert.Equal((E_TileType.letuce, 0), (icons.NewOriginalTilePairs[E_TileType.tree], icons.OriginalTileTypesUnused.Count));
    }
}
