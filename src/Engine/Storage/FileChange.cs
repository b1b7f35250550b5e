using System.Numerics;
using System.Text;

namespace Morvane.Engine;

/// <summary>A change of a file: replaces everything from byte <paramref name="Offset"/> on with new content.</summary>
/// <param name="Content">New content. Null deletes the file.</param>
internal readonly record struct FileChange(byte[]? Content, long Offset = 0)
{
    /// <summary>Combines this change with a later change of the same file.</summary>
    public FileChange MergeWith(FileChange later)
    {
        if (later.Offset <= Offset)
            return later;
        var kept = Content.AsSpan(0, Math.Min((int)(later.Offset - Offset), Content?.Length ?? 0));
        return new FileChange([.. kept, .. later.Content.AsSpan()], Offset);
    }

    /// <summary>
    /// Packs all changes of a frame into one record: its length and a checksum, followed by the path, offset and content of each change.
    /// </summary>
    public static Memory<byte> Serialize(Dictionary<string, FileChange> changes)
    {
        var size = changes.Sum(change => 32 + 3 * change.Key.Length + (change.Value.Content?.Length ?? 0));
        using var record = new MemoryStream(size);
        using var writer = new BinaryWriter(record, Encoding.UTF8);
        writer.Write(0L);
        foreach (var (path, change) in changes)
        {
            writer.Write(path);
            writer.Write(change.Offset);
            writer.Write(change.Content?.Length ?? -1);
            writer.Write(change.Content ?? []);
        }
        var packed = record.GetBuffer().AsMemory(0, (int)record.Length);
        var bytes = packed.Span;
        BitConverter.TryWriteBytes(bytes, bytes.Length - 8);
        BitConverter.TryWriteBytes(bytes[4..], ComputeChecksum(bytes[8..]));
        return packed;
    }

    /// <summary>Reads the changes of all complete records, oldest first.</summary>
    /// <param name="endOffset">
    /// Offset at which the last complete record ends. An incomplete record may follow if the program was interrupted while writing.
    /// </param>
    public static List<(string Path, FileChange FileChange)> Deserialize(byte[] log, out long endOffset)
    {
        var changes = new List<(string, FileChange)>();
        var start = 8;
        while (start <= log.Length)
        {
            var length = BitConverter.ToInt32(log, start - 8);
            if (length <= 0 || length > log.Length - start
                || ComputeChecksum(log.AsSpan(start, length)) != BitConverter.ToUInt32(log, start - 4))
                break;
            using var reader = new BinaryReader(new MemoryStream(log, start, length), Encoding.UTF8);
            while (reader.BaseStream.Position < length)
            {
                var path = reader.ReadString();
                var offset = reader.ReadInt64();
                var size = reader.ReadInt32();
                changes.Add((path, new FileChange(size < 0 ? null : reader.ReadBytes(size), offset)));
            }
            start += length + 8;
        }
        endOffset = start - 8;
        return changes;
    }

    private static uint ComputeChecksum(ReadOnlySpan<byte> bytes)
    {
        var sum = uint.MaxValue;
        for (; bytes.Length >= 8; bytes = bytes[8..])
            sum = BitOperations.Crc32C(sum, BitConverter.ToUInt64(bytes));
        foreach (var rest in bytes)
            sum = BitOperations.Crc32C(sum, rest);
        return sum;
    }
}
