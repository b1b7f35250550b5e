using System.Text;

namespace Morvane.Player;

/// <summary>Helpers that the watchdog shares with its plug-in.</summary>
public static class YVO
{
    public static class Math
    {
        public static int Max(int x1, int x2) => System.Math.Max(x1, x2);
    }

    public static class Utils
    {
        private static readonly StringBuilder StrBuf0 = new(8192);

        /// <summary>One builder for all, emptied at each call: be done with it before anything else asks.</summary>
        public static StringBuilder GetStrBuf() => StrBuf0.Clear();
    }
}
