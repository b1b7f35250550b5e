using System.ComponentModel;
using System.Reflection;

namespace Morvane.Rules;

public static class EnumExtensionMethods
{
    /// <summary>The text that a member is described with; empty if it has none.</summary>
    public static string GetDescription(this Enum p_enum) =>
        p_enum.GetType().GetField(p_enum.ToString())?.GetCustomAttribute<DescriptionAttribute>()?.Description ?? "";
}
