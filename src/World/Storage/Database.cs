namespace Morvane.World.Storage;

/// <summary>The tables of the server's data file, by feature. All queries are in their classes.</summary>
/// <remarks>
/// Many tables and columns have short names that differ from those in the code. So each class begins with a list of its tables, and explains such columns.
/// </remarks>
internal sealed class Database(DataFile file)
{
    public AccountTables Accounts { get; } = new(file);
    public PlannedDeletionTable PlannedDeletions { get; } = new(file);
    public PlayerDataQueries PlayerDataQueries { get; } = new(file);
    public ResponseTable Responses { get; } = new(file);
    public ProgressTables Progress { get; } = new(file);
    public WisdomTable Wisdom { get; } = new(file);
    public TournamentTables Tournaments { get; } = new(file);
    public ClubTables Clubs { get; } = new(file);
    public InvitationTable Invitations { get; } = new(file);
    public ServerTables Server { get; } = new(file);
}
