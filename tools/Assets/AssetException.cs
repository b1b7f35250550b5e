namespace Morvane.Assets;

/// <summary>Errors in the source files of the game's content. Each line has the format of a compiler error.</summary>
internal sealed class AssetException(IEnumerable<string> lines) : Exception
{
    public AssetException(string file, string fault) : this([$"{file} : error : {fault}"]) { }

    public IReadOnlyList<string> Lines { get; } = [.. lines];

    public override string Message => string.Join('\n', Lines);
}
