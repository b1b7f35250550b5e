namespace Morvane.Rules;

/// <summary>Which challenge level is played on which day. Even years share one calendar, odd years the other; both have a 29 February.</summary>
public sealed class DailyChallengeDatabase
{
    private const int LeapYear = 2024, DaysOfYear = 366;

    public List<ChallengeMonth> EvenYear = [];
    public List<ChallengeMonth> OddYear = [];

    public int GetLevel(bool isEvenYear, int month, int day) => (isEvenYear ? EvenYear : OddYear)[month - 1].daysLevels[day - 1].level;

    /// <summary>Fills both calendars.</summary>
    /// <param name="levels">At least 732 numbers of challenge levels: the even year's, then the odd year's.</param>
    public void RegisterRandomLevelsToDays(IReadOnlyList<int> levels)
    {
        EvenYear = Calendar(levels, 0);
        OddYear = Calendar(levels, DaysOfYear);
    }

    private static List<ChallengeMonth> Calendar(IReadOnlyList<int> levels, int next) => [.. Enumerable.Range(1, 12).Select(month => new ChallengeMonth
    {
        monthName = month,
        daysLevels = [.. Enumerable.Range(1, DateTime.DaysInMonth(LeapYear, month)).Select(day => new ChallengeDay(day, levels[next++]))],
    })];
}

public sealed class ChallengeMonth
{
    /// <summary>1 is January.</summary>
    public int monthName;
    public List<ChallengeDay> daysLevels = [];
}

public record struct ChallengeDay(int day, int level);
