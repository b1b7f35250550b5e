namespace Morvane.Game.DevTools;

/// <summary>
/// Developer screen to select the groups of A/B tests, and to restart the game as a new player in these groups. All other groups are random, as usual.
/// </summary>
public sealed class DEV_HardSelectABTests() : DeveloperScreen("A/B TESTS"), IListSource
{
    private const string RandomGroup = "rnd";
    private const float RowHeight = 165;

    private readonly List<E_ABTest> _activeABTests = [];

    /// <summary>The selected groups. Tests without an entry get a random group.</summary>
    private Dictionary<E_ABTest, E_ABTestGroup> _tmpHardcodedABTests = [];
    private ListView _testList = null!;
    private Button _proceedButton = null!;
    private Label _hardCloseRequiredLabel = null!;

    int IListSource.CellCount => _activeABTests.Count;
    float IListSource.GetCellSize(int index) => RowHeight;

    protected override void BuildContent(UIRect page)
    {
        var panel = AddContentPanel(page, 2010).Pin(Side.All);
        _testList = panel.AddList(this).Fill(new Edges(0, 20));
        _hardCloseRequiredLabel = page.AddLabel("One of these tests needs a full restart of the game", Theme.StyleText).Centred(621, 2304).Pin(Side.Bottom);
        _hardCloseRequiredLabel.Color = Theme.Highlight;
        _proceedButton = page.AddButton(Theme.Jade, "PROCEED", SaveHardcodedABTestsAndRestart, fontSize: 80).At(171, 2388, 900, 180).Pin(Side.Bottom);
        page.AddLabel("Deletes all local data and begins as a new player", Theme.StyleFootnote).Centred(621, 2622).Pin(Side.Bottom).Color = Color.White;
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
        _testList.Reload();
        UpdateSelection();
    }

    private void Select(E_ABTest test, string groupName)
    {
        if (Enum.TryParse<E_ABTestGroup>(groupName, out var selectedGroup))
            _tmpHardcodedABTests[test] = selectedGroup;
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
        var panelSettings = ABTests.developersPanelSO;
        panelSettings.UseSelectedABTestByDeveloper = true;
        panelSettings.SetHardCoddedABTestsCollection(_tmpHardcodedABTests);
        panelSettings.AlwaysArtTilesEnabled = false;
        ABTests.InterstitialAdCount = 0;
        GameManager.Instance.RestartGame();
    }

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var row = list.GetCell("", () => new TestRow(this));
        row.Refresh();
        return row;
    }

    private sealed class TestRow(DEV_HardSelectABTests owner) : ListCell
    {
        private Label _testNameLabel = null!;
        private Dropdown _groupDropdown = null!;

        private E_ABTest ShownTest => owner._activeABTests[CellIndex];

        protected override void OnCreated()
        {
            Rect.Sized(1182, RowHeight);
            _testNameLabel = Rect.AddLabel("", Theme.StyleText).At(48, 0, 820, RowHeight).AutoFit(30, 44);
            _testNameLabel.Align = Align.Left;
            _testNameLabel.WordWrap = false;
            _groupDropdown = Rect.AddDropdown([RandomGroup], SelectGroup).At(894, 27, 240, 110);
            _groupDropdown.Label!.FontSize = 44;
            _groupDropdown.Label.Weight = FontWeight.Black;
            _groupDropdown.Label.Color = Theme.Ink;
            _groupDropdown.Rect.AddPicture(Picture.arrow_down, 44).Centred(192, 55);
            AddDivider(Rect);
        }

        public override void Refresh()
        {
            _testNameLabel.Text = $"[{(int)ShownTest}] {ShownTest}";
            _groupDropdown.Object.Name = $"{ShownTest}";
            List<E_ABTestGroup> groups = ShownTest == E_ABTest.ad_cooldown_geo
                ? [.. RunningABTests.AdCooldownTest.groups.Select(static known => known.group)]
                : [.. ABTests.abTestsManager.GetGroupsFromABTest(ShownTest)];
            _groupDropdown.Options = [RandomGroup, .. groups.Select(static group => $"{group}")];
            var isSelected = owner._tmpHardcodedABTests.TryGetValue(ShownTest, out var selectedGroup);
            // The first option is the random group.
            _groupDropdown.SelectedIndex = isSelected ? groups.IndexOf(selectedGroup) + 1 : 0;
            UpdateDropdownColor();
        }

        private void SelectGroup(int index)
        {
            owner.Select(ShownTest, _groupDropdown.Options[index]);
            UpdateDropdownColor();
        }

        private void UpdateDropdownColor()
        {
            var isSelected = _groupDropdown.SelectedIndex > 0;
            _groupDropdown.Object.GetBehaviour<Image>()!.Color = isSelected ? Color.FromHex("#BFE0F2") : Color.White;
        }
    }
}
