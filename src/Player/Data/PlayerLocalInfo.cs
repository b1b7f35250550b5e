namespace Morvane.Player;

/// <summary>When and where the game was first played here.</summary>
public sealed class PlayerLocalInfo
{
    public string ip = "";
    public string date = "";
    public string time = "";
    public string device_id = "";
}
