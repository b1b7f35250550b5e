using Morvane.Evenings;

namespace Morvane.Game.Tests;

/// <summary>
/// Simulates evenings on which several events coincide, such as the last tile and midnight: see <see cref="RandomSession"/>. Each takes some seconds.
/// </summary>
public sealed class EveningTests(ITestOutputHelper output)
{
    [Fact]
    public void A_simulated_evening_of_play_finds_no_faults() => PlayAll(from: 1, to: 1);

    [Theory(Explicit = true)]
    [InlineData(2, 15)]
    [InlineData(100, 115)]
    [InlineData(130, 145)]
    public void Many_simulated_evenings_of_play_find_no_faults(int from, int to) => PlayAll(from, to);

    private void PlayAll(int from, int to)
    {
        List<string> faults = [];
        for (var seed = from; seed <= to; seed++)
        {
            output.WriteLine($"=== evening {seed}");
            using var evening = new RandomSession(seed, output.WriteLine, fault => faults.Add($"Evening {seed}: {fault}"), TestGame.Options.ImageCache);
            evening.Play();
        }
        Assert.Empty(faults);
    }
}
