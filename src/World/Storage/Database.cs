namespace Morvane.World.Storage;

/// <summary>The tables of the server's data file, by feature. All SQL is in their classes.</summary>
/// <remarks>
/// The oldest tables have short names that say little, and can't change, as existing files must still open. Each class begins with a list of its tables
/// and columns, and what they contain.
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
