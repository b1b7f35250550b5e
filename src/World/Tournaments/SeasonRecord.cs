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

    /// <summary>Rewards that lie ahead by the clock: of one that was wrong, or it is wrong now, and they count again when it is right.</summary>
    public int ahead, aheadWithClub;

    /// <summary>The season before this one, as it was left.</summary>
    public int left, leftFlowers;

    /// <summary>The clock may have been set right since he came: what lies ahead was rewarded, too.</summary>
    public bool Awaits(int tournament) => tournament > rewarded && tournament != ahead;
    public bool AwaitsWithClub(int tournament) => tournament > rewardedWithClub && tournament != aheadWithClub;

    /// <param name="latest">The last tournament that can be over.</param>
    public void Correct(int latest)
    {
        Correct(ref rewarded, ref ahead, latest);
        Correct(ref rewardedWithClub, ref aheadWithClub, latest);
    }

    private static void Correct(ref int rewarded, ref int ahead, int latest)
    {
        var last = Math.Max(rewarded, ahead);
        (rewarded, ahead) = last <= latest ? (last, 0) : (Math.Min(rewarded, latest), last);
    }

    /// <summary>The crown of an ended season stays, its flowers don't. Only a clock that is wrong, or was, leads back to a season.</summary>
    public void Begin(Season next)
    {
        var known = next.Number == left ? leftFlowers : 0;
        lastCrown = Crowns.LevelAt(flowers);
        if (next.Number < number)
            crowns.Remove($"{next.Name}_{Crowns.LevelAt(known)}");
        else if (lastCrown > 0)
            crowns.Add($"{Calendar.Season(number).Name}_{lastCrown}");
        (left, leftFlowers, number, flowers) = (number, flowers, next.Number, known);
    }
}
