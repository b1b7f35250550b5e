using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

// Who comes and goes.
internal sealed partial class Club
{
    private const int MostApplicants = 100;

    private static readonly TimeSpan _patience = TimeSpan.FromDays(2), _untilEstablished = TimeSpan.FromDays(14);

    /// <summary>Shorter than a day: who comes at eight today, and came at nine yesterday, has come twice.</summary>
    private static readonly TimeSpan _day = TimeSpan.FromHours(22);

    public IEnumerable<Member> At(DateTime now) => members.Where(member => member.IsThere(now));
    public Member? Find(int player, DateTime now) => At(now).FirstOrDefault(member => member.player == player);
    public bool IsFull(DateTime now) => At(now).Count() >= ClubChoices.MostMembers;

    /// <summary>Two players have been here for a while: nobody makes that with many new accounts in one evening.</summary>
    public bool IsEstablished(DateTime now) => At(now).Count(member => member.real && now - member.joined >= _untilEstablished) > 1;

    /// <summary>
    /// When the next simulated member comes or goes, a player has been here for long enough to count, or the next week is to be planned: not
    /// at the same moment for all clubs.
    /// </summary>
    public DateTime NextChange(DateTime now) => members
        .SelectMany(member => (DateTime[])[member.joined, member.left, member.real ? member.joined + _untilEstablished : now]).Where(at => at > now)
        .Append(planned.AddMinutes(id % TimeSpan.MinutesPerDay)).Min();

    public bool MayJoin(Player player, DateTime now) => !IsFull(now) && wisdomRequired <= player.wallet.wisdom && Find(player.id, now) is null;

    /// <summary>When a leader has gone, or doesn't come any more, whoever has been there for longest leads on, real members first.</summary>
    public Member? Leader(DateTime now) => At(now).OrderBy(member => IsAway(member, now)).ThenByDescending(member => member.leads)
        .ThenByDescending(member => member.real).ThenBy(member => member.joined).FirstOrDefault();

    public bool IsLedBy(int player, DateTime now) => Leader(now)?.player == player;

    /// <summary>A real player joins. From the second one on, a simulated member makes room for each within hours.</summary>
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

    /// <summary>A simulated player joins or asks to, as the rules are then.</summary>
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
        // He may have been about to leave anyway.
        notes.RemoveAll(note => note.kind == "leave" && note.player == member.player && note.at > at);
        member.left = at;
        return Write(kind, member.player, at);
    }

    /// <summary>A real player asks to join.</summary>
    /// <param name="first">When he did so for the first time.</param>
    public void Apply(int player, Population people, DateTime first, DateTime now)
    {
        if (applications.Exists(application => application.player == player))
            return;
        var application = new Application { player = player, real = true, asked = now, askedFirst = first };
        application.accepted = AnswerTo(application, people, now);
        applications.Add(application);
    }

    /// <summary>
    /// When somebody is let in: a simulated leader answers after 2 to 40 minutes. Whoever has asked a real one who never came again finds
    /// his successor, or nobody at all, and then needs nobody's word.
    /// </summary>
    public DateTime AnswerTo(Application application, Population people, DateTime now) =>
        application.accepted < DateTime.MaxValue ? application.accepted
            : IsDeserted(now) ? now
            : Leader(now) is { real: true } ? DateTime.MaxValue
            : application.asked.AddMinutes(2 + 38 * Math.Pow(people.Luck["answer"][id][application.player][application.asked.Ticks].Part, 2));

    /// <summary>Applications that wait for the leader. Simulated people look for another club after a while.</summary>
    public IEnumerable<Application> Waiting(DateTime now) =>
        applications.Where(application => application.asked <= now && (application.real || now - application.asked < _patience));

    /// <summary>The leader lets a simulated player in.</summary>
    public Note Admit(Application application, DateTime now)
    {
        applications.Remove(application);
        Accept(application.player, now);
        return notes[^1];
    }

    /// <summary>Who was going to join will ask first, or the other way round.</summary>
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
    /// So many players ask already that its leader will hardly come to who asks now: then whoever has waited for longest, and has to make room.
    /// </summary>
    /// <param name="player">Who asks now. If he waits already, he takes nobody's place.</param>
    public Application? FirstOfTooMany(int player) =>
        applications.FindAll(application => application.real) is { Count: >= MostApplicants } many && !many.Exists(application => application.player == player)
            ? many.MinBy(application => application.Place) : null;

    /// <summary>Whoever comes to a club in which nobody is left need not ask.</summary>
    public bool MustBeAsked(DateTime now) => byRequest && !IsDeserted(now);

    private bool IsDeserted(DateTime now) => At(now).All(member => IsMissing(member, now));

    /// <summary>Real members who have not come for as long as the club waits for them.</summary>
    private bool IsMissing(Member member, DateTime now) => member.real && autoLeave > 0 && now - member.seen > TimeSpan.FromDays(autoLeave);

    /// <summary>Where the world runs for some hours each evening, he is only missing after months. Others lead as soon as they have met without him.</summary>
    private bool IsAway(Member member, DateTime now) => IsMissing(member, now) || autoLeave > 0 && member.missed > autoLeave;

    /// <summary>The world may not have run for a while. Nobody was missing then.</summary>
    /// <param name="all">For how many seconds it has not, all in all.</param>
    public void PassOver(long all)
    {
        foreach (var member in members.Where(static member => member.real))
            member.seen += TimeSpan.FromSeconds(all - rested);
        rested = all;
    }

    /// <summary>A real member is there.</summary>
    /// <returns>False if he has been there on this day before.</returns>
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
        // Who was missing himself is the first who comes back: nobody else has lost anything by that.
        foreach (var present in IsMissing(member, now) ? all : [member])
            present.seen = now;
        member.missed = 0;
        return true;
    }

    /// <summary>Only somebody else sees that they are missing: who comes back to his club finds it as he left it.</summary>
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
