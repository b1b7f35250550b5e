using Morvane.Base;

namespace Morvane.Game;

/// <summary>
/// Asks new players whether to continue with an older account, if the server has found one for this computer. Shown while the game loads.
/// </summary>
public sealed class LoadFoundAccountPopup : ScreenBase
{
    private const float ResponseTimeoutSeconds = 4;

    private Label _accountLabel = null!, _questionLabel = null!;
    private SimpleDialog _simpleDialog = null!;
    private JsonData _recoverableAccount;
    private bool _buttonPressed;

    /// <summary>
    /// True once the player has declined the found account, or has accepted it and the server has responded or the timeout has passed.
    /// </summary>
    private bool _userResponse;

    /// <summary>True while the timeout for the server's response is running.</summary>
    private bool _startWaitCounter;

    /// <summary>
    /// True once the player has accepted the found account, and the server has responded or the timeout has passed. The game then restarts with that
    /// account.
    /// </summary>
    public bool userAcceptedLoadFoundAccount { get; private set; }

    private static GameManager Game => GameManager.Instance;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("account_found_upper"), 1030, 1180);
        var panel = window.AddDarkTextPanel("").At(44, 220, 942, 380);
        _accountLabel = panel.AddLabel("", Theme.StyleHeading).With(static label => (label.Color, label.WordWrap) = (Color.White, false))
            .AutoFit(40, 68).Fill(new Edges(40, 96, 40, 30));
        window.AddPortrait(150).Centred(515, 220).SetAvatar(true, Profile.selfPlayerProfileData.PlayerAvatarIndex, "", "", 0);
        _questionLabel = window.AddLabel("", Theme.StyleText).BalanceLines().Centred(515, 720, 880, 200).AutoFit(34, 46);
        window.AddButton(Theme.Lavender, Text("no_upper"), ButtonNo, fontSize: 84).At(60, 900, 436, 190).Named("KeepNewAccount");
        window.AddButton(Theme.Jade, Text("yes_upper"), ButtonYes, fontSize: 84).At(534, 900, 436, 190).Named("LoadFoundAccount");
        _simpleDialog = App.Scenes[SceneNames.Loading]!.Root.AddScreen(new SimpleDialog());
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            SetData();
        base.ShowScreen(open);
    }

    private void SetData()
    {
        (_userResponse, _buttonPressed, _recoverableAccount) = (false, false, Game.RecoverableAccount!.Value);
        _accountLabel.Text = FormatLine("recover_other_account_user", "{username}", _recoverableAccount["username"].Text) + "\n"
            + FormatLine("recover_other_account_level", "{level}", Notation.SpacedNumber(_recoverableAccount["max_level"].Int));
        _questionLabel.Text = Text("recover_other_account_question",
            ("username", Markup.Escape(Profile.DisplayName)),
            ("level", Notation.SpacedNumber(Progress.LastAvailableLevel)));

        string FormatLine(string key, string placeholder, string value) => Text(key).Replace(placeholder, Markup.Escape(value))
            .Replace("{open_color_tag}", Theme.HighlightStartTag).Replace("{close_color_tag}", Theme.HighlightEndTag);
    }

    private void ButtonYes()
    {
        if (_buttonPressed)
            return;
        _buttonPressed = Game.OtherAccountLoaded = true;
        APIManager.RemoveOldUser(LoadFoundAccount);
        _startWaitCounter = true;
        ShowScreen(false);
    }

    private void LoadFoundAccount()
    {
        _userResponse = userAcceptedLoadFoundAccount = true;
        APIManager.AccountConnectAPI.ReplaceAccount(_recoverableAccount["user_id"].Text, _recoverableAccount["access_token"].Text, Game.ABTests,
            Game.DailyChallenges);
    }

    private void ButtonNo()
    {
        if (_buttonPressed)
            return;
        _simpleDialog.SetSimpleDialog(E_SimpleDialogType.confirm_new_account, ConfirmNewAccount);
        _simpleDialog.ShowScreen(true);
    }

    private void ConfirmNewAccount()
    {
        _userResponse = _buttonPressed = true;
        Game.ClearRecoverableAccount();
        ShowScreen(false);
    }

    /// <summary>
    /// Waits for the player's choice. If the player wants the found account, the game restarts with it, even if the server doesn't respond in time.
    /// </summary>
    public IEnumerator<Wait> C_WaitForResponses()
    {
        var secondsLeft = ResponseTimeoutSeconds;
        while (!_userResponse)
        {
            if (_startWaitCounter && (secondsLeft -= App.Clock.DeltaSeconds) < 0)
            {
                Log.Breadcrumb("Waited for 4 seconds. Going to LoadingScene");
                APIManager.RestartWithFoundAccount();
            }
            yield return Wait.NextFrame;
        }
    }
}
