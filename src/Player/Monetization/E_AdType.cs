namespace Morvane.Player;

/// <summary>The numeric values are saved in files, so they must not change.</summary>
public enum E_AdType { banner, interstitial, rewarded }
