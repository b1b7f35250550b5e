using System.Diagnostics.CodeAnalysis;
using System.Security.Cryptography;
using System.Text;

namespace Morvane.Engine;

/// <summary>
/// Makes texts unreadable for whoever has the saved files, but not the key, which lies in a file of its own, and in another one
/// in case the first is damaged.
/// </summary>
public sealed class Secrets
{
    private const string Mark = "aes-gcm:";
    private const int NonceSize = 12, TagSize = 16, KeySize = 32;
    private const string Place = "key", CopyPlace = "key.copy";
    private readonly Journal _journal;
    private byte[]? _key;

    internal Secrets(Journal journal) => _journal = journal;

    public string Protect(string text)
    {
        _key ??= LoadKey() ?? Keep(RandomNumberGenerator.GetBytes(KeySize));
        var plain = Encoding.UTF8.GetBytes(text);
        var closed = new byte[NonceSize + plain.Length + TagSize];
        var nonce = closed.AsSpan(0, NonceSize);
        RandomNumberGenerator.Fill(nonce);
        using var aes = new AesGcm(_key, TagSize);
        aes.Encrypt(nonce, plain, closed.AsSpan(NonceSize, plain.Length), closed.AsSpan(^TagSize..));
        return Mark + Convert.ToBase64String(closed);
    }

    /// <summary>Whether a text looks like one that <see cref="Protect"/> made. Others are plain.</summary>
    public static bool IsProtected(string text) => text.StartsWith(Mark, StringComparison.Ordinal);

    /// <summary>For texts that older files have in the clear: those as they stand, the others as they were; none if the key is lost.</summary>
    public string? Read(string text) => !IsProtected(text) ? text : TryUnprotect(text, out var plain) ? plain : null;

    /// <summary>False if the text was never protected, was changed since, or belongs to another or a lost key.</summary>
    public bool TryUnprotect(string text, [NotNullWhen(true)] out string? plain)
    {
        plain = null;
        _key ??= LoadKey();
        if (_key is null || !IsProtected(text))
            return false;
        try
        {
            var closed = Convert.FromBase64String(text[Mark.Length..]).AsSpan();
            if (closed.Length < NonceSize + TagSize)
                return false;
            var bytes = new byte[closed.Length - NonceSize - TagSize];
            using var aes = new AesGcm(_key, TagSize);
            aes.Decrypt(closed[..NonceSize], closed[NonceSize..^TagSize], closed[^TagSize..], bytes);
            plain = Encoding.UTF8.GetString(bytes);
            return true;
        }
        catch (Exception error) when (error is FormatException or CryptographicException)
        {
            return false;
        }
    }

    /// <summary>Only the copy can prove that it is whole, so it is believed first.</summary>
    private byte[]? LoadKey()
    {
        var key = _journal.Read(Place) is { Length: KeySize } plain ? plain : null;
        if (_journal.Read(CopyPlace) is { Length: > KeySize } copy && Proven(copy[..KeySize]).AsSpan().SequenceEqual(copy))
            key = copy[..KeySize];
        return key is null ? null : Keep(key);
    }

    private static byte[] Proven(byte[] key) => [.. key, .. SHA256.HashData(key)];

    /// <summary>What is lost or damaged of both files is written anew, and saved before or with all that is protected from now on.</summary>
    private byte[] Keep(byte[] key)
    {
        Save(Place, key);
        Save(CopyPlace, Proven(key));
        return key;
    }

    private void Save(string place, byte[] content)
    {
        if (!content.AsSpan().SequenceEqual(_journal.Read(place)))
            _journal.Write(place, content);
    }
}
