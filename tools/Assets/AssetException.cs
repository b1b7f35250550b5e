namespace Morvane.Assets;

/// <summary>Sources that can't be used, each with its file's name.</summary>
internal sealed class AssetException(IEnumerable<string> lines) : Exception
{
    public AssetException(string file, string fault) : this([$"{file} : error : {fault}"]) { }

    public IReadOnlyList<string> Lines { get; } = [.. lines];

    public override string Message => string.Join('\n', Lines);
}
