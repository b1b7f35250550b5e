using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.Json;

namespace Morvane.Base;

/// <summary>Reads and writes the values of one type as JSON.</summary>
internal abstract class Shape
{
    private static readonly ConcurrentDictionary<Type, Shape> _known = [];

    public static Shape Of(Type type) => _known.GetOrAdd(type, static type =>
    {
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return Of(inner);
        if (type.IsEnum || Type.GetTypeCode(type) != TypeCode.Object)
            return new Scalar(type);
        if (type.IsArray)
            return new Items(type, type.GetElementType()!);
        if (typeof(IList).IsAssignableFrom(type) && type.IsGenericType)
            return new Items(type, type.GetGenericArguments()[0]);
        if (typeof(IDictionary).IsAssignableFrom(type) && type.IsGenericType && type.GetGenericArguments()[0] == typeof(string))
            return new Map(type, type.GetGenericArguments()[1]);
        return new Record(type);
    });

    /// <param name="reader">Must be at the first token of the value. Afterwards, it is at the last one.</param>
    /// <param name="old">Default value, which is returned if the JSON contains null.</param>
    public object? Read(ref Utf8JsonReader reader, object? old) =>
        reader.TokenType == JsonTokenType.Null ? old : ReadValue(ref reader, old);

    protected abstract object ReadValue(ref Utf8JsonReader reader, object? old);
    public abstract void Write(JsonText to, object? value);

    protected static void Expect(ref Utf8JsonReader reader, JsonTokenType token)
    {
        if (reader.TokenType != token)
            throw new JsonException($"Expected {token}, but found {reader.TokenType}");
    }
}

internal sealed class Scalar(Type type) : Shape
{
    private readonly TypeCode _code = Type.GetTypeCode(type);

    protected override object ReadValue(ref Utf8JsonReader reader, object? old)
    {
        object value = _code switch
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

    public override void Write(JsonText to, object? value)
    {
        switch (value)
        {
            // Null strings are stored as empty ones.
            case null: to.Raw(_code == TypeCode.String ? "\"\"" : "null"); break;
            case string text: to.Text(text); break;
            case bool yes: to.Raw(yes ? "true" : "false"); break;
            case Enum: to.Raw(((Enum)value).ToString("D")); break;
            case DateTime time: to.Text(time.ToString("O")); break;
            // JSON doesn't support these numbers. Write null, so that the default value is used when the text is read.
            case float.NaN or float.PositiveInfinity or float.NegativeInfinity: to.Raw("null"); break;
            case double.NaN or double.PositiveInfinity or double.NegativeInfinity: to.Raw("null"); break;
            case ISpanFormattable number: to.Number(number); break;
            default: throw new NotSupportedException($"{type} can't be converted from or to JSON");
        }
    }
}

internal sealed class Items(Type type, Type itemType) : Shape
{
    protected override object ReadValue(ref Utf8JsonReader reader, object? old)
    {
        Expect(ref reader, JsonTokenType.StartArray);
        var shape = Of(itemType);
        var list = type.IsArray ? new ArrayList() : (IList)Activator.CreateInstance(type)!;
        while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
            list.Add(shape.Read(ref reader, null) ?? throw new JsonException("A list contains null"));
        return list is ArrayList array ? array.ToArray(itemType) : list;
    }

    public override void Write(JsonText to, object? value)
    {
        var shape = Of(itemType);
        to.Open('[');
        foreach (var item in (IList?)value ?? Array.Empty<object>())
        {
            to.Next();
            shape.Write(to, item);
        }
        to.Close(']');
    }
}

internal sealed class Map(Type type, Type valueType) : Shape
{
    protected override object ReadValue(ref Utf8JsonReader reader, object? old)
    {
        Expect(ref reader, JsonTokenType.StartObject);
        var shape = Of(valueType);
        var map = (IDictionary)Activator.CreateInstance(type)!;
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var key = reader.GetString()!;
            reader.Read();
            map[key] = shape.Read(ref reader, null);
        }
        return map;
    }

    public override void Write(JsonText to, object? value)
    {
        var shape = Of(valueType);
        to.Open('{');
        if (value is IDictionary map)
            foreach (DictionaryEntry entry in map)
            {
                to.Key((string)entry.Key);
                shape.Write(to, entry.Value);
            }
        to.Close('}');
    }
}

internal sealed class Record : Shape
{
    private sealed class Member(string name, FieldInfo info)
    {
        public readonly string Name = name;
        public readonly byte[] Utf8 = Encoding.UTF8.GetBytes(name);
        public readonly FieldInfo Field = info;
        /// <summary>Created on first use. A record may contain records of its own type, and would otherwise create their shapes endlessly.</summary>
        public Shape Shape => field ??= Of(Field.FieldType);
    }

    private static readonly Func<object, object> _copy = typeof(object)
        .GetMethod(nameof(MemberwiseClone), BindingFlags.Instance | BindingFlags.NonPublic)!.CreateDelegate<Func<object, object>>();

    private readonly Type _type;
    private readonly bool _constructed;
    private readonly List<Member> _members = [];

    public Record(Type type)
    {
        _type = type;
        const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        _constructed = type.IsValueType || type.GetConstructor(own, []) is not null;
        var line = new Stack<Type>();
        for (var at = type; at is not null && at != typeof(object) && at != typeof(ValueType); at = at.BaseType)
            line.Push(at);
        var vector = type.Namespace == "System.Numerics";
        foreach (var level in line)
            foreach (var field in level.GetFields(own).OrderBy(field => field.MetadataToken))
                if (field.IsPublic)
                    _members.Add(new Member(vector ? field.Name.ToLowerInvariant() : field.Name, field));
                else if (field.Name[0] == '<' && field.Name.EndsWith(">k__BackingField", StringComparison.Ordinal))
                {
                    var name = field.Name[1..field.Name.IndexOf('>')];
                    if (level.GetProperty(name, own) is { GetMethod.IsPublic: true, SetMethod.IsPublic: true })
                        _members.Add(new Member(name, field));
                }
        if (_members.Count == 0)
            throw new NotSupportedException($"{type} can't be converted from or to JSON");
    }

    protected override object ReadValue(ref Utf8JsonReader reader, object? old)
    {
        Expect(ref reader, JsonTokenType.StartObject);
        // Copy the default value, because all new records may share it.
        var record = old is not null ? _copy(old)
            : _constructed ? Activator.CreateInstance(_type, true)! : RuntimeHelpers.GetUninitializedObject(_type);
        var next = 0;
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var member = Find(ref reader, ref next);
            reader.Read();
            if (member is null)
                reader.Skip();
            else
                member.Field.SetValue(record, member.Shape.Read(ref reader, member.Field.GetValue(record)));
        }
        return record;
    }

    /// <summary>
    /// Finds the member whose name is the reader's current token. Usually, the first comparison succeeds, because files written by this program
    /// contain the members in order.
    /// </summary>
    private Member? Find(ref Utf8JsonReader reader, ref int next)
    {
        for (var i = 0; i < _members.Count; i++)
        {
            var at = (next + i) % _members.Count;
            if (reader.ValueTextEquals(_members[at].Utf8))
            {
                next = at + 1;
                return _members[at];
            }
        }
        return null;
    }

    public override void Write(JsonText to, object? value)
    {
        if (value is null)
        {
            to.Raw("null");
            return;
        }
        to.Open('{');
        foreach (var member in _members)
        {
            to.Key(member.Name);
            member.Shape.Write(to, member.Field.GetValue(value));
        }
        to.Close('}');
    }
}
