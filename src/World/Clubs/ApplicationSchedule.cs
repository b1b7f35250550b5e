namespace Morvane.World.Clubs;

/// <summary>
/// Times at which simulated leaders will accept applications. Players who are online then become members at once, and all others at their
/// next login.
/// </summary>
internal sealed class ApplicationSchedule(GameWorld world)
{
    /// <summary>Time of the next acceptance, by the applicant's id. For players with several applications, it is the earliest time.</summary>
    private readonly Dictionary<int, DateTime> _acceptanceTimesByPlayerId = [];

    /// <param name="acceptanceTime">When a simulated leader accepts one of the player's applications. Ignored if it is MaxValue.</param>
    public void Add(int playerId, DateTime acceptanceTime)
    {
        var earliestTime = _acceptanceTimesByPlayerId.GetValueOrDefault(playerId, DateTime.MaxValue);
        if (acceptanceTime < earliestTime)
            _acceptanceTimesByPlayerId[playerId] = acceptanceTime;
    }

    /// <summary>Makes players who are online members of the clubs that have accepted them by now. Called once a second.</summary>
    /// <returns>False if the data file can't be written now. The next call then tries again.</returns>
    public bool TryProcessDue(DateTime now)
    {
        var dueApplicantIds = _acceptanceTimesByPlayerId.Where(one => one.Value <= now).Select(one => one.Key).ToList();
        return dueApplicantIds.TrueForAll(playerId => TryProcess(playerId, now));
    }

    private bool TryProcess(int playerId, DateTime now)
    {
        // Remove the entry first, as processing the applications may add the time of the next one.
        _acceptanceTimesByPlayerId.Remove(playerId);
        if (!world.IsOnline(playerId))
            return true;
        var isFileWritable = world.RunIndependentTransaction(() => ClubApplications.ProcessAccepted(world, world.FindPlayer(playerId)!));
        if (!isFileWritable)
            Add(playerId, now);
        return isFileWritable;
    }
}
