namespace Morvane.World;

/// <summary>
/// The code with which a player invites friends. It is computed from the player's id, and can be converted back to the id. Consecutive ids result in
/// very different codes.
/// </summary>
public static class FriendCode
{
    /// <summary>Characters of friend codes, without those that look alike.</summary>
    private const string Characters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    private const int Length = 6;

    /// <summary>Number of different codes: 32 characters to the power of six.</summary>
    private const int CodeCount = 1 << 30;

    /// <summary>
    /// Ids are multiplied by this number, modulo <see cref="CodeCount"/>. It must be odd, otherwise several ids would result in the same code.
    /// </summary>
    private const int Multiplier = 0x2545F491;

    /// <summary>Inverse of <see cref="Multiplier"/> modulo <see cref="CodeCount"/>.</summary>
    private static readonly long _multiplierInverse = ComputeMultiplierInverse();

    private static long ComputeMultiplierInverse()
    {
        // Newton's method.
        long inverse = Multiplier;
        for (var i = 0; i < 5; i++)
            inverse = inverse * (2 - Multiplier * inverse % CodeCount + CodeCount) % CodeCount;
        return inverse;
    }

    /// <summary>Whether the text has the format of a friend code. That doesn't mean that a player has this code.</summary>
    public static bool IsValid(string text) => text.Length == Length && text.All(Characters.Contains);

    internal static string Create(int playerId)
    {
        var number = (int)((long)playerId * Multiplier % CodeCount);
        var code = new char[Length];
        for (var i = 0; i < Length; i++)
        {
            code[i] = Characters[number % Characters.Length];
            number /= Characters.Length;
        }
        return new string(code);
    }

    /// <returns>The player's id, even if there is no such player; 0 if the text isn't a friend code.</returns>
    internal static int DecodePlayerId(string code)
    {
        if (!IsValid(code))
            return 0;
        long number = 0;
        for (var i = Length - 1; i >= 0; i--)
            number = number * Characters.Length + Characters.IndexOf(code[i]);
        return (int)(number * _multiplierInverse % CodeCount);
    }
}
