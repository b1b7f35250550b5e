namespace Morvane.Game;

/// <summary>Opens player profiles, and formats player names for labels.</summary>
public static class Profiles
{
    /// <summary>
    /// Whether the player has chosen a name. After a change of the account, the profile is always marked as named, even if it still has the default name.
    /// </summary>
    public static bool HasPlayerChosenName => Profile.DisplayName != Text("you");

    /// <summary>Returns a player's name for a label, with escaped markup.</summary>
    public static string GetDisplayName(bool isSelf, string name) => Markup.Escape(isSelf ? Profile.DisplayName : name);

    public static void OpenProfile(bool isSelf, string userId)
    {
        if (isSelf)
            OpenSelfPlayerProfile();
        else if (userId.Length > 0)
            OpenOtherPlayerProfile(userId);
    }

    /// <summary>Opens the player's own profile.</summary>
    public static void OpenSelfPlayerProfile()
    {
        ButtonLock.HoldFor(0.2f, "profile");
        Profile.openingSelfPlayerProfile = true;
        Places.Enter(E_CurrentGameState.profile);
    }

    public static void OpenOtherPlayerProfile(string userId)
    {
        Profile.CurrentOtherPlayerProfileID = userId;
        Profile.openingSelfPlayerProfile = false;
        Places.Enter(E_CurrentGameState.profile);
    }
}
