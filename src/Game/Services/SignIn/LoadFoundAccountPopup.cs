using Morvane.Base;

namespace Morvane.Game;

/// <summary>
/// Asks new players whether to continue with an older account, if the server has found one for this computer. Shown while the game loads.
/// </summary>
public sealed class LoadFoundAccountPopup : ScreenBase
{
    private const float ResponseTimeoutSeconds = 4;

    private Label _accountLabel = null!, _questionLabel = null!;
    private ProfileAvatarSetter _portrait = null!;
    private SimpleDialog _simpleDialog = null!;
    private JsonData _recoverableAccount;
    private Choice _choice;

    private enum Choice
    {
        None,

        /// <summary>The player continues with the new account.</summary>
        NewAccount,

        /// <summary>The player wants the found account, but the server hasn't responded yet.</summary>
        FoundAccountRequested,

        /// <summary>The game restarts with the found account.</summary>
        FoundAccountLoaded,
    }

    /// <summary>True once the found account has replaced the new one. The game then restarts.</summary>
    public bool userAcceptedLoadFoundAccount => _choice == Choice.FoundAccountLoaded;

    private static GameManager Game => GameManager.Instance;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("account_found_upper"), 1030, 1180);
        var panel = window.AddDarkTextPanel("").At(44, 220, 942, 380);
        _accountLabel = panel.AddLabel("", Theme.StyleHeading);
        _accountLabel.Color = Color.White;
        _accountLabel.WordWrap = false;
        _accountLabel.AutoFit(40, 68).Fill(new Edges(40, 96, 40, 30));
        _portrait = window.AddPortrait(150).Centred(515, 220);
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
        _choice = Choice.None;
        _recoverableAccount = Game.RecoverableAccount!.Value;
        var foundName = FormatLine("recover_other_account_user", "{username}", _recoverableAccount["username"].Text);
        var foundLevel = FormatLine("recover_other_account_level", "{level}", Notation.SpacedNumber(_recoverableAccount["max_level"].Int));
        _accountLabel.Text = $"{foundName}\n{foundLevel}";
        // Older servers don't send the avatar. The portrait is then a placeholder.
        _portrait.SetAvatar(_recoverableAccount["avatar"].Int);
        _questionLabel.Text = Text("recover_other_account_question",
            ("username", Markup.Escape(Profile.DisplayName)),
            ("level", Notation.SpacedNumber(Progress.LastAvailableLevel)));
    }

    /// <summary>Returns a text with a value in the place of its placeholder. The text can have highlighted words.</summary>
    private static string FormatLine(string textKey, string placeholder, string value) => Text(textKey)
        .Replace(placeholder, Markup.Escape(value))
        .Replace("{open_color_tag}", Theme.HighlightStartTag)
        .Replace("{close_color_tag}", Theme.HighlightEndTag);

    /// <summary>
    /// Waits for the player's choice. If the player wants the found account, the game restarts with it, even if the server doesn't respond in time.
    /// </summary>
    public IEnumerator<Wait> C_WaitForResponses()
    {
        var secondsLeft = ResponseTimeoutSeconds;
        while (_choice is Choice.None or Choice.FoundAccountRequested)
        {
            if (_choice == Choice.FoundAccountRequested)
                secondsLeft -= App.Clock.DeltaSeconds;
            if (secondsLeft < 0)
            {
                Log.Breadcrumb("Waited for 4 seconds. Going to LoadingScene");
                // The restart also ends this task.
                APIManager.RestartWithFoundAccount();
            }
            yield return Wait.NextFrame;
        }
    }

    private void ButtonYes()
    {
        if (_choice != Choice.None)
            return;
        _choice = Choice.FoundAccountRequested;
        Game.OtherAccountLoaded = true;
        APIManager.RemoveOldUser(LoadFoundAccount);
        ShowScreen(false);
    }

    private void LoadFoundAccount()
    {
        _choice = Choice.FoundAccountLoaded;
        var userId = _recoverableAccount["user_id"].Text;
        var accessToken = _recoverableAccount["access_token"].Text;
        DataManager.Instance.ReplaceAccount(userId, accessToken, Game.ABTests, Game.DailyChallenges);
    }

    private void ButtonNo()
    {
        if (_choice != Choice.None)
            return;
        _simpleDialog.SetSimpleDialog(E_SimpleDialogType.confirm_new_account, ConfirmNewAccount);
        _simpleDialog.ShowScreen(true);
    }

    private void ConfirmNewAccount()
    {
        _choice = Choice.NewAccount;
        Game.ClearRecoverableAccount();
        ShowScreen(false);
    }
}
