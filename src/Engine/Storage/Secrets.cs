using System.Diagnostics.CodeAnalysis;
using System.Security.Cryptography;
using System.Text;

namespace Morvane.Engine;

/// <summary>Makes texts unreadable for whoever has the saved files, but not the key, which lies in a file of its own.</summary>
public sealed class Secrets
{
    private const string Mark = "aes-gcm:";
    private const int NonceSize = 12, TagSize = 16, KeySize = 32;
    private readonly string _keyFile;
    private byte[]? _key;

    internal Secrets(string keyFile) => _keyFile = keyFile;

    public string Protect(string text)
    {
        _key ??= LoadKey() ?? MakeKey();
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

    private byte[]? LoadKey() => File.Exists(_keyFile) && File.ReadAllBytes(_keyFile) is { Length: KeySize } key ? key : null;

    /// <summary>On disk before anything is protected with it.</summary>
    private byte[] MakeKey()
    {
        Storage.CreateFolder(Path.GetDirectoryName(_keyFile)!);
        var key = RandomNumberGenerator.GetBytes(KeySize);
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var file = new FileStream(_keyFile + ".new", options))
        {
            file.Write(key);
            file.Flush(flushToDisk: true);
        }
        File.Move(_keyFile + ".new", _keyFile, overwrite: true);
        return key;
    }
}
