namespace Morvane.Assets;

/// <summary>Thrown if there are errors in the source files of the game's content.</summary>
/// <param name="errorLines">One line for each error, in the format of a compiler error.</param>
internal sealed class AssetException(IEnumerable<string> errorLines) : Exception
{
    public AssetException(string file, string fault) : this([$"{file} : error : {fault}"]) { }

    public IReadOnlyList<string> ErrorLines { get; } = [.. errorLines];

    public override string Message => string.Join('\n', ErrorLines);
}
