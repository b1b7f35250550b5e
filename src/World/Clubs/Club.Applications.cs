using Morvane.World.People;

namespace Morvane.World.Clubs;

// Applications of real and simulated players.
internal sealed partial class Club
{
    /// <summary>Maximum number of pending applications from real players.</summary>
    private const int MaxRealApplicants = 100;

    /// <summary>Time after which a simulated player's application expires.</summary>
    private static readonly TimeSpan _simulatedPlayerApplicationLifetime = TimeSpan.FromDays(2);

    /// <summary>Adds a real player's application, unless they have already applied.</summary>
    /// <param name="firstAppliedAt">When the player first applied to this club, see <see cref="Application.askedFirst"/>.</param>
    public void AddRealApplicant(int playerId, Population people, DateTime firstAppliedAt, DateTime now)
    {
        if (applications.Exists(application => application.player == playerId))
            return;
        var application = new Application { player = playerId, real = true, asked = now, askedFirst = firstAppliedAt };
        application.accepted = GetAcceptanceTime(application, people, now);
        applications.Add(application);
    }

    /// <summary>
    /// When a real player's application is accepted: at once in a deserted club, and after 2 to 40 minutes by a simulated leader. MaxValue if a real
    /// leader has to decide.
    /// </summary>
    public DateTime GetAcceptanceTime(Application application, Population people, DateTime now)
    {
        var isAlreadyDecided = application.accepted < DateTime.MaxValue;
        if (isAlreadyDecided)
            return application.accepted;
        if (IsDeserted(now))
            return now;
        if (FindLeader(now) is { real: true })
            return DateTime.MaxValue;
        var random = people.Random["answer"][id][application.player][application.asked.Ticks];
        return application.asked.AddMinutes(2 + 38 * Math.Pow(random.Fraction, 2));
    }

    /// <summary>Applications that wait for the leader's decision. Those of simulated players expire after two days.</summary>
    public IEnumerable<Application> GetPendingApplications(DateTime now) =>
        applications.Where(application => application.asked <= now && (application.real || now - application.asked < _simulatedPlayerApplicationLifetime));

    /// <summary>Accepts a simulated player's application.</summary>
    public HistoryEntry AcceptApplication(Application application, DateTime now)
    {
        applications.Remove(application);
        AddSimulatedMember(application.player, now);
        return notes[^1];
    }

    /// <summary>
    /// If the club has too many applications from real players, returns the oldest one, which a new application can replace. Otherwise null.
    /// </summary>
    /// <param name="applicantId">The new applicant. If they have already applied, the result is null, as they don't need a new place.</param>
    public Application? FindApplicationToReplace(int applicantId)
    {
        var realApplications = applications.FindAll(application => application.real);
        var hasApplied = realApplications.Exists(application => application.player == applicantId);
        if (hasApplied || realApplications.Count < MaxRealApplicants)
            return null;
        return realApplications.MinBy(application => application.FirstAppliedAt);
    }

    /// <summary>Whether players have to apply before they can join. In a deserted club, nobody could accept them.</summary>
    public bool RequiresApplication(DateTime now) => byRequest && !IsDeserted(now);
}
