using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The store in which purchases are made.</summary>
public sealed class IAPManager : Behaviour
{
    public static IAPManager Instance { get; private set; } = null!;

    /// <summary>Its products are known.</summary>
    public bool IsInitialized { get; private set; }

    /// <summary>The player has bought something at some time.</summary>
    public static bool PlayerHasSpent => MorvaneGame.App.Preferences.Has("last_purchase_player_pref_key");

    protected override void OnCreated() => Instance = this;

    public void InitializeIAP() => IsInitialized = true;
}
