using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Decides whether the player may be asked to rate the game. After each refusal, the game doesn't ask again for some time.</summary>
public sealed class AskForReviewManager : Behaviour
{
    private const string ViewedKey = "AskForReviewHasBeenViewed", ClosedTimeKey = "AskForReviewCooldownTime", CloseCountKey = "AskForReviewClosedCounter";

    public static AskForReviewManager Instance { get; private set; } = null!;

    /// <summary>False if the player has rated the game, for 7 days after the first refusal, and for 30 days after each later one.</summary>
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

    /// <summary>Called when the player has rated the game. They aren't asked again.</summary>
    public void SetAskForReviewViewed() => App.Preferences.Set(ViewedKey, 1);

    /// <summary>Called when the player closes the window without a rating.</summary>
    public void CloseAskForReviewAction()
    {
        App.Preferences.Set(CloseCountKey, App.Preferences.GetInt(CloseCountKey) + 1);
        App.Preferences.Set(ClosedTimeKey, App.Clock.UtcNow.ToString(CultureInfo.InvariantCulture));
    }
}
