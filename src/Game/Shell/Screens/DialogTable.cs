using static Morvane.Game.E_SimpleDialogType;

namespace Morvane.Game;

/// <summary>Buttons and behaviour of a message.</summary>
/// <param name="Yes">Text key of the "yes" or only button. Null shows a loading animation instead.</param>
/// <param name="No">Text key of the "no" button; null if there is none.</param>
/// <param name="TapCloses">Whether a tap beside the message closes it.</param>
public sealed record DialogRow(string? Yes = null, string? No = null, bool TapCloses = false)
{
    /// <summary>Placeholders in the text, with their values. Markup in a value is interpreted, so escape text from outside the game.</summary>
    public (string Name, Func<string> Value)[] Words { get; init; } = [];

    /// <summary>
    /// Called when the message appears. Returns an action to run after the player has chosen "yes" and the message has closed, or null.
    /// </summary>
    public Func<Action?>? Appears { get; init; }

    /// <summary>Whether a tap beside the message also runs the action that <see cref="Appears"/> returned.</summary>
    public bool TapGoesOn { get; init; }
}

/// <summary>Table of all messages. Add new ones here.</summary>
public static partial class DialogTable
{
    private static readonly DialogRow Wait = new(), Ok = new("ok_upper", TapCloses: true), GotIt = new("got_it_upper", TapCloses: true),
        OnlyOk = new("ok_upper"), Claim = new("claim_upper"), Question = new("yes_upper", "no_upper");

    private static readonly (string, Func<string>)[] Marks =
        [("{open_color_tag}", () => Look.HighlightBegins), ("{close_color_tag}", () => Look.HighlightEnds)];

    private static readonly (string, Func<string>)[] AccountToRemove = [("{account_provider}", () => $"{Accounts.AccountToDisconnect}")];

    private static readonly Dictionary<E_SimpleDialogType, DialogRow> _rows = new()
    {
        [none] = Wait with { TapCloses = true },
        [no_internet_connection] = Ok with { Appears = TellOffline, TapGoesOn = true },
        [you_need_to_download_this_font] = Question,
        [language_not_set_because_no_internet] = Ok,
        [claim_coins_due_invited_friends] = Claim,
        [kick_user_confirmation] = Question with
        {
            Words = [("{username}", () => Literal(Profile.otherPlayerProfileData?.playerName))],
            Appears = () => APIManager.ClubsAPI.KickPlayer,
        },
        [you_have_been_kicked] = Ok,
        [you_cannot_join_this_club_try_again] = Ok with { Words = [("{time_value}", static () => LocalTime.Countdown(Club.OpenAgain))] },
        [not_enough_wisdom_to_join_club] = Ok,
        [club_is_full] = Ok,
        [leave_current_club_and_join] = Question with
        {
            Words = [("{club_name}", () => Literal(Club.clubProfileRequestedData.name))],
        },
        [request_to_join_sent] = Ok,
        [request_to_join_cancelled] = Ok,
        [you_become_club_leader] = GotIt,
        [do_you_want_to_leave_club] = Question,
        [you_will_receive_when_friend_reaches_12] = GotIt,
        [start_this_level_again] = Question,
        [download_dlc_chapter] = Ok,
        [claim_coins_due_many_invited_friends] = Claim with
        {
            Words = [Number(() => InviteFriends.InvitedFriendTotalReward, "{coins_amount}"),
                Number(() => InviteFriends.InvitedFriendsRewards.Count, "{friends_amount}")],
        },
        [iap_not_initialized] = OnlyOk with { Appears = LeaveWhatNeedsTheShop },
        [purchase_completed] = OnlyOk with { Appears = LeaveOffer },
        [purchase_waiting] = Ok,
        [store_failed] = Ok,
        [account_duplicated] = Question with { Words = [("{provider_name}", () => ProviderName(Accounts.CurrentProvider))] },
        [no_ad_available] = OnlyOk,
        [ask_for_review] = OnlyOk,
        [clubs_locked] = Ok with { Words = [("{level_value}", () => "16")] },
        [club_full_cannot_join] = Ok,
        [join_request_not_found] = Ok,
        [help_not_found] = Ok,
        [help_is_full] = Ok,
        [exit_game] = Question,
        [downloading_season_addressable] = Wait,
        [download_season_addressable_failed] = Ok,
        [your_score_doesnt_count] = Ok,
        [confirm_remove_social_account] = Question with { Words = AccountToRemove },
        [removing_social_account] = Wait with { Words = AccountToRemove },
        [social_account_couldnt_be_removed] = Ok with { Words = AccountToRemove },
        [social_account_successfully_removed] = Ok with { Words = AccountToRemove },
        [manually_revoke_apple_tokens_explanation] = Ok,
        [confirm_tileset_purchase] = Question with { Words = [.. Marks, Number(() => Tilesets.TilesetToPurchasePrice)] },
        [cant_purchase_tileset] = Ok with { Words = [.. Marks, Number(() => Inventory.ZenSilver)] },
        [downloading_selected_tileset] = Wait with
        {
            Words = [("{tileset_name}", () => Look.Highlighted(Text($"tileset_{Settings.selectedTileset}_name")))],
        },
        [download_tileset_failed] = Question with { Words = Marks },
        [confirm_premium_avatar_purchase] = Question with { Words = [.. Marks, Number(() => PremiumAvatars.AvatarToPurchasePrice)] },
        [confirm_booster_purchase] = Question with
        {
            Words = [("{booster_type}", () => Text($"{Gameplay.SelectedBoosterToBeConfirmed}_capital"))],
        },
        [empty_tournament_response] = Ok with { Appears = static () => Places.Leave, TapGoesOn = true },
        [confirm_new_account] = Question,
        [personalized_ads_no] = OnlyOk,
        [personalized_ads_yes] = OnlyOk,
        [invited] = Ok with { Words = [("{username}", () => Literal(InviteFriends.InviterName))] },
        [invitation_unknown] = Ok,
        [invitation_own_computer] = Ok,
        [invited_already] = Ok,
        [deletion_planned] = new("keep_account", "delete_anyway")
        {
            Words = [("{date}", () => LocalizationManager.GetDateInSentence(Accounts.DeletionDay ?? MorvaneGame.App.Clock.Now))],
        },
        [server_address] = Ok,
        [server_unknown] = Ok with { Words = [("{host}", static () => Literal(HostOfServer))] },
        [server_silent] = Ok with { Words = [("{address}", static () => Literal(MorvaneGame.Settings.Server))] },
        [server_slow] = Ok,
        [server_untrusted] = Ok,
        [server_refuses] = Ok,
        [settings_unknown] = Ok with { Words = [("{name}", static () => Literal(MorvaneGame.Settings.Slip))] },
        [settings_damaged] = Ok,
        [cant_open] = Ok,
        [no_program_for_it] = Ok,
    };

    public static DialogRow Of(E_SimpleDialogType type) => _rows.GetValueOrDefault(type, _rows[none]);

    /// <summary>Returns the text of a message in the player's language.</summary>
    public static string TextOf(E_SimpleDialogType type)
    {
        var text = Text($"dialog_{type}");
        foreach (var (name, value) in Of(type).Words)
            text = text.Replace(name, value());
        return text;
    }
}
