using Morvane.Engine;

namespace Morvane.Player;

// The player's consent to the use of their data. The answers are stored in the preferences. The settings file also contains a copy of
// UsercentricsInteraction, which replaces the preference when the file is loaded.
public sealed partial class PlayerSettingsSO
{
    /// <summary>
    /// Values of <see cref="UsercentricsInteraction"/>: the player's answer to the two consent questions. <see cref="ConsentPartlyAccepted"/> means
    /// that they agreed to only one of them.
    /// </summary>
    public const int ConsentAccepted = 0, ConsentDenied = 1, ConsentPartlyAccepted = 2, ConsentUnanswered = 3;

    private const string LastOpenedPromotedGameKey = "ad_interest";

    /// <summary>Whether the server requires consent to the use of data. Not saved, as the server sends this at each login.</summary>
    public bool CMPValueOn1;

    /// <summary>Whether the privacy settings have a switch for personalised ads. Not saved, as the server sends this at each login.</summary>
    public bool CMPPersonalized;

    public int UsercentricsInteraction
    {
        get => Preferences.GetInt("usercentrics_interaction", ConsentUnanswered);
        set
        {
            if (value is >= 0 and <= ConsentUnanswered)
                Preferences.Set("usercentrics_interaction", value);
            else
                Preferences.Delete("usercentrics_interaction");
        }
    }

    /// <summary>
    /// Whether data about the player may be collected. If the player hasn't answered yet, this is only allowed where no consent is required.
    /// </summary>
    public bool CanCollectData => UsercentricsInteraction switch
    {
        ConsentAccepted => true,
        ConsentUnanswered => !isUserFromEU && !CMPValueOn1,
        _ => false,
    };

    /// <summary>Whether the player allows the game to use their data to improve the game. This is the first consent question.</summary>
    public bool AllowDataForGameImprovement
    {
        get => Preferences.GetInt("improve_game", UsercentricsInteraction == ConsentAccepted ? 1 : 0) == 1;
        set => Preferences.Set("improve_game", value ? 1 : 0);
    }

    /// <summary>
    /// Whether the player allows personalised ads. This is the second consent question, and also a switch in the settings. True unless the player has
    /// refused.
    /// </summary>
    public bool AllowPersonalizedAds
    {
        get => Preferences.GetInt("allow_personalized_ads", HasRefusedConsent ? 0 : 1) == 1;
        set
        {
            // True is the default unless the player has refused, so it needs no preference.
            if (value && !HasRefusedConsent)
                Preferences.Delete("allow_personalized_ads");
            else
                Preferences.Set("allow_personalized_ads", value ? 1 : 0);
            if (!value)
                Preferences.Delete(LastOpenedPromotedGameKey);
        }
    }

    private bool HasRefusedConsent => UsercentricsInteraction is ConsentDenied or ConsentPartlyAccepted;

    /// <summary>
    /// The game that the player last opened in the list of other games. Ads show this game more often. Only stored if the player allows personalised
    /// ads.
    /// </summary>
    public string LastOpenedPromotedGame
    {
        get => CanStoreLastOpenedPromotedGame ? Preferences.GetText(LastOpenedPromotedGameKey) : "";
        set
        {
            if (CanStoreLastOpenedPromotedGame)
                Preferences.Set(LastOpenedPromotedGameKey, value);
        }
    }

    private bool CanStoreLastOpenedPromotedGame => AllowPersonalizedAds && (HasRefusedConsent || CanCollectData);

    /// <summary>Saves the settings after the consent dialogs have changed them.</summary>
    public void UsercentricsUpdated() => SavePlayerSettings();
}
