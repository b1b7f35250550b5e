using System.ComponentModel;
using System.Reflection;

namespace Morvane.Rules;

public static class EnumExtensionMethods
{
    /// <summary>Returns the text of an enum member's <see cref="DescriptionAttribute"/>; empty if it has none.</summary>
    public static string GetDescription(this Enum p_enum) =>
        p_enum.GetType().GetField(p_enum.ToString())?.GetCustomAttribute<DescriptionAttribute>()?.Description ?? "";
}
