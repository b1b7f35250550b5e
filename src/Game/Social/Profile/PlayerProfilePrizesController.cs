namespace Morvane.Game;

/// <summary>A player's crowns, one per season, on shelves of three.</summary>
public sealed class PlayerProfilePrizesController : Behaviour
{
    private readonly List<GoldenTileTournamentCrownData[]> _crowns = [];
    private ListView _shelves = null!;

    protected override void OnCreated()
    {
        _shelves = Rect.AddList<GoldenTileTournamentCrownData[], PlayerProfileCrownsShelfCellView>(_crowns, 486).Fill(new Edges(71, 0, 71, 0));
        (_shelves.SpaceBefore, _shelves.SpaceAfter, _shelves.FadeLength) = (30, 30, 30);
    }

    public void DisplayCrowns(PlayerProfileData player)
    {
        Log.Debug("");
        if (player.earnedGoldenTileTournamentCrowns is [var newest, ..] && Profile.shouldTriggerSeasonEndCrownEarnedAnimation)
            newest.mustBeAnimated = true;
        _crowns.Clear();
        _crowns.AddRange(player.earnedGoldenTileTournamentCrowns.Where(static crown => crown.level > 0).Chunk(3));
        _crowns.AddEmptyShelves(_shelves);
        _shelves.Reload(0);
    }
}
