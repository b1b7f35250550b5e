using Morvane.Rules;

namespace Morvane.Game.Tests;

public class UtilitiesTests
{
    [Fact]
    public void Drawn_numbers_differ_and_a_range_may_run_out()
    {
        using var pilot = Play.Unseen();
        Assert.Equal([0, 1, 2], ImprovedRandom.GenerateRandomNumbers(3, 0, 3).Order());
        Assert.Equal([5, 6], ImprovedRandom.GenerateRandomNumbers(9, 5, 7).Order());
        Assert.Empty(ImprovedRandom.GenerateRandomNumbers(0, 4, 4));
    }

    [Fact]
    public void Shuffling_makes_every_order_as_likely()
    {
        using var pilot = Play.Unseen();
        var orders = new Dictionary<string, int>();
        for (var i = 0; i < 6000; i++)
        {
            var list = new List<char>("abc");
            list.Shuffle();
            orders[string.Concat(list)] = orders.GetValueOrDefault(string.Concat(list)) + 1;
        }
        Assert.Equal(6, orders.Count);
        Assert.All(orders.Values, count => Assert.InRange(count, 850, 1150));
    }

    [Theory]
    [InlineData(1f, 1.05f, true)]
    [InlineData(1f, 1.3f, false)]
    [InlineData(0f, 1e-30f, false)]
    [InlineData(float.NaN, float.NaN, true)]
    [InlineData(float.PositiveInfinity, float.PositiveInfinity, true)]
    public void Numbers_are_near_by_their_share(float a, float b, bool near) => Assert.Equal(near, FloatFunctions.NearlyEqual(a, b, 0.1f));

    [Fact]
    public void Every_language_has_its_code()
    {
        Assert.All(Enum.GetValues<E_GameLanguage>(), language => Assert.Equal(2, language.GetDescription().Length));
        Assert.Equal("", E_RewardType.coin.GetDescription());
    }
}
