namespace Morvane.Rules;

/// <summary>
/// Calendar of the daily challenges, with the number of a challenge level for each day. There is one calendar for even years and another for odd
/// years. Both contain 29 February.
/// </summary>
public sealed class DailyChallengeDatabase
{
    private const int AnyLeapYear = 2024, DaysPerYear = 366;

    public List<ChallengeMonth> EvenYear = [];
    public List<ChallengeMonth> OddYear = [];

    public int GetLevel(bool isEvenYear, int month, int day) => (isEvenYear ? EvenYear : OddYear)[month - 1].daysLevels[day - 1].level;

    /// <summary>Assigns a level to each day of both calendars.</summary>
    /// <param name="levels">Numbers of at least 732 challenge levels: 366 for even years, followed by 366 for odd years.</param>
    public void RegisterRandomLevelsToDays(IReadOnlyList<int> levels)
    {
        EvenYear = CreateCalendar(levels, 0);
        OddYear = CreateCalendar(levels, DaysPerYear);
    }

    private static List<ChallengeMonth> CreateCalendar(IReadOnlyList<int> levels, int nextLevelIndex) =>
    [
        .. Enumerable.Range(1, 12).Select(month => new ChallengeMonth
        {
            monthName = month,
            daysLevels = [.. Enumerable.Range(1, DateTime.DaysInMonth(AnyLeapYear, month)).Select(day => new ChallengeDay(day, levels[nextLevelIndex++]))],
        })
    ];
}

public sealed class ChallengeMonth
{
    /// <summary>1 is January.</summary>
    public int monthName;
    public List<ChallengeDay> daysLevels = [];
}

public record struct ChallengeDay(int day, int level);
