using Morvane.Base;

namespace Morvane.Player;

// What the server tells of the tournament. Dates come in seconds from now.
public sealed partial class ClubTournamentSO
{
    public int EndOfTournamentPosition { get; private set; }

    /// <summary>What the whole club has got.</summary>
    public int EndOfTournamentClubReward { get; private set; }

    /// <summary>What the player has got of it.</summary>
    public TournamentReward EndOfTournamentPlayersShare { get; private set; } = new();

    /// <param name="tournament">The tournament in the answer to "user_reload".</param>
    /// <param name="accountRestored">The account has just come back by a sign-in.</param>
    /// <param name="eventLength">That of the players' tournament, for when no end is told.</param>
    public void SetServerTournamentData(JsonData tournament, bool accountRestored, int eventLength)
    {
        var position = tournament["position"].Int;
        Record.tournamentHasFinished = tournament["tournament_has_finished"].Int == 1;
        var (claimsAtOnce, hasSeen) = (accountRestored && HasPendingRewards, PlayerHasCompletedTournament);
        if (TakeCourse(tournament, HasPendingRewards && !claimsAtOnce, eventLength) is { } dates)
            (Record.startDate, Record.endDate) = dates;
        else
        {
            Record.newPosition = position;
            // Who has closed the window over his results has had them: those that wait now are others.
            if (hasSeen && Next is { } next)
                (Record.startDate, Record.endDate) = next;
        }
        Record.currentPosition = position;
        WasInAClubBefore = HasPendingRewards || !TheresATournamentInProgress || tournament["can_participate"].Int == 1;
        SaveClubTournameData();
        if (claimsAtOnce)
            APIManager.TournamentAPI.ClubTournamentResult(instantClaim: true);
    }

    /// <summary>Pays the player's share at once, without showing the results.</summary>
    public void SetTournamentInstantClaimResult(JsonData answer)
    {
        if (!HasPendingRewards)
            return;
        Record.tournamentHasFinished = false;
        SaveClubTournameData();
        Inventory.IncreaseCoins(answer["reward"]["coins"].Int, true, true);
    }

    /// <summary>Takes the rankings of the running tournament.</summary>
    public void UpdateRankings(JsonData answer)
    {
        Record.rankingsList = ReadClubs(answer);
        Record.clubmatesList = ReadClubmates(answer);
        SaveClubTournameData();
    }

    public void TournamentResult(JsonData answer) => KeepResults(answer);

    /// <summary>Pays the player's share and notes that he has it in one step, so that no end of the program can part the two.</summary>
    /// <returns>False while there are no results, and when they were taken before.</returns>
    public bool TakeTournamentResult()
    {
        if (!TakeResults(out var answer))
            return false;
        Record.rankingsList = ReadClubs(answer);
        Record.clubmatesList = ReadClubmates(answer);
        if (PlayerHasCompletedTournament)
            return false;
        if (RankingsList.FindLast(club => club.isSelfClub) is { } own)
            (EndOfTournamentPosition, EndOfTournamentClubReward) = (own.position, own.coins);
        EndOfTournamentPlayersShare = new TournamentReward(answer["reward"]["coins"].Int);
        MarkPlayerHasCompleteTheirParticipation();
        // The coins are seen to arrive later.
        Inventory.IncreaseCoins(EndOfTournamentPlayersShare.Coins, false, true);
        return true;
    }

    private static List<ClubTournamentRankingsItem> ReadClubs(JsonData answer) => [.. answer["rankings"].Select(row => new ClubTournamentRankingsItem
    {
        position = row["position"].Int,
        club_id = row["club_id"].Int,
        club_name = row["club_name"].Text,
        club_color = row["club_color"].Int,
        club_icon = row["club_icon"].Int,
        score = row["score"].Int,
        coins = row["reward"]["coins"].Int,
        isSelfClub = row["is_self"].Int == 1,
    })];

    private static List<ClubTournamentClubmateItem> ReadClubmates(JsonData answer) => [.. answer["clubmates"].Select(row => new ClubTournamentClubmateItem
    {
        userId = row["user_id"].Text,
        username = row["username"].Text,
        avatar = row["avatar"].Int,
        avatar_url = row["avatar_url"].Text,
        score = row["score"].Int,
        position = row["position"].Int,
        coins = row["reward"]["coins"].Int,
        crown_level = row["crown_level"].Int,
        isSelf = row["is_self"].Int == 1,
    })];
}
