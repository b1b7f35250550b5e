using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

// Joining, leaving and leading a club.
internal sealed partial class Club
{
    private const int MostApplicants = 100;

    private static readonly TimeSpan _patience = TimeSpan.FromDays(2), _untilEstablished = TimeSpan.FromDays(14);

    /// <summary>
    /// Minimum time until a visit counts for a new day. It is less than 24 hours, as a member may come at nine one day, and at eight the next.
    /// </summary>
    private static readonly TimeSpan _day = TimeSpan.FromHours(22);

    public IEnumerable<Member> At(DateTime now) => members.Where(member => member.IsThere(now));
    public Member? Find(int player, DateTime now) => At(now).FirstOrDefault(member => member.player == player);
    public bool IsFull(DateTime now) => At(now).Count() >= ClubChoices.MostMembers;

    /// <summary>
    /// Whether at least two real members joined at least two weeks ago. Somebody who creates many accounts in one evening can't fake that.
    /// </summary>
    public bool IsEstablished(DateTime now) => At(now).Count(member => member.real && now - member.joined >= _untilEstablished) > 1;

    /// <summary>
    /// When the club's stored data has to be updated next: a simulated member joins or leaves, a real one starts to count for
    /// <see cref="IsEstablished"/>, or the next week has to be planned. Each club is planned at a different minute, so that they aren't all updated
    /// at once.
    /// </summary>
    public DateTime NextChange(DateTime now) => members
        .SelectMany(member => (DateTime[])[member.joined, member.left, member.real ? member.joined + _untilEstablished : now]).Where(at => at > now)
        .Append(planned.AddMinutes(id % TimeSpan.MinutesPerDay)).Min();

    public bool MayJoin(Player player, DateTime now) => !IsFull(now) && wisdomRequired <= player.wallet.wisdom && Find(player.id, now) is null;

    /// <summary>
    /// The member who leads the club. If the leader has left or is absent for too long, the longest-standing member takes over, real ones first.
    /// </summary>
    public Member? Leader(DateTime now) => At(now).OrderBy(member => IsAway(member, now)).ThenByDescending(member => member.leads)
        .ThenByDescending(member => member.real).ThenBy(member => member.joined).FirstOrDefault();

    public bool IsLedBy(int player, DateTime now) => Leader(now)?.player == player;

    /// <summary>Adds a real player. To make room, a simulated member leaves within hours, but not for the club's first real player.</summary>
    public Note Join(int player, Population people, DateTime now)
    {
        applications.RemoveAll(application => application.player == player);
        if (At(now).Any(member => member.real))
        {
            var luck = people.Luck["makes room"][id][player];
            var tired = At(now).Where(member => !member.real && !member.leads && member.left == DateTime.MaxValue)
                .MinBy(member => people[member.player].LevelsADay);
            if (tired is not null)
                Leave(tired, "leave", now.AddHours(1 + 5 * luck.Part));
        }
        members.Add(new() { player = player, real = true, joined = now, seen = now });
        return Write("join", player, now);
    }

    /// <summary>Lets a simulated player join or apply, depending on the current rules.</summary>
    private void Come(int person, DateTime at)
    {
        if (byRequest)
            applications.Add(new() { player = person, asked = at });
        else
            Accept(person, at);
    }

    private void Accept(int person, DateTime at)
    {
        members.Add(new() { player = person, joined = at });
        Write("join", person, at);
    }

    /// <param name="kind">"leave" or "kick".</param>
    public Note Leave(Member member, string kind, DateTime at)
    {
        // If the member was going to leave later, remove the note about that.
        notes.RemoveAll(note => note.kind == "leave" && note.player == member.player && note.at > at);
        member.left = at;
        return Write(kind, member.player, at);
    }

    /// <summary>Adds a real player's application.</summary>
    /// <param name="first">Time of the player's first application to this club.</param>
    public void Apply(int player, Population people, DateTime first, DateTime now)
    {
        if (applications.Exists(application => application.player == player))
            return;
        var application = new Application { player = player, real = true, asked = now, askedFirst = first };
        application.accepted = AnswerTo(application, people, now);
        applications.Add(application);
    }

    /// <summary>
    /// When an application is accepted. A simulated leader accepts it after 2 to 40 minutes, and a deserted club at once. MaxValue as long as a real
    /// leader has to decide.
    /// </summary>
    public DateTime AnswerTo(Application application, Population people, DateTime now) =>
        application.accepted < DateTime.MaxValue ? application.accepted
            : IsDeserted(now) ? now
            : Leader(now) is { real: true } ? DateTime.MaxValue
            : application.asked.AddMinutes(2 + 38 * Math.Pow(people.Luck["answer"][id][application.player][application.asked.Ticks].Part, 2));

    /// <summary>Applications that wait for the leader's decision. Those of simulated players expire after two days.</summary>
    public IEnumerable<Application> Waiting(DateTime now) =>
        applications.Where(application => application.asked <= now && (application.real || now - application.asked < _patience));

    /// <summary>Accepts a simulated player's application.</summary>
    public Note Admit(Application application, DateTime now)
    {
        applications.Remove(application);
        Accept(application.player, now);
        return notes[^1];
    }

    /// <summary>Changes the club's rules. Simulated players who were going to join may now have to apply first, or the other way round.</summary>
    public void Change(ClubRules rules, DateTime now)
    {
        List<(int Person, DateTime At)> coming =
        [
            .. members.Where(member => member.joined > now).Select(member => (member.player, member.joined)),
            .. applications.Where(application => application.asked > now).Select(application => (application.player, application.asked)),
        ];
        members.RemoveAll(member => member.joined > now);
        applications.RemoveAll(application => application.asked > now);
        notes.RemoveAll(note => note.at > now && note.kind == "join");
        Rules = rules;
        foreach (var (person, at) in coming)
            Come(person, at);
    }

    /// <summary>
    /// The oldest application from a real player, if there are too many of them. It has to make room for a new one. Otherwise null.
    /// </summary>
    /// <param name="player">The new applicant. Null is returned if this player is already waiting.</param>
    public Application? FirstOfTooMany(int player) =>
        applications.FindAll(application => application.real) is { Count: >= MostApplicants } many && !many.Exists(application => application.player == player)
            ? many.MinBy(application => application.Place) : null;

    /// <summary>Whether players have to apply before they can join. In a deserted club, nobody could accept them.</summary>
    public bool MustBeAsked(DateTime now) => byRequest && !IsDeserted(now);

    private bool IsDeserted(DateTime now) => At(now).All(member => IsMissing(member, now));

    /// <summary>Whether a real member has been absent for longer than the club allows.</summary>
    private bool IsMissing(Member member, DateTime now) => member.real && autoLeave > 0 && now - member.seen > TimeSpan.FromDays(autoLeave);

    /// <summary>
    /// Whether somebody else should lead the club, as this member is absent for too long. If the server runs only some hours a day,
    /// <see cref="IsMissing"/> takes months to notice that. So days on which other members came count as well.
    /// </summary>
    private bool IsAway(Member member, DateTime now) => IsMissing(member, now) || autoLeave > 0 && member.missed > autoLeave;

    /// <summary>Adds the server's downtime to the times of the last visits, so that it doesn't count as absence.</summary>
    /// <param name="all">Total downtime in seconds.</param>
    public void PassOver(long all)
    {
        foreach (var member in members.Where(static member => member.real))
            member.seen += TimeSpan.FromSeconds(all - rested);
        rested = all;
    }

    /// <summary>Records a visit of a real member.</summary>
    /// <returns>False if there was already one today.</returns>
    public bool NoteVisit(Member member, DateTime now)
    {
        var all = At(now).Where(static member => member.real).ToList();
        if (now - met >= _day)
        {
            met = now;
            all.ForEach(static member => member.missed++);
        }
        if (member.missed == 0)
            return false;
        // Absent members are removed when another one comes. As this member is still here, nobody else has come either. So reset all absences,
        // otherwise the others would be removed now.
        foreach (var present in IsMissing(member, now) ? all : [member])
            present.seen = now;
        member.missed = 0;
        return true;
    }

    /// <summary>
    /// Removes members who have been absent for too long. Only called when another member comes, so that the first one to return is still a member.
    /// </summary>
    public void PartWithMissing(DateTime now)
    {
        foreach (var missing in At(now).Where(member => IsMissing(member, now)).ToList())
            Leave(missing, "leave", now);
    }

    private Note Write(string kind, int player, DateTime at, string text = "")
    {
        var note = new Note { id = $"{id}-{++lastNote}", kind = kind, player = player, at = at, text = text };
        notes.Add(note);
        return note;
    }
}
