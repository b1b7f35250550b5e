namespace Morvane.World;

internal sealed partial class Store
{
    private const string ClubTables = """
        create table if not exists club(id integer primary key, name text, language integer, members integer, seen text,
            state text not null) strict;
        create index if not exists club_language on club(language, seen);
        create index if not exists club_search on club(seen, name);
        """;

    public string? StateOfClub(int club) => One("select state from club where id = $1", row => row.GetString(0), club);

    public void SaveClub(int club, string name, int language, int members, DateTime now, string state) => Do(
        "insert or replace into club values($1, $2, $3, $4, $5, $6)", club, name.ToUpperInvariant(), language, members, Text(now), state);

    /// <summary>A number that no club has, above those of the simulated ones.</summary>
    public int NextClub(int first) => Math.Max(first, 1 + One("select coalesce(max(id), 0) from club", row => row.GetInt32(0)));

    /// <summary>Clubs with room in which people speak that language, those first where somebody has been last.</summary>
    public List<int> ClubsWithRoom(int language, int largest, int count) => All(
        "select id from club where language = $1 and members < $2 order by seen desc limit $3",
        row => row.GetInt32(0), language, largest, count);

    public List<int> FindClubs(string part, int count) => All(
        "select id from club where instr(name, $1) > 0 order by seen desc limit $2",
        row => row.GetInt32(0), part.ToUpperInvariant(), count);

    /// <summary>All clubs that have or had real members.</summary>
    public HashSet<int> RealClubs(int upTo) => [.. All("select id from club where id <= $1", row => row.GetInt32(0), upTo)];
}
