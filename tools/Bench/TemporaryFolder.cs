namespace Morvane.Bench;

internal sealed class TemporaryFolder : IDisposable
{
    public string Path { get; } = Directory.CreateTempSubdirectory("bench-").FullName;
    public void Dispose() => Directory.Delete(Path, true);
}
