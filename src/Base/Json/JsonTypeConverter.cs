using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.Json;

namespace Morvane.Base;

/// <summary>Reads and writes the values of one type as JSON.</summary>
internal abstract class JsonTypeConverter
{
    private static readonly ConcurrentDictionary<Type, JsonTypeConverter> _converters = [];

    public static JsonTypeConverter GetConverter(Type type) => _converters.GetOrAdd(type, static type =>
    {
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return GetConverter(inner);
        if (type.IsEnum || Type.GetTypeCode(type) != TypeCode.Object)
            return new ScalarConverter(type);
        if (type.IsArray)
            return new ListConverter(type, type.GetElementType()!);
        if (typeof(IList).IsAssignableFrom(type) && type.IsGenericType)
            return new ListConverter(type, type.GetGenericArguments()[0]);
        if (typeof(IDictionary).IsAssignableFrom(type) && type.IsGenericType && type.GetGenericArguments()[0] == typeof(string))
            return new MapConverter(type, type.GetGenericArguments()[1]);
        return new RecordConverter(type);
    });

    /// <param name="reader">Positioned at the first token of the value. Afterwards, positioned at its last token.</param>
    /// <param name="defaultValue">Returned if the JSON contains null. For records, this also provides the members that are missing in the JSON.</param>
    public object? Read(ref Utf8JsonReader reader, object? defaultValue) =>
        reader.TokenType == JsonTokenType.Null ? defaultValue : ReadValue(ref reader, defaultValue);

    protected abstract object ReadValue(ref Utf8JsonReader reader, object? defaultValue);
    public abstract void Write(JsonWriter writer, object? value);

    protected static void ExpectToken(ref Utf8JsonReader reader, JsonTokenType token)
    {
        if (reader.TokenType != token)
            throw new JsonException($"Expected {token}, but found {reader.TokenType}");
    }
}

internal sealed class ScalarConverter(Type type) : JsonTypeConverter
{
    private readonly TypeCode _typeCode = Type.GetTypeCode(type);

    protected override object ReadValue(ref Utf8JsonReader reader, object? defaultValue)
    {
        object value = _typeCode switch
        {
            TypeCode.Int32 => reader.GetInt32(),
            TypeCode.Single => reader.GetSingle(),
            TypeCode.Boolean => reader.GetBoolean(),
            TypeCode.String => reader.GetString()!,
            TypeCode.Double => reader.GetDouble(),
            TypeCode.Int64 => reader.GetInt64(),
            TypeCode.Byte => reader.GetByte(),
            TypeCode.SByte => reader.GetSByte(),
            TypeCode.Int16 => reader.GetInt16(),
            TypeCode.UInt16 => reader.GetUInt16(),
            TypeCode.UInt32 => reader.GetUInt32(),
            TypeCode.UInt64 => reader.GetUInt64(),
            TypeCode.Decimal => reader.GetDecimal(),
            TypeCode.DateTime => reader.GetDateTime(),
            _ => throw new NotSupportedException($"{type} can't be converted from or to JSON"),
        };
        return type.IsEnum ? Enum.ToObject(type, value) : value;
    }

    public override void Write(JsonWriter writer, object? value)
    {
        switch (value)
        {
            // Null strings are stored as empty ones.
            case null: writer.WriteRaw(_typeCode == TypeCode.String ? "\"\"" : "null"); break;
            case string text: writer.WriteText(text); break;
            case bool yes: writer.WriteRaw(yes ? "true" : "false"); break;
            case Enum: writer.WriteRaw(((Enum)value).ToString("D")); break;
            case DateTime time: writer.WriteText(time.ToString("O")); break;
            // JSON doesn't support these numbers. Write null, so that the default value is used when the text is read.
            case float.NaN or float.PositiveInfinity or float.NegativeInfinity: writer.WriteRaw("null"); break;
            case double.NaN or double.PositiveInfinity or double.NegativeInfinity: writer.WriteRaw("null"); break;
            case ISpanFormattable number: writer.WriteNumber(number); break;
            default: throw new NotSupportedException($"{type} can't be converted from or to JSON");
        }
    }
}

internal sealed class ListConverter(Type type, Type itemType) : JsonTypeConverter
{
    protected override object ReadValue(ref Utf8JsonReader reader, object? defaultValue)
    {
        ExpectToken(ref reader, JsonTokenType.StartArray);
        var converter = GetConverter(itemType);
        var list = type.IsArray ? new ArrayList() : (IList)Activator.CreateInstance(type)!;
        while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
            list.Add(converter.Read(ref reader, null) ?? throw new JsonException("A list contains null"));
        return list is ArrayList array ? array.ToArray(itemType) : list;
    }

    public override void Write(JsonWriter writer, object? value)
    {
        var converter = GetConverter(itemType);
        writer.WriteStart('[');
        foreach (var item in (IList?)value ?? Array.Empty<object>())
        {
            writer.BeginItem();
            converter.Write(writer, item);
        }
        writer.WriteEnd(']');
    }
}

internal sealed class MapConverter(Type type, Type valueType) : JsonTypeConverter
{
    protected override object ReadValue(ref Utf8JsonReader reader, object? defaultValue)
    {
        ExpectToken(ref reader, JsonTokenType.StartObject);
        var converter = GetConverter(valueType);
        var map = (IDictionary)Activator.CreateInstance(type)!;
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var key = reader.GetString()!;
            reader.Read();
            map[key] = converter.Read(ref reader, null);
        }
        return map;
    }

    public override void Write(JsonWriter writer, object? value)
    {
        var converter = GetConverter(valueType);
        writer.WriteStart('{');
        if (value is IDictionary map)
            foreach (DictionaryEntry entry in map)
            {
                writer.WriteKey((string)entry.Key);
                converter.Write(writer, entry.Value);
            }
        writer.WriteEnd('}');
    }
}

internal sealed class RecordConverter : JsonTypeConverter
{
    private sealed class Member(string name, FieldInfo info)
    {
        public readonly string Name = name;
        public readonly byte[] Utf8Name = Encoding.UTF8.GetBytes(name);
        public readonly FieldInfo Field = info;
        /// <summary>
        /// Converter for the member's type. Created on first use, otherwise a record that contains records of its own type would create converters
        /// endlessly.
        /// </summary>
        public JsonTypeConverter FieldConverter => field ??= GetConverter(Field.FieldType);
    }

    private static readonly Func<object, object> _clone = typeof(object)
        .GetMethod(nameof(MemberwiseClone), BindingFlags.Instance | BindingFlags.NonPublic)!.CreateDelegate<Func<object, object>>();

    private readonly Type _type;
    private readonly bool _hasParameterlessConstructor;
    private readonly List<Member> _members = [];

    public RecordConverter(Type type)
    {
        _type = type;
        const BindingFlags declaredMembers = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        _hasParameterlessConstructor = type.IsValueType || type.GetConstructor(declaredMembers, []) is not null;
        var typeHierarchy = new Stack<Type>();
        for (var current = type; current is not null && current != typeof(object) && current != typeof(ValueType); current = current.BaseType)
            typeHierarchy.Push(current);
        var isVector = type.Namespace == "System.Numerics";
        foreach (var declaringType in typeHierarchy)
            foreach (var field in declaringType.GetFields(declaredMembers).OrderBy(field => field.MetadataToken))
                if (field.IsPublic)
                    _members.Add(new Member(isVector ? field.Name.ToLowerInvariant() : field.Name, field));
                else if (field.Name[0] == '<' && field.Name.EndsWith(">k__BackingField", StringComparison.Ordinal))
                {
                    var name = field.Name[1..field.Name.IndexOf('>')];
                    if (declaringType.GetProperty(name, declaredMembers) is { GetMethod.IsPublic: true, SetMethod.IsPublic: true })
                        _members.Add(new Member(name, field));
                }
        if (_members.Count == 0)
            throw new NotSupportedException($"{type} can't be converted from or to JSON");
    }

    protected override object ReadValue(ref Utf8JsonReader reader, object? defaultValue)
    {
        ExpectToken(ref reader, JsonTokenType.StartObject);
        // Copy the default value before changing it. Otherwise, other records that use the same object would change, too.
        var record = defaultValue is not null ? _clone(defaultValue)
            : _hasParameterlessConstructor ? Activator.CreateInstance(_type, true)! : RuntimeHelpers.GetUninitializedObject(_type);
        var nextIndex = 0;
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var member = FindMember(ref reader, ref nextIndex);
            reader.Read();
            if (member is null)
                reader.Skip();
            else
                member.Field.SetValue(record, member.FieldConverter.Read(ref reader, member.Field.GetValue(record)));
        }
        return record;
    }

    /// <summary>
    /// Finds the member whose name is the reader's current token. Usually, the first comparison succeeds, because files written by this program
    /// contain the members in order.
    /// </summary>
    /// <param name="nextIndex">Index of the member that is compared first. Afterwards, the index after the found member.</param>
    private Member? FindMember(ref Utf8JsonReader reader, ref int nextIndex)
    {
        for (var i = 0; i < _members.Count; i++)
        {
            var index = (nextIndex + i) % _members.Count;
            if (reader.ValueTextEquals(_members[index].Utf8Name))
            {
                nextIndex = index + 1;
                return _members[index];
            }
        }
        return null;
    }

    public override void Write(JsonWriter writer, object? value)
    {
        if (value is null)
        {
            writer.WriteRaw("null");
            return;
        }
        writer.WriteStart('{');
        foreach (var member in _members)
        {
            writer.WriteKey(member.Name);
            member.FieldConverter.Write(writer, member.Field.GetValue(value));
        }
        writer.WriteEnd('}');
    }
}
