namespace Morvane.Player;

/// <summary>Date, time and device of the player's first session on this machine.</summary>
public sealed class PlayerLocalInfo
{
    public string ip = "";
    public string date = "";
    public string time = "";
    public string device_id = "";
}
