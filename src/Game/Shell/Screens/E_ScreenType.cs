namespace Morvane.Game;

/// <summary>Position of a screen in the interface. Also decides which screens hide each other: see <see cref="ScreenStackRules"/>.</summary>
public enum E_ScreenType
{
    None,

    /// <summary>A window in front of the top bar.</summary>
    AboveUI,

    /// <summary>A full page behind the top bar, which stays visible.</summary>
    BehindUI,

    /// <summary>A screen that fills the whole window.</summary>
    FullScreen,

    /// <summary>Like <see cref="BehindUI"/>, but doesn't hide a <see cref="FullScreen"/> screen. Currently, no screen has this type.</summary>
    BehindFull,
}
