using System.Numerics;
using System.Text;

namespace Morvane.Engine;

/// <summary>What a file is to hold from byte <paramref name="At"/> on; what stands before that stays.</summary>
/// <param name="Content">None: the file is to be gone.</param>
internal readonly record struct Change(byte[]? Content, long At = 0)
{
    /// <summary>This change and a later one as one.</summary>
    public Change Then(Change later)
    {
        if (later.At <= At)
            return later;
        var kept = Content.AsSpan(0, Math.Min((int)(later.At - At), Content?.Length ?? 0));
        return new Change([.. kept, .. later.Content.AsSpan()], At);
    }

    /// <summary>All changes of a frame as one record: length, checksum, then path, place and content of each.</summary>
    public static Memory<byte> Pack(Dictionary<string, Change> changes)
    {
        var size = changes.Sum(change => 32 + 3 * change.Key.Length + (change.Value.Content?.Length ?? 0));
        using var record = new MemoryStream(size);
        using var writer = new BinaryWriter(record, Encoding.UTF8);
        writer.Write(0L);
        foreach (var (path, change) in changes)
        {
            writer.Write(path);
            writer.Write(change.At);
            writer.Write(change.Content?.Length ?? -1);
            writer.Write(change.Content ?? []);
        }
        var packed = record.GetBuffer().AsMemory(0, (int)record.Length);
        var bytes = packed.Span;
        BitConverter.TryWriteBytes(bytes, bytes.Length - 8);
        BitConverter.TryWriteBytes(bytes[4..], Checksum(bytes[8..]));
        return packed;
    }

    /// <summary>The changes of every whole record, oldest first.</summary>
    /// <param name="end">Where the last whole record ends; one that was cut off may follow.</param>
    public static List<(string Path, Change Change)> Unpack(byte[] log, out long end)
    {
        var changes = new List<(string, Change)>();
        var start = 8;
        while (start <= log.Length)
        {
            var length = BitConverter.ToInt32(log, start - 8);
            if (length <= 0 || length > log.Length - start
                || Checksum(log.AsSpan(start, length)) != BitConverter.ToUInt32(log, start - 4))
                break;
            using var reader = new BinaryReader(new MemoryStream(log, start, length), Encoding.UTF8);
            while (reader.BaseStream.Position < length)
            {
                var path = reader.ReadString();
                var at = reader.ReadInt64();
                var size = reader.ReadInt32();
                changes.Add((path, new Change(size < 0 ? null : reader.ReadBytes(size), at)));
            }
            start += length + 8;
        }
        end = start - 8;
        return changes;
    }

    private static uint Checksum(ReadOnlySpan<byte> bytes)
    {
        var sum = uint.MaxValue;
        for (; bytes.Length >= 8; bytes = bytes[8..])
            sum = BitOperations.Crc32C(sum, BitConverter.ToUInt64(bytes));
        foreach (var rest in bytes)
            sum = BitOperations.Crc32C(sum, rest);
        return sum;
    }
}
