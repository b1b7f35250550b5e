namespace Morvane.Game;

/// <summary>Searches for clubs by name.</summary>
public sealed class ClubSearch : Behaviour
{
    private readonly List<ClubDataOnJoinTab> _clubs = [];
    private InputField _searchField = null!;
    private ListView _clubList = null!;
    private UIRect _emptyState = null!, _offlineMessage = null!;
    private Label _hintLabel = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;

    /// <summary>Last search text; empty if there was none.</summary>
    private string _lastQuery = "";

    /// <summary>
    /// True from a search until its results arrive. Ignore results at other times: the player has left the page since, or has searched on another one.
    /// </summary>
    private bool _isSearching;

    protected override void OnCreated()
    {
        _searchField = Rect.AddInputField(Text("club_search_placeholder")).At(40, 40, 932, 150);
        _searchField.Object.Add(new InputFieldHelper(InputFieldHelper.MaxDescriptionLength));
        _searchField.Label.FontSize = 58;
        _searchField.HintLabel.FontSize = 58;
        _searchField.TypingEnded += reason =>
        {
            if (reason == TypingEndReason.Done)
                SearchClubButton();
        };
        Rect.AddRowButton(Theme.Blue, "", SearchClubButton, Picture.search_white, 66).At(996, 37, 206, 156).Named("SearchButton");
        _clubList = Rect.AddList<ClubDataOnJoinTab, JoinClubInfoCellview>(_clubs, 212, 12).Fill(new Edges(40, 230, 40, 0));
        _clubList.SpaceAfter = 30;
        _emptyState = Rect.AddRect("Nothing").Fill(new Edges(0, 230, 0, 0));
        _emptyState.AddEmblem(230).Centred(452, 360).Show(2, 16);
        _emptyState.AddEmblem(230).Centred(790, 360).Show(1, 4);
        _emptyState.AddEmblem(310).Centred(621, 340).Show(0, 0);
        _hintLabel = _emptyState.AddLabel("", Theme.StyleText);
        _hintLabel.FontSize = 50;
        _hintLabel.BalanceLines().Centred(621, 620, 900);
        _offlineMessage = Rect.AddOfflineMessage(700, retry: SearchClubButton);
        _loader = Rect.AddLoader();
        // Results may also arrive while another tab is open.
        Listen(Club.SearchResultsReceived, ShowResults);
        Clear();
    }

    public void Clear()
    {
        _searchField.Text = "";
        _lastQuery = "";
        _isSearching = false;
        RemoveResults();
        _emptyState.Active = true;
        _hintLabel.Text = Text("objective_desc_join_a_club");
    }

    private void RemoveResults()
    {
        _clubs.Clear();
        _clubList.Reload(0);
        _emptyState.Active = false;
        _offlineMessage.Active = false;
        _loader.StopLoader();
    }

    /// <summary>Searches for clubs with the entered name.</summary>
    private void SearchClubButton()
    {
        var query = _searchField.Text.Trim();
        if (query.Length == 0)
        {
            _searchField.Focus();
            return;
        }
        _lastQuery = query;
        RemoveResults();
        _loader.StartLoader(0.3f);
        RequestClubs(showNoInternetPopup: true);
    }

    /// <summary>
    /// Repeats the last search, e.g. after a request to join was sent or cancelled. Shows no message if that fails, as the player may already have left
    /// the clubs.
    /// </summary>
    public void RepeatSearch()
    {
        if (_lastQuery.Length > 0)
            RequestClubs(showNoInternetPopup: false);
    }

    private void RequestClubs(bool showNoInternetPopup)
    {
        _isSearching = true;
        APIManager.ClubsAPI.ClubSearch(_lastQuery, showNoInternetPopup, onFailed: ShowOfflineMessage);
    }

    /// <summary>Shows an offline message if there are no earlier results to show.</summary>
    private void ShowOfflineMessage()
    {
        if (!_isSearching || _clubs.Count > 0)
            return;
        RemoveResults();
        _offlineMessage.Active = true;
    }

    private void ShowResults()
    {
        if (!_isSearching)
            return;
        _isSearching = false;
        _loader.StopLoader();
        _offlineMessage.Active = false;
        _clubs.Clear();
        _clubs.AddRange(Club.clubSearchData.Where(static club => !IsOwnClub(club)));
        _emptyState.Active = _clubs.Count == 0;
        _hintLabel.Text = Text("no_clubs_found");
        _clubList.Reload();
    }

    private static bool IsOwnClub(ClubDataOnJoinTab club) => Club.IsPlayerInAClub && club.clubId == Club.PlayersClubData.clubId;
}
