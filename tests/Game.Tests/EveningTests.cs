using Morvane.Evenings;

namespace Morvane.Game.Tests;

/// <summary>Days end, connections break and windows close while a level does: see <see cref="Evening"/>. Each takes some seconds.</summary>
public sealed class EveningTests(ITestOutputHelper output)
{
    [Fact]
    public void An_evening_passes_without_a_fault() => PlayAll(from: 1, to: 1);

    [Theory(Explicit = true)]
    [InlineData(2, 15)]
    [InlineData(100, 115)]
    [InlineData(130, 145)]
    public void Many_evenings_pass_without_a_fault(int from, int to) => PlayAll(from, to);

    private void PlayAll(int from, int to)
    {
        List<string> faults = [];
        for (var seed = from; seed <= to; seed++)
        {
            output.WriteLine($"=== evening {seed}");
            using var evening = new Evening(seed, output.WriteLine, fault => faults.Add($"Evening {seed}: {fault}"), Play.Options.Pages);
            evening.Play();
        }
        Assert.Empty(faults);
    }
}
