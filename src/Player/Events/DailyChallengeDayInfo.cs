using System.Globalization;

namespace Morvane.Player;

/// <summary>A day that is played, and the number of its level.</summary>
public sealed record DailyChallengeDayInfo(int Year, E_Month Month, int Day, int Level)
{
    public DateTime Date => new(Year, (int)Month, Day);

    /// <summary>As the server wants it.</summary>
    public string DateFormated => Date.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
}
