using static Morvane.Game.E_SimpleDialogType;

namespace Morvane.Game;

/// <summary>Buttons and behaviour of a message.</summary>
/// <param name="YesTextKey">Text key of the "yes" button or the only button. Null to show a loading animation instead.</param>
/// <param name="NoTextKey">Text key of the "no" button; null if there is none.</param>
/// <param name="ClosesOnOutsideTap">Whether a tap outside the message closes it.</param>
public sealed record DialogRow(string? YesTextKey = null, string? NoTextKey = null, bool ClosesOnOutsideTap = false)
{
    /// <summary>Placeholders in the text, with their values. Markup in a value is interpreted, so escape text from outside the game.</summary>
    public (string Name, Func<string> Value)[] Placeholders { get; init; } = [];

    /// <summary>Returns a line to add below the text, or null if the player doesn't need it.</summary>
    public Func<string?> GetLastLine { get; init; } = static () => null;

    /// <summary>
    /// Called when the message appears. Returns the follow-up action, which runs after the player has pressed "yes" and the message has closed. Returns
    /// null if there is none.
    /// </summary>
    public Func<Action?>? CreateFollowUpAction { get; init; }

    /// <summary>Whether a tap outside the message also runs the action that <see cref="CreateFollowUpAction"/> has returned.</summary>
    public bool OutsideTapRunsFollowUpAction { get; init; }
}

/// <summary>Buttons, placeholders and actions of all messages. Add new messages here.</summary>
public static class DialogTable
{
    // Kinds of messages. Most rows are one of them, and only add placeholders or an action.
    private static readonly DialogRow Loading = new();
    private static readonly DialogRow Ok = new("ok_upper", ClosesOnOutsideTap: true);
    private static readonly DialogRow GotIt = new("got_it_upper", ClosesOnOutsideTap: true);
    private static readonly DialogRow OnlyOk = new("ok_upper");
    private static readonly DialogRow Claim = new("claim_upper");
    private static readonly DialogRow Question = new("yes_upper", "no_upper");

    private static readonly (string Name, Func<string> Value)[] ColorTagPlaceholders =
        [("{open_color_tag}", () => Theme.HighlightStartTag), ("{close_color_tag}", () => Theme.HighlightEndTag)];

    private static readonly (string Name, Func<string> Value)[] AccountPlaceholders = [("{account_provider}", () => $"{Accounts.AccountToDisconnect}")];

    private static readonly Dictionary<E_SimpleDialogType, DialogRow> _rows = new()
    {
        [none] = Loading with { ClosesOnOutsideTap = true },
        [no_internet_connection] = Ok with { CreateFollowUpAction = DialogActions.LogOfflineAndGetExitAction, OutsideTapRunsFollowUpAction = true },
        [you_need_to_download_this_font] = Question,
        [language_not_set_because_no_internet] = Ok,
        [claim_coins_due_invited_friends] = Claim,
        [kick_user_confirmation] = Question with
        {
            Placeholders = [("{username}", () => Markup.Escape(Profile.otherPlayerProfileData?.playerName))],
            CreateFollowUpAction = () => APIManager.ClubsAPI.KickPlayer,
        },
        [you_have_been_kicked] = Ok,
        [you_cannot_join_this_club_try_again] = Ok with { Placeholders = [("{time_value}", static () => LocalTime.FormatTimeLeft(Club.EarliestRejoinTime))] },
        [not_enough_wisdom_to_join_club] = Ok,
        [club_is_full] = Ok,
        [leave_current_club_and_join] = Question with
        {
            Placeholders = [("{club_name}", () => Markup.Escape(Club.clubProfileRequestedData.name))],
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
            Placeholders = [CreateNumberPlaceholder(() => InviteFriends.InvitedFriendTotalReward, "{coins_amount}"),
                CreateNumberPlaceholder(() => InviteFriends.InvitedFriendsRewards.Count, "{friends_amount}")],
        },
        [iap_not_initialized] = OnlyOk with { CreateFollowUpAction = DialogActions.CloseScreenOrGetShopExitAction },
        [purchase_completed] = OnlyOk with { CreateFollowUpAction = DialogActions.CloseOfferAndGetFollowUpAction },
        [purchase_waiting] = Ok,
        [store_failed] = Ok,
        [account_duplicated] = Question with { Placeholders = [("{provider_name}", () => GetProviderName(Accounts.CurrentProvider))] },
        [no_ad_available] = OnlyOk,
        [ask_for_review] = OnlyOk,
        [clubs_locked] = Ok with { Placeholders = [("{level_value}", () => "16")] },
        [club_full_cannot_join] = Ok,
        [join_request_not_found] = Ok,
        [help_not_found] = Ok,
        [help_is_full] = Ok,
        [exit_game] = Question,
        [downloading_season_addressable] = Loading,
        [download_season_addressable_failed] = Ok,
        [your_score_doesnt_count] = Ok,
        [confirm_remove_social_account] = Question with { Placeholders = AccountPlaceholders },
        [removing_social_account] = Loading with { Placeholders = AccountPlaceholders },
        [social_account_couldnt_be_removed] = Ok with { Placeholders = AccountPlaceholders },
        [social_account_successfully_removed] = Ok with { Placeholders = AccountPlaceholders },
        [manually_revoke_apple_tokens_explanation] = Ok,
        [confirm_tileset_purchase] = Question with
            { Placeholders = [.. ColorTagPlaceholders, CreateNumberPlaceholder(() => Tilesets.TilesetToPurchasePrice)] },
        [cant_purchase_tileset] = Ok with
        {
            Placeholders = [.. ColorTagPlaceholders, CreateNumberPlaceholder(() => Inventory.ZenSilver)],
            // The text sends players to the zen event, which they can't find before they have unlocked it.
            GetLastLine = () => ZenEvent.PlayerUnlockedEvent ? null : Text("zen_event_locked", ("level_value", ZenEventSO.LEVEL_TO_UNLOCK_EVENT)),
        },
        [downloading_selected_tileset] = Loading with
        {
            Placeholders = [("{tileset_name}", () => Theme.FormatHighlight(Text($"tileset_{Settings.selectedTileset}_name")))],
        },
        [download_tileset_failed] = Question with { Placeholders = ColorTagPlaceholders },
        [confirm_premium_avatar_purchase] = Question with
            { Placeholders = [.. ColorTagPlaceholders, CreateNumberPlaceholder(() => PremiumAvatars.AvatarToPurchasePrice)] },
        [confirm_booster_purchase] = Question with
        {
            Placeholders = [("{booster_type}", () => Text($"{Gameplay.SelectedBoosterToBeConfirmed}_capital"))],
        },
        [empty_tournament_response] = Ok with { CreateFollowUpAction = static () => Places.Leave, OutsideTapRunsFollowUpAction = true },
        [confirm_new_account] = Question,
        [personalized_ads_no] = OnlyOk,
        [personalized_ads_yes] = OnlyOk,
        [invited] = Ok with { Placeholders = [("{username}", () => Markup.Escape(InviteFriends.InviterName))] },
        [invitation_unknown] = Ok,
        [invitation_own_computer] = Ok,
        [invited_already] = Ok,
        [deletion_planned] = new("keep_account", "delete_anyway")
        {
            Placeholders = [("{date}", () => DateTexts.FormatDateInSentence(Accounts.DeletionDay ?? MorvaneGame.App.Clock.Now))],
        },
        [server_address] = Ok,
        [server_unknown] = Ok with { Placeholders = [("{host}", static () => Markup.Escape(ServerHost))] },
        [server_silent] = Ok with { Placeholders = [("{address}", static () => Markup.Escape(MorvaneGame.Settings.ServerAddress))] },
        [server_slow] = Ok,
        [server_untrusted] = Ok,
        [server_refuses] = Ok,
        [settings_unknown] = Ok with { Placeholders = [("{name}", static () => Markup.Escape(MorvaneGame.Settings.InvalidSettingName))] },
        [settings_damaged] = Ok,
        [cant_open] = Ok,
        [no_program_for_it] = Ok,
    };

    private static string ServerHost => Uri.TryCreate(MorvaneGame.Settings.ServerAddress, UriKind.Absolute, out var server) ? server.Host : "";

    public static DialogRow GetRow(E_SimpleDialogType type) => _rows[type];

    /// <summary>Returns the text of a message in the player's language.</summary>
    public static string GetText(E_SimpleDialogType type)
    {
        var row = GetRow(type);
        var text = Text($"dialog_{type}");
        foreach (var (name, value) in row.Placeholders)
            text = text.Replace(name, value());
        return row.GetLastLine() is { } lastLine ? $"{text}\n{lastLine}" : text;
    }

    /// <summary>Creates a placeholder for a number, whose digits are grouped as in "10 000".</summary>
    private static (string, Func<string>) CreateNumberPlaceholder(Func<int> value, string name = "{num}") =>
        (name, () => Notation.SpacedNumber(value()));

    private static string GetProviderName(E_AccountConnectProvider provider) =>
        Enum.IsDefined(provider) ? Text($"{provider}".ToLowerInvariant()) : "{provider_name}";
}
