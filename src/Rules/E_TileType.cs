namespace Morvane.Rules;

/// <summary>
/// Icons of tiles. The picture of an icon has the same name. The numeric values are stored in saved levels, so add new icons at the end. The icons from
/// <see cref="octopus"/> to <see cref="cup"/> have no pictures, and are never dealt.
/// </summary>
public enum E_TileType
{
    /// <summary>A tile without an icon. Such tiles are never dealt. Also used as "no type".</summary>
    empty_stone,
    flame, thunder, water_drop, rose, cherry,
    hot_air_balloon, carrot, cheese, cupcake, pizza,
    popcicle, apple, banana, tulip, lemon,
    watermelon, steak, bell, magnifying_glass, letuce,
    snowflake, button, tree, moon, leaf,
    diamond, pen, lime, box, star,
    octopus, old_phone, frog, jam, scarf,
    cone, cup, golden_stone, ai_art
}
