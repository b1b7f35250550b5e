using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Decides whether the player may be asked to rate the game. After each refusal, the game doesn't ask again for some time.</summary>
public sealed class AskForReviewManager : Behaviour
{
    private const string RatedKey = "AskForReviewHasBeenViewed", LastRefusalTimeKey = "AskForReviewCooldownTime", RefusalCountKey = "AskForReviewClosedCounter";

    public static AskForReviewManager Instance { get; private set; } = null!;

    /// <summary>
    /// False once the player has rated the game. Also false for 7 days after the first refusal, and for 30 days after each later one.
    /// </summary>
    public bool CanShowAskForReview
    {
        get
        {
            if (App.Preferences.HasKey(RatedKey))
                return false;
            _ = DateTime.TryParse(App.Preferences.GetText(LastRefusalTimeKey), CultureInfo.InvariantCulture, out var lastRefusalTime);
            var daysSinceRefusal = (App.Clock.UtcNow - lastRefusalTime).TotalDays;
            return App.Preferences.GetInt(RefusalCountKey) switch
            {
                0 => true,
                1 => daysSinceRefusal >= 7,
                _ => daysSinceRefusal >= 30,
            };
        }
    }

    protected override void OnCreated() => Instance = this;

    /// <summary>Allows the player to be asked again.</summary>
    internal static void ResetReviewState()
    {
        var preferences = MorvaneGame.App.Preferences;
        preferences.Delete(RatedKey);
        preferences.Delete(LastRefusalTimeKey);
        preferences.Delete(RefusalCountKey);
    }

    /// <summary>Called when the player has rated the game. They aren't asked again.</summary>
    public void SetAskForReviewViewed() => App.Preferences.Set(RatedKey, 1);

    /// <summary>Called when the player closes the window without a rating.</summary>
    public void CloseAskForReviewAction()
    {
        var refusalCount = App.Preferences.GetInt(RefusalCountKey) + 1;
        App.Preferences.Set(RefusalCountKey, refusalCount);
        App.Preferences.Set(LastRefusalTimeKey, App.Clock.UtcNow.ToString(CultureInfo.InvariantCulture));
    }
}
