namespace Morvane.Game;

/// <summary>The ways to players' profiles, from wherever somebody is shown.</summary>
public static class Profiles
{
    /// <summary>The player has chosen one.</summary>
    public static bool HasName => Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready;

    /// <summary>For labels: it is shown as it was written.</summary>
    public static string NameOf(bool isSelf, string name) => Markup.Escape(isSelf ? Profile.OwnName : name);

    public static void Open(bool isSelf, string userId)
    {
        if (isSelf)
            OpenSelfPlayerProfile();
        else if (userId.Length > 0)
            OpenOtherPlayerProfile(userId);
    }

    public static void OpenSelfPlayerProfile()
    {
        Gate.HoldFor(0.2f, "profile");
        Profile.openingSelfPlayerProfile = true;
        Places.Enter(E_CurrentGameState.profile);
    }

    public static void OpenOtherPlayerProfile(string userId)
    {
        (Profile.CurrentOtherPlayerProfileID, Profile.openingSelfPlayerProfile) = (userId, false);
        Places.Enter(E_CurrentGameState.profile);
    }
}
