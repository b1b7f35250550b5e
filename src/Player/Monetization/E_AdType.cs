namespace Morvane.Player;

/// <summary>The values are saved.</summary>
public enum E_AdType { banner, interstitial, rewarded }
