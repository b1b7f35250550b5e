using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The store in which purchases are made.</summary>
public sealed class IAPManager : Behaviour
{
    public static IAPManager Instance { get; private set; } = null!;

    /// <summary>Its products are known.</summary>
    public bool IsInitialized { get; private set; }

    protected override void OnCreated() => Instance = this;

    public void InitializeIAP() => IsInitialized = true;
}
