namespace Morvane.Base.Tests;

public class RandomSourceTests
{
    [Fact]
    public void A_seed_always_gives_the_same_sequence()
    {
        var random = new RandomSource(57);
        var again = new RandomSource(57);
        Assert.Equal(Enumerable.Range(0, 100).Select(_ => random.Range(0, 1000)), Enumerable.Range(0, 100).Select(_ => again.Range(0, 1000)));
    }

    [Fact]
    public void Range_returns_every_integer_except_the_upper_bound()
    {
        var random = new RandomSource(1);
        Assert.Equal([-2, -1, 0, 1, 2], Enumerable.Range(0, 1000).Select(_ => random.Range(-2, 3)).Distinct().Order());
    }
}
