using Morvane.Rules;

namespace Morvane.World.Tournaments;

/// <summary>What a player has won in the tournaments.</summary>
internal sealed class SeasonRecord
{
    /// <summary>The season to which the flowers belong.</summary>
    public int number, flowers;

    /// <summary>Crowns of ended seasons, as in "ember_3".</summary>
    public List<string> crowns = [];

    /// <summary>That of the season before this one; 0 for none.</summary>
    public int lastCrown;

    /// <summary>The last tournament of which he has had the reward, and the same of his club's.</summary>
    public int rewarded, rewardedWithClub;

    /// <summary>
    /// His game ended before it heard of them: the results are told again, though rewarded. The second is for those of his club.
    /// </summary>
    public bool unheard, unheardWithClub;

    /// <summary>The tournament in which he bought the special pack of thunders.</summary>
    public int thunderPack;

    /// <summary>The crown of an ended season stays, its flowers don't.</summary>
    public void Begin(Season next)
    {
        lastCrown = Crowns.LevelAt(flowers);
        if (lastCrown > 0)
            crowns.Add($"{Calendar.Season(number).Name}_{lastCrown}");
        (number, flowers) = (next.Number, 0);
    }
}
