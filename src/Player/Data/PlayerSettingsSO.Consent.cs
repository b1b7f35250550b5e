using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Settings that are preferences of their own.</summary>
public sealed partial class PlayerSettingsSO
{
    /// <summary>Answers to the question of consent. Granular: chosen one by one.</summary>
    public const int AcceptAll = 0, DenyAll = 1, Granular = 2, NoInteraction = 3;

    private const string AD_INTEREST = "ad_interest";

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public int UsercentricsInteraction
    {
        get => Preferences.GetInt("usercentrics_interaction", NoInteraction);
        set
        {
            if (value is >= 0 and <= NoInteraction)
                Preferences.Set("usercentrics_interaction", value);
            else
                Preferences.Delete("usercentrics_interaction");
        }
    }

    /// <summary>Whether data about the player may be collected: not before an answer that somebody waits for, and not after a "no".</summary>
    public bool MayCollectData => UsercentricsInteraction switch
    {
        AcceptAll => true,
        NoInteraction => !isUserFromEU && !CMPValueOn1,
        _ => false,
    };

    public bool TileAnimationsSettingHasBeenManuallySet
    {
        get => Preferences.GetInt("tile_animations_setting_set") == 1;
        set => Preferences.Mark("tile_animations_setting_set", value);
    }

    public bool BreakingBlocksAnimationsHasBeenManuallySet
    {
        get => Preferences.GetInt("breaking_blocks_animation_settings_set") == 1;
        set => Preferences.Mark("breaking_blocks_animation_settings_set", value);
    }

    /// <summary>What was said to one of the two questions of consent alone.</summary>
    public bool MayImproveGame
    {
        get => Preferences.GetInt("improve_game", UsercentricsInteraction == AcceptAll ? 1 : 0) == 1;
        set => Preferences.Set("improve_game", value ? 1 : 0);
    }

    /// <summary>The other one. It can be changed later; who was never asked has not refused, and who has refused all did so here, too.</summary>
    public bool AllowPersonalizedAds
    {
        get => Preferences.GetInt("allow_personalized_ads", HasRefused ? 0 : 1) == 1;
        set
        {
            if (value && !HasRefused)
                Preferences.Delete("allow_personalized_ads");
            else
                Preferences.Set("allow_personalized_ads", value ? 1 : 0);
            if (!value)
                Preferences.Delete(AD_INTEREST);
        }
    }

    private bool HasRefused => UsercentricsInteraction is DenyAll or Granular;

    /// <summary>The other game of the makers that the player has looked at last. Nothing is noted of it where he doesn't want that.</summary>
    public string AdInterest
    {
        get => MayNoteInterest ? Preferences.GetText(AD_INTEREST) : "";
        set
        {
            if (MayNoteInterest)
                Preferences.Set(AD_INTEREST, value);
        }
    }

    private bool MayNoteInterest => AllowPersonalizedAds && (HasRefused || MayCollectData);

    /// <summary>The consent flow has changed its fields.</summary>
    public void UsercentricsUpdated() => SavePlayerSettings();
}
