/*
 * Reports that the player is in no club; loading and deleting do nothing.
 */
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The player's club.</summary>
public sealed class ClubDataSO
{
    public bool IsPlayerInAClub => false;
    public IEnumerator<Wait> LoadClubInfo() { yield break; }
    public void DeleteLocalClubData() { }
}
