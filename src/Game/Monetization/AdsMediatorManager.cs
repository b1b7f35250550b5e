using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The only door to ads.</summary>
public sealed class AdsMediatorManager : Behaviour
{
    public static AdsMediatorManager Instance { get; private set; } = null!;

    /// <summary>A full-screen ad covers the game.</summary>
    public bool IsAdBeingShown { get; private set; }

    /// <summary>No ad between two moments of the game is ever ready here: the game goes on at once.</summary>
    public bool IsInterstitialAdAvailable => false;

    protected override void OnCreated() => Instance = this;

    public void ShowInterstitialAd(Action? afterClose, string placement) => afterClose?.Invoke();
}
