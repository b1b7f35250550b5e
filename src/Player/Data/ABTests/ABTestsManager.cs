namespace Morvane.Player;

/// <summary>Two tests that would distort each other's results. A player takes part in only one of them.</summary>
public sealed class MutuallyExclusivePairs(E_ABTest abTestA, E_ABTest abTestB)
{
    public E_ABTest abTestA { get; } = abTestA;
    public E_ABTest abTestB { get; } = abTestB;

    /// <summary>The one of these two tests in which the player takes part. Selected for each new player, and not saved.</summary>
    public E_ABTest winnerABTest;
}

/// <summary>The running A/B tests and the player's group in each.</summary>
public sealed class ABTestsManager(DevelopersPanelSO developersPanel, IReadOnlyList<ABTest> activeABTests,
    params IReadOnlyList<MutuallyExclusivePairs> exclusivePairs)
{
    private readonly Dictionary<E_ABTest, string> _cachedDictionaryOfABTests = [];

    public IReadOnlyList<ABTest> activeABTests { get; } = activeABTests;

    public void ClearCacheDictionary() => _cachedDictionaryOfABTests.Clear();

    /// <summary>Letter of the player's group; empty if there is no such test.</summary>
    public string GetABTestGroup(E_ABTest test)
    {
        if (!_cachedDictionaryOfABTests.ContainsKey(test) && FindActiveTest(test) is { } active)
            AddABTestToCachedDictionary(active);
        return _cachedDictionaryOfABTests.GetValueOrDefault(test, "");
    }

    public void AddABTestToCachedDictionary(ABTest test) => _cachedDictionaryOfABTests[test.abTest] = test.SelectedGroup;

    /// <summary>Assigns the player to a group of each test. The group is random, unless a developer has selected it.</summary>
    /// <param name="selectAfterReload">Only handles tests whose <see cref="ABTest.selectAfterUserReload"/> has this value. So far, always false.</param>
    public void GenerateABTests(bool selectAfterReload)
    {
        foreach (var test in activeABTests.Where(test => test.selectAfterUserReload == selectAfterReload))
        {
            if (!IsPlayerIncluded(test) || !test.IsInRightPlatform)
                continue;
            if (IsGroupForced(test.abTest))
                test.SelectedGroup = developersPanel.GetHardcodedGroup(test.abTest);
            else
                test.RandomlySelectAGroup();
            AddABTestToCachedDictionary(test);
        }
    }

    /// <summary>
    /// Whether a test belongs to an exclusive pair, and whether the player takes part in this test instead of the other one. If the test belongs to
    /// several pairs, only the last pair counts.
    /// </summary>
    public (bool InPair, bool Winner) ThisAbIsInExclusivePairAndIsWinner(E_ABTest test)
    {
        var pair = exclusivePairs.LastOrDefault(pair => pair.abTestA == test || pair.abTestB == test);
        return pair is null ? (false, false) : (true, pair.winnerABTest == test);
    }

    public void ProcessMutuallyExclusivePairs()
    {
        foreach (var pair in exclusivePairs)
        {
            var isFirstTestWinner = IsGroupForced(pair.abTestA) || !IsGroupForced(pair.abTestB) && MorvaneGame.App.Random.Fraction <= 0.5f;
            pair.winnerABTest = isFirstTestWinner ? pair.abTestA : pair.abTestB;
        }
    }

    public void SetABTestFromRecoveredAccount(int testId, string group)
    {
        if (FindActiveTest((E_ABTest)testId) is not { } active)
            return;
        active.SelectedGroup = group;
        AddABTestToCachedDictionary(active);
    }

    public void SendABTestsToServer()
    {
        foreach (var test in activeABTests.Where(IsPlayerIncluded))
            test.SentABTestToServer();
    }

    public List<E_ABTestGroup> GetGroupsFromABTest(E_ABTest test) => [.. FindActiveTest(test)?.groups.Select(known => known.group) ?? []];
    public bool IsABTestActive(E_ABTest test) => FindActiveTest(test) is not null;
    public bool DoesABTestRequireHC(E_ABTest test) => FindActiveTest(test) is { requiresHardClose: true };
    public bool IsABTestAfterUserReload(E_ABTest test) => FindActiveTest(test) is { selectAfterUserReload: true };

    private ABTest? FindActiveTest(E_ABTest test) => activeABTests.FirstOrDefault(active => active.abTest == test);

    private bool IsPlayerIncluded(ABTest test)
    {
        var (isInPair, isWinner) = ThisAbIsInExclusivePairAndIsWinner(test.abTest);
        return !isInPair || isWinner;
    }

    private bool IsGroupForced(E_ABTest test) =>
        GameManager.Instance.InDevelopment && developersPanel.UseSelectedABTestByDeveloper && developersPanel.IsABTestHardcoded(test);
}
