namespace Morvane.Game;

/// <summary>What the shop offers, as the server last told it.</summary>
public sealed class ShopDataSO
{
}
