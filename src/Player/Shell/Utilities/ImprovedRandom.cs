namespace Morvane.Player;

public static class ImprovedRandom
{
    /// <inheritdoc cref="Base.RandomSource.Distinct"/>
    public static List<int> GenerateRandomNumbers(int count, int minValue, int maxValue) => MorvaneGame.App.Random.Distinct(count, minValue, maxValue);
}
