namespace Morvane.Engine;

/// <summary>The typefaces installed on this machine.</summary>
internal sealed class MachineFonts
{
    public Font? FindForScript(string script) => null;
    public Font? Find(int rune) => null;
}
