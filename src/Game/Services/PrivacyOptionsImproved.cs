using System.Text;

namespace Morvane.Game;

/// <summary>Lets players see and decide how their data is used.</summary>
public sealed class PrivacyOptionsImproved : ScreenBase
{
    private const string GAME_INITIALS = "MV";
    private const float MinHeight = 1141, LineHeight = 160;

    private WindowHeightFitter _heightFitter = null!;

    /// <summary>Shows the player's id.</summary>
    private Label _userId = null!;

    private SceneObject _consentRow = null!, _personalizedAdsRow = null!;
    private SwitchLine _personalizedAdsSwitch = null!;

    /// <summary>
    /// Token that identifies the player on the web pages about their data. It is secret, so only use it in the address of the page. It contains a part of
    /// the access token, but not enough to log in. Created again for each page, as the account may have changed.
    /// </summary>
    private static string PlayerWebPageToken
    {
        get
        {
            var endOfAccessToken = DataManager.Instance.AccessToken.Split('-')[^1];
            var token = $"{GAME_INITIALS}-{endOfAccessToken}-{DataManager.Instance.UserId}";
            return Convert.ToBase64String(Encoding.UTF8.GetBytes(token));
        }
    }

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("privacy_upper"), 1090, MinHeight + 2 * LineHeight, CloseScreen);
        _heightFitter = window.Parent!.GetBehaviour<WindowHeightFitter>()!;
        _userId = window.AddDarkTextPanel("").At(44, 136, 1002, 146).Label;
        var card = window.AddSettingsCard().Sized(1002).At(44, 330);
        card.AddChoiceLine(Picture.document, Text("privacy_policy"), value: "", PrivacyPolicyButtonClicked, LineHeight);
        var consentValue = card.AddChoiceLine(Picture.objectives_scroll, Text("consent_settings"), value: "", ConsentSettingsButtonClicked, LineHeight);
        _consentRow = consentValue.Object.Parent!;
        card.AddChoiceLine(Picture.download, Text("data_access_request"), value: "", DataAccessRequestButtonClicked, LineHeight);
        _personalizedAdsSwitch = card.AddSwitchLine(Picture.ad, Text("personalized_ads"), isOn: true, ToggleChanged, LineHeight);
        _personalizedAdsRow = _personalizedAdsSwitch.Object;
        var deletionButton = window.AddRowButton(Theme.Stone, Text("delete_account"), AccountDeletionButtonClicked, Picture.warning, fontSize: 52);
        deletionButton.At(44, 1048, 1002, 172).Pin(Side.Bottom);
        deletionButton.Label!.Color = Color.FromHex("#C94A35");
        window.AddLabel(Text("delete_account_desc"), Theme.StyleFootnote).With(static label => label.FontSize = 42)
            .WrapEvenly(922).Centred(545, 1300).Pin(Side.Bottom);
    }

    protected override void OnEnabled() => Listen(UsercentricsManager.ConsentChanged, InitScreen);

    public override void ShowScreen(bool open)
    {
        if (open)
            InitScreen();
        base.ShowScreen(open);
    }

    private void InitScreen()
    {
        _consentRow.Active = Settings.CMPValueOn1;
        _personalizedAdsRow.Active = Settings.CMPPersonalized;
        var optionalRowCount = (_consentRow.Active ? 1 : 0) + (_personalizedAdsRow.Active ? 1 : 0);
        _heightFitter.Height = MinHeight + LineHeight * optionalRowCount;
        _ = int.TryParse(DataManager.Instance.UserId, out var id);
        _userId.Text = Text("user_id_settings", ("number", Notation.SpacedNumber(id)));
        _personalizedAdsSwitch.IsOn = Settings.AllowPersonalizedAds;
    }

    private static void PrivacyPolicyButtonClicked() => WebPages.Open("privacy", MorvaneGame.Settings.PrivacyPage);

    private static void ConsentSettingsButtonClicked() => UsercentricsManager.Instance.ShowConsentDialog();

    private static void DataAccessRequestButtonClicked() =>
        WebPages.OpenPlayerPage("data", PlayerWebPageToken, MorvaneGame.Settings.PlayerDataPage, static () => { });

    private void AccountDeletionButtonClicked() => WebPages.OpenPlayerPage("delete", PlayerWebPageToken, MorvaneGame.Settings.DeletionPage, App.Quit);

    /// <summary>
    /// Saves the setting, and shows a dialog that announces a restart. The game restarts after the dialog, even if the player closes it with the back
    /// key.
    /// </summary>
    private void ToggleChanged(bool allowed)
    {
        Settings.AllowPersonalizedAds = allowed;
        var announcement = allowed ? E_SimpleDialogType.personalized_ads_yes : E_SimpleDialogType.personalized_ads_no;
        PopUpsManager.Instance!.ShowSimpleDialog(announcement, affirmativeButtonEvent: Restart, negativeButtonEvent: Restart);

        // Let the dialog close first.
        void Restart() => App.Tasks.RunDelayed(SCREEN_ANIM_TIME, GameManager.Instance.RestartGame);
    }
}
