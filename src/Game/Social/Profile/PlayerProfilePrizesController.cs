namespace Morvane.Game;

/// <summary>A player's crowns, one per season, on shelves of three.</summary>
public sealed class PlayerProfilePrizesController : Behaviour
{
    internal const int CrownsPerShelf = 3;

    private readonly List<GoldenTileTournamentCrownData[]> _crownShelves = [];
    private ListView _shelfList = null!;

    protected override void OnCreated()
    {
        _shelfList = Rect.AddList<GoldenTileTournamentCrownData[], PlayerProfileCrownsShelfCellView>(_crownShelves, 486).Fill(new Edges(71, 0, 71, 0));
        _shelfList.SpaceBefore = 30;
        _shelfList.SpaceAfter = 30;
        _shelfList.FadeLength = 30;
    }

    public void DisplayCrowns(PlayerProfileData player)
    {
        Log.Debug("");
        // The newest crown comes first.
        var crowns = player.earnedGoldenTileTournamentCrowns;
        if (Profile.shouldTriggerSeasonEndCrownEarnedAnimation && crowns.Count > 0)
            crowns[0].mustBeAnimated = true;
        _crownShelves.Clear();
        _crownShelves.AddRange(crowns.Where(static crown => crown.level > 0).Chunk(CrownsPerShelf));
        _crownShelves.UpdateEmptyShelves(_shelfList);
        _shelfList.Reload(0);
    }

    /// <summary>Updates the number of empty shelves after the page has changed its height.</summary>
    internal void FitToHeight() => _crownShelves.FitToHeight(_shelfList);
}
