namespace Morvane.Game;

/// <summary>Finds clubs by their names.</summary>
public sealed class ClubSearch : Behaviour
{
    private readonly List<ClubDataOnJoinTab> _clubs = [];
    private InputField _field = null!;
    private ListView _list = null!;
    private UIRect _nothing = null!, _noClubsFound = null!;

    /// <summary>What was looked for last; empty before.</summary>
    private string _sought = "";

    protected override void OnCreated()
    {
        _field = Rect.AddField(Text("club_search_placeholder")).At(40, 40, 932, 150);
        _field.Object.Add(new InputFieldHelper(InputFieldHelper.DescriptionLimit));
        _field.Label.Size = _field.Hint.Size = 58;
        _field.TypingEnded += how =>
        {
            if (how == TypingEnd.Done)
                SearchClubButton();
        };
        Rect.AddSlab(Look.Blue, "", SearchClubButton, Picture.search_white, 66).At(996, 37, 206, 156).Named("SearchButton");
        _list = Rect.AddList<ClubDataOnJoinTab, JoinClubInfoCellview>(_clubs, 212, 12).Fill(new Edges(40, 230, 40, 0));
        _list.After = 30;
        _nothing = Rect.AddPicture(Picture.club).Centred(621, 590, 300, 300).With(static sign => sign.Color = Color.White.WithAlpha(0.3f)).Rect;
        _noClubsFound = Rect.AddLabel(Text("no_clubs_found"), Look.Text).With(static label => label.Size = 50).Even().Centred(621, 840, 900).Rect;
        Clear();
    }

    protected override void OnEnabled() => Hear(Club.SearchDataArrived, ShowFound);

    /// <summary>Nothing is sought yet.</summary>
    public void Clear()
    {
        (_field.Text, _sought, _nothing.Active, _noClubsFound.Active) = ("", "", true, false);
        _clubs.Clear();
        _list.Reload(0);
    }

    private void SearchClubButton()
    {
        if (_field.Text.Trim().Length == 0)
        {
            _field.Focus();
            return;
        }
        _sought = _field.Text.Trim();
        _clubs.Clear();
        _list.Reload(0);
        Repeat();
    }

    /// <summary>The player has asked a club, or asks it no more.</summary>
    public void Repeat()
    {
        if (_sought.Length > 0)
            APIManager.ClubsAPI.ClubSearch(_sought);
    }

    private void ShowFound()
    {
        _clubs.Clear();
        _clubs.AddRange(Club.clubSearchData.Where(static club => !Club.IsPlayerInAClub || club.clubId != Club.PlayersClubData.clubId));
        _nothing.Active = _noClubsFound.Active = _clubs.Count == 0;
        _list.Reload();
    }
}
