namespace Morvane.Player;

/// <summary>Where the extra slot of the queue bar was unlocked.</summary>
public sealed class SeventhSlotSO
{
    public const string SEVENTH_SLOT_AVAILABILITY_FILE_NAME = "seventh_sloth_availability.qdrk";

    public void DeleteData() => SaveLoadManager.DeleteFile(SEVENTH_SLOT_AVAILABILITY_FILE_NAME, "Data");
}
