namespace Morvane.Game.DevTools;

/// <summary>
/// Developer screen to select A/B test groups and restart the game with them as a new player. Groups of all other tests are random, as usual.
/// </summary>
public sealed class DEV_HardSelectABTests() : DeveloperScreen("A/B TESTS"), IListSource
{
    private const string RandomGroup = "rnd";
    private const float RowHeight = 165;

    private readonly List<E_ABTest> _activeABTests = [];

    /// <summary>The selected groups. Tests without an entry get a random group.</summary>
    private Dictionary<E_ABTest, E_ABTestGroup> _tmpHardcodedABTests = [];
    private ListView _list = null!;
    private Button _proceedButton = null!;
    private Label _hardCloseRequiredLabel = null!;

    int IListSource.Count => _activeABTests.Count;
    float IListSource.GetCellSize(int index) => RowHeight;

    protected override void BuildContent(UIRect page)
    {
        var paper = AddContentPanel(page, 2010).Pin(Side.All);
        _list = paper.AddList(this).Fill(new Edges(0, 20));
        _hardCloseRequiredLabel = page.AddLabel("One of these tests needs a full restart of the game", Theme.StyleText).Centred(621, 2304).Pin(Side.Bottom);
        _hardCloseRequiredLabel.Color = Theme.Highlight;
        _proceedButton = page.AddButton(Theme.Jade, "PROCEED", SaveHardcodedABTestsAndRestart, fontSize: 80).At(171, 2388, 900, 180).Pin(Side.Bottom);
        page.AddLabel("Deletes all local data and begins as a new player", Theme.StyleNote).Centred(621, 2622).Pin(Side.Bottom).Color = Color.White;
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            DisplayABTests();
        base.ShowScreen(open);
    }

    private void DisplayABTests()
    {
        _tmpHardcodedABTests = [];
        _activeABTests.Clear();
        _activeABTests.AddRange(Enum.GetValues<E_ABTest>()
            .Where(static test => test == E_ABTest.ad_cooldown_geo || ABTests.abTestsManager.IsABTestActive(test)));
        _list.Reload();
        UpdateSelection();
    }

    private void Select(E_ABTest test, string group)
    {
        if (Enum.TryParse<E_ABTestGroup>(group, out var letter))
            _tmpHardcodedABTests[test] = letter;
        else
            _tmpHardcodedABTests.Remove(test);
        UpdateSelection();
    }

    private void UpdateSelection()
    {
        _proceedButton.SetLocked(_tmpHardcodedABTests.Count == 0);
        _hardCloseRequiredLabel.Object.Active = _tmpHardcodedABTests.Keys.Any(ABTests.abTestsManager.DoesABTestRequireHC);
    }

    private void SaveHardcodedABTestsAndRestart()
    {
        DataManager.Instance.DeleteAllLocalData();
        ABTests.abTestsManager.ClearCacheDictionary();
        var developers = ABTests.developersPanelSO;
        developers.UseSelectedABTestByDeveloper = true;
        developers.SetHardCoddedABTestsCollection(_tmpHardcodedABTests);
        developers.AlwaysArtTilesEnabled = false;
        ABTests.InterstitialAdCount = 0;
        GameManager.Instance.RestartGame();
    }

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var row = list.GetCell("", () => new Row(this));
        row.Refresh();
        return row;
    }

    private sealed class Row(DEV_HardSelectABTests owner) : ListCell
    {
        private Label _name = null!;
        private Dropdown _groups = null!;

        private E_ABTest Test => owner._activeABTests[Index];

        protected override void OnCreated()
        {
            Rect.Sized(1182, RowHeight);
            _name = Rect.AddLabel("", Theme.StyleText).At(48, 0, 820, RowHeight).AutoFit(30, 44);
            (_name.Align, _name.WordWrap) = (Align.Left, false);
            _groups = Rect.AddDropdown([RandomGroup], SelectGroup).At(894, 27, 240, 110);
            (_groups.Label!.FontSize, _groups.Label.Weight, _groups.Label.Color) = (44, FontWeight.Black, Theme.Ink);
            _groups.Rect.AddPicture(Picture.arrow_down, 44).Centred(192, 55);
            AddDivider(Rect);
        }

        public override void Refresh()
        {
            (_name.Text, _groups.Object.Name) = ($"[{(int)Test}] {Test}", $"{Test}");
            var groups = Test == E_ABTest.ad_cooldown_geo
                ? RunningABTests.AdCooldownTest.groups.Select(static known => known.group) : ABTests.abTestsManager.GetGroupsFromABTest(Test);
            _groups.Options = [RandomGroup, .. groups.Select(static group => $"{group}")];
            _groups.SelectedIndex = owner._tmpHardcodedABTests.TryGetValue(Test, out var forced)
                ? groups.Select((group, index) => group == forced ? index + 1 : 0).Max() : 0;
            UpdateColor();
        }

        private void SelectGroup(int index)
        {
            owner.Select(Test, _groups.Options[index]);
            UpdateColor();
        }

        private void UpdateColor() => _groups.Object.GetBehaviour<Image>()!.Color = _groups.SelectedIndex > 0 ? Color.FromHex("#BFE0F2") : Color.White;
    }
}
