using System.Security.Cryptography;
using System.Text;

namespace Morvane.Base;

public static class Sha1
{
    /// <summary>Returns the SHA-1 hash of a text's UTF-8 bytes as 40 lower-case hexadecimal digits.</summary>
    public static string ComputeHex(string text) => Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes(text)));
}
