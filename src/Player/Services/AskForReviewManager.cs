using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Decides when advanced players may be asked to rate the game. After each refusal, they aren't asked for some time.</summary>
public sealed class AskForReviewManager : Behaviour
{
    private const string ViewedKey = "AskForReviewHasBeenViewed", ClosedTimeKey = "AskForReviewCooldownTime", CloseCountKey = "AskForReviewClosedCounter";

    public static AskForReviewManager Instance { get; private set; } = null!;

    /// <summary>False after a rating, for a week after the first refusal, and for a month after later ones.</summary>
    public bool CanShowAskForReview
    {
        get
        {
            if (App.Preferences.HasKey(ViewedKey))
                return false;
            _ = DateTime.TryParse(App.Preferences.GetText(ClosedTimeKey), CultureInfo.InvariantCulture, out var closed);
            var days = (App.Clock.UtcNow - closed).TotalDays;
            return App.Preferences.GetInt(CloseCountKey) switch { 0 => true, 1 => days >= 7, _ => days >= 30 };
        }
    }

    protected override void OnCreated() => Instance = this;

    /// <summary>Allows the player to be asked again.</summary>
    internal static void ResetAnswers()
    {
        foreach (var mark in (string[])[ViewedKey, ClosedTimeKey, CloseCountKey])
            MorvaneGame.App.Preferences.Delete(mark);
    }

    public void SetAskForReviewViewed() => App.Preferences.Set(ViewedKey, 1);

    public void CloseAskForReviewAction()
    {
        App.Preferences.Set(CloseCountKey, App.Preferences.GetInt(CloseCountKey) + 1);
        App.Preferences.Set(ClosedTimeKey, App.Clock.UtcNow.ToString(CultureInfo.InvariantCulture));
    }
}
