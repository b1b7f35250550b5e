namespace Morvane.Rules;

/// <summary>What a tile shows. The names are also those of the pictures.</summary>
public enum E_TileType
{
    /// <summary>The blank stone: no type, never dealt.</summary>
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
