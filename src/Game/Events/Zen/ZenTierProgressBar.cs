namespace Morvane.Game;

/// <summary>Shows how many levels of the current tier the player has won, and a medal with the number of this tier.</summary>
internal sealed class ZenTierProgressBar
{
    private readonly ProgressBar _bar;
    private readonly Label _levelCountLabel;
    private readonly Image _medal;
    private readonly Label _tierLabel;

    /// <summary>Panel that contains the bar and the medal.</summary>
    public UIRect Panel { get; }

    /// <param name="panel">Empty panel that covers the page of the event.</param>
    public ZenTierProgressBar(UIRect panel)
    {
        Panel = panel;
        _bar = panel.AddProgressBar(Picture.filling_lavender).At(150, 412, 780, 72);
        _levelCountLabel = panel.AddLabel("").StyleForColor(Theme.Violet, 54).Centred(540, 446, 400, 70);
        _medal = panel.AddPicture(Picture.tier_medal).Centred(972, 448, 172, 172);
        _tierLabel = _medal.AddLabel("").StyleForColor(Theme.Violet, 74).Centred(86, 84, 116, 94);
    }

    /// <summary>Moves the bar from an earlier progress to the current one, by one step for each level won.</summary>
    /// <param name="progress">Earlier progress, as the number of levels won for the event.</param>
    public IEnumerator<Wait> C_ProgressBar(int progress)
    {
        Panel.App.Tweens.Kill(_bar);
        ShowTexts(progress);
        _bar.Progress = ZenEvent.GetProgressToNextTier(progress);
        while (progress < ZenEvent.CurrentEventProgress)
        {
            progress++;
            yield return Wait.For(_bar.AnimateTo(ZenEvent.GetProgressToNextTier(progress), 1).SetEase(Ease.OutSine));
            ShowTexts(progress);
        }
    }

    private void ShowTexts(int progress)
    {
        var nextTier = ZenEvent.GetNextTierData(progress);
        if (nextTier is null)
            return;
        _levelCountLabel.Text = $"{ZenEvent.GetLocalTierProgress(progress)}/{nextTier.levels}";
        _tierLabel.Text = $"{nextTier.tierIndex}";
        var isLastTier = nextTier.tierIndex == ZenEvent.TiersData.Count - 1;
        _medal.Show(isLastTier ? Picture.tier_medal_last : Picture.tier_medal);
    }
}
