using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The bar at the top of the window: it leads back from every place, and to the settings.</summary>
public sealed partial class SidebarTopController : Behaviour
{
    private UIElementAnimation _back = null!, _settings = null!;
    private Action? _wayBack;

    protected override void OnCreated()
    {
        _back = AddButton(Picture.back, "BackButton", () => _wayBack?.Invoke());
        _settings = AddButton(Picture.gear, "SettingsButton", OpenSettingsScreen);
        UpdateUIElements(E_CurrentGameState.none, GameManager.CurrentGameState);
    }

    private UIElementAnimation AddButton(Picture icon, string name, Action tapped) =>
        Rect.AddRoundButton(icon, tapped).Centred(108, 112).Pin(Side.TopLeft).Named(name)
            .Object.Add(new UIElementAnimation { animationType = E_ElementAppearAnimationType.popUp });

    protected override void OnEnabled() => GameManager.GameStateChanged += UpdateUIElements;
    protected override void OnDisabled() => GameManager.GameStateChanged -= UpdateUIElements;

    private void UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        _wayBack = WayBackFrom(current);
        _back.Show(_wayBack is not null);
        _settings.Show(current == E_CurrentGameState.dashboard);
    }

    private Action? WayBackFrom(E_CurrentGameState state) => state switch
    {
        E_CurrentGameState.game => BackToDashboardButton,
        E_CurrentGameState.shop => CloseShopAction,
        E_CurrentGameState.leaderboard => CloseLeaderboadsScreen,
        E_CurrentGameState.profile => ClosePlayerProfileScreen,
        E_CurrentGameState.chapter_overview => CloseChapterOverview,
        E_CurrentGameState.subchapter_overview => CloseSubchapterOverview,
        E_CurrentGameState.daily_challenge_calendar => CloseDailyChallengeCalendar,
        E_CurrentGameState.settings or E_CurrentGameState.zenEvent or E_CurrentGameState.edit_tileset
            or E_CurrentGameState.weekly_objectives => () => CloseFullScreen(false),
        _ => null,
    };
}
