/*
 * Checks random helpers and language codes. The random tests start a game with an empty page,
 * because they use the generator of the app.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Shell;

public class UtilitiesTests
{
    [Fact]
    public void PickDistinct_returns_different_random_numbers_and_at_most_the_whole_range()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        // The upper bound is exclusive: 5 to 7 offers only 5 and 6, even if nine numbers are
        // requested.
        Assert.Equal([0, 1, 2], pilot.App.Random.PickDistinct(3, 0, 3).Order());
        Assert.Equal([5, 6], pilot.App.Random.PickDistinct(9, 5, 7).Order());
        Assert.Empty(pilot.App.Random.PickDistinct(0, 4, 4));
    }

    [Fact]
    public void Shuffle_produces_every_order_equally_often()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        var orders = new Dictionary<string, int>();
        for (var i = 0; i < 6000; i++)
        {
            var list = new List<char>("abc");
            pilot.App.Random.Shuffle(list);
            orders[string.Concat(list)] = orders.GetValueOrDefault(string.Concat(list)) + 1;
        }
        Assert.Equal(6, orders.Count);
        // 6000 shuffles over 6 orders give 1000 each on average. The tolerance of 150 is about
        // five standard deviations.
        Assert.All(orders.Values, count => Assert.InRange(count, 850, 1150));
    }

    [Fact]
    public void Every_language_has_a_two_letter_code()
    {
        Assert.All(Enum.GetValues<E_GameLanguage>(), language => Assert.Equal(2, language.GetDescription().Length));
    }
}
