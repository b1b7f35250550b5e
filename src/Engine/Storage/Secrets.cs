using System.Diagnostics.CodeAnalysis;
using System.Security.Cryptography;
using System.Text;

namespace Morvane.Engine;

/// <summary>
/// Encrypts texts, so that they can't be read in saved files without the key. The key is stored in a file of its own. A second file contains a copy,
/// in case the first one is damaged.
/// </summary>
public sealed class Secrets
{
    private const string EncryptedPrefix = "aes-gcm:";
    private const int NonceSize = 12, TagSize = 16, KeySize = 32;
    private const string KeyFileName = "key", KeyCopyFileName = "key.copy";
    private readonly Journal _journal;
    private byte[]? _key;

    internal Secrets(Journal journal) => _journal = journal;

    public string Protect(string text)
    {
        _key ??= LoadKey() ?? SaveAndReturnKey(RandomNumberGenerator.GetBytes(KeySize));
        var plainBytes = Encoding.UTF8.GetBytes(text);
        var encryptedBytes = new byte[NonceSize + plainBytes.Length + TagSize];
        var nonce = encryptedBytes.AsSpan(0, NonceSize);
        RandomNumberGenerator.Fill(nonce);
        using var aes = new AesGcm(_key, TagSize);
        aes.Encrypt(nonce, plainBytes, encryptedBytes.AsSpan(NonceSize, plainBytes.Length), encryptedBytes.AsSpan(^TagSize..));
        return EncryptedPrefix + Convert.ToBase64String(encryptedBytes);
    }

    /// <summary>Whether a text was encrypted by <see cref="Protect"/>, judging by its beginning.</summary>
    public static bool IsProtected(string text) => text.StartsWith(EncryptedPrefix, StringComparison.Ordinal);

    /// <summary>
    /// Decrypts a text. Texts that aren't encrypted, e.g. from older files, are returned unchanged. Returns null if the key is lost or the text is
    /// damaged.
    /// </summary>
    public string? Unprotect(string text)
    {
        if (!IsProtected(text))
            return text;
        return TryUnprotect(text, out var plainText) ? plainText : null;
    }

    /// <summary>
    /// Decrypts a text. Returns false if the key is lost, or if the text isn't encrypted, is damaged, or was encrypted with another key.
    /// </summary>
    public bool TryUnprotect(string text, [NotNullWhen(true)] out string? plainText)
    {
        plainText = null;
        _key ??= LoadKey();
        if (_key is null || !IsProtected(text))
            return false;
        try
        {
            var encryptedBytes = Convert.FromBase64String(text[EncryptedPrefix.Length..]).AsSpan();
            if (encryptedBytes.Length < NonceSize + TagSize)
                return false;
            var bytes = new byte[encryptedBytes.Length - NonceSize - TagSize];
            using var aes = new AesGcm(_key, TagSize);
            aes.Decrypt(encryptedBytes[..NonceSize], encryptedBytes[NonceSize..^TagSize], encryptedBytes[^TagSize..], bytes);
            plainText = Encoding.UTF8.GetString(bytes);
            return true;
        }
        catch (Exception error) when (error is FormatException or CryptographicException)
        {
            return false;
        }
    }

    /// <summary>Loads the key; null if it is lost. The copy is preferred, because only the copy has a checksum.</summary>
    private byte[]? LoadKey()
    {
        var key = _journal.Read(KeyFileName) is { Length: KeySize } storedKey ? storedKey : null;
        if (_journal.Read(KeyCopyFileName) is { Length: > KeySize } copy && AppendChecksum(copy[..KeySize]).AsSpan().SequenceEqual(copy))
            key = copy[..KeySize];
        return key is null ? null : SaveAndReturnKey(key);
    }

    private static byte[] AppendChecksum(byte[] key) => [.. key, .. SHA256.HashData(key)];

    /// <summary>
    /// Writes the two files of the key if they are missing or damaged. The journal saves all changes of a frame together, so no text is saved before the
    /// key with which it was encrypted.
    /// </summary>
    /// <returns>The key itself.</returns>
    private byte[] SaveAndReturnKey(byte[] key)
    {
        SaveIfChanged(KeyFileName, key);
        SaveIfChanged(KeyCopyFileName, AppendChecksum(key));
        return key;
    }

    private void SaveIfChanged(string path, byte[] content)
    {
        if (!content.AsSpan().SequenceEqual(_journal.Read(path)))
            _journal.Write(path, content);
    }
}
