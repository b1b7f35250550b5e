namespace Morvane.Game;

/// <summary>Row for a club in the tournament, with its golden tiles and the reward for its rank. A tap opens the club's profile.</summary>
public sealed class ClubTournamentRankingsCellView : RankedRow<ClubTournamentRankingsItem>
{
    private Emblem _emblem = null!;
    private ScoreAndRewardLabels _scoreAndRewardLabels = null!;
    private int _clubId;

    protected override void BuildIcon() => _emblem = Card.AddEmblem(112).Centred(204, 71);

    protected override void Build()
    {
        _scoreAndRewardLabels = Card.AddRect("Numbers").Fill().Add<ScoreAndRewardLabels>();
        NameLabel.AutoFit(28, 46).At(284, 0, 346, 142);
        NameLabel.WordWrap = true;
    }

    public override void Show(ClubTournamentRankingsItem item)
    {
        _clubId = item.club_id;
        ShowPlace(item.position, item.isSelfClub, item.club_name);
        _emblem.Show(item.club_color, item.club_icon);
        _scoreAndRewardLabels.Show(item.score, item.coins);
    }

    protected override void OpenProfile()
    {
        if (!ScreensManager.Instance!.Exists(E_ScreenName.ClubProfile))
            return;
        Club.lastClubProfileRequestedId = _clubId;
        Places.Enter(E_CurrentGameState.clubProfile);
    }
}

/// <summary>Row for a member of the player's club, with the member's golden tiles and share of the club's reward.</summary>
public sealed class ClubTournamentClubmateCellView : RankedPlayerRow<ClubTournamentClubmateItem>
{
    private ScoreAndRewardLabels _scoreAndRewardLabels = null!;

    protected override void Build()
    {
        _scoreAndRewardLabels = Card.AddRect("Numbers").Fill().Add<ScoreAndRewardLabels>();
        NameLabel.AutoFit(28, 46).At(284, 0, 346, 142);
        NameLabel.WordWrap = true;
    }

    public override void Show(ClubTournamentClubmateItem item)
    {
        ShowPlayer(item.position, item.isSelf, item.username, item.avatar, item.userId, item.crown_level);
        _scoreAndRewardLabels.Show(item.score, item.coins);
    }

    protected override void OpenProfile()
    {
        // Remember the scroll position for when the player returns from the profile.
        ClubTournament.ClubRankingsNormalizedPosition = (float)List.Progress;
        base.OpenProfile();
    }
}

/// <summary>Numbers of golden tiles and coins on the right of a row. If there are no coins, a dash is shown instead.</summary>
public sealed class ScoreAndRewardLabels : Behaviour
{
    private Label _tileCountLabel = null!, _coinCountLabel = null!;
    private UIRect _coinIcon = null!, _dash = null!;

    protected override void OnCreated()
    {
        Rect.AddPicture(Picture.golden_tile).Centred(696, 71, 64, 64);
        _tileCountLabel = AddNumberLabel(742);
        _tileCountLabel.Color = Color.FromHex("#8A5A10");
        _coinIcon = Rect.AddPicture(Picture.coin).Centred(934, 71, 60, 60).Rect;
        _coinCountLabel = AddNumberLabel(978);
        _dash = Rect.AddBox(Color.FromHex("#C9AB7E"), 5).Centred(934, 71, 50, 10).Rect;
    }

    private Label AddNumberLabel(float x)
    {
        var label = Rect.AddLabel("", Theme.StyleText).At(x, 36, 150, 70);
        label.Weight = FontWeight.Black;
        label.Align = Align.Left;
        label.WordWrap = false;
        return label.AutoFit(32, 46);
    }

    public void Show(int tileCount, int coins)
    {
        _tileCountLabel.Text = Notation.SpacedNumber(tileCount);
        _coinCountLabel.Text = coins > 0 ? Notation.SpacedNumber(coins) : "";
        _coinIcon.Active = coins > 0;
        _dash.Active = coins <= 0;
    }
}
