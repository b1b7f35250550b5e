using System.Security.Cryptography;
using System.Text;

namespace Morvane.Base;

public static class Sha1
{
    /// <summary>The digest of a text's UTF-8 bytes as forty lower-case hexadecimal digits.</summary>
    public static string Hex(string text) => Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes(text)));
}
