using Morvane.Base;

namespace Morvane.Player;

public static class ToSha1
{
    /// <summary>The digest of a text's UTF-8 bytes as forty lower-case hexadecimal digits.</summary>
    public static string Sha1Sum(string strToEncrypt) => Sha1.Hex(strToEncrypt);
}
