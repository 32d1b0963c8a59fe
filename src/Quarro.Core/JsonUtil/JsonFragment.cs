using System.Text;
using Quarro.Core.ErrorHandling;

namespace Quarro.Core.JsonUtil;

/// <summary>Builds a piece of JSON in memory, which can be embedded in other JSON, compared or read as text.</summary>
public class JsonFragment : IJsonWriter, IEquatable<JsonFragment>
{
    readonly StringWriter stringWriter = new(new StringBuilder(256));
    readonly JsonWriter jsonWriter;

    public JsonFragment(bool prettyPrint = false) => jsonWriter = new JsonWriter(stringWriter, prettyPrint);

    /// <summary>Starts with JSON text, which is checked, or empty when that is null or empty.</summary>
    public JsonFragment(string? json, bool prettyPrint) : this(prettyPrint) => jsonWriter.WriteSerialized(json ?? "");

    StringBuilder Buffer => stringWriter.GetStringBuilder();

    public virtual void WriteNull() => jsonWriter.WriteNull();
    public virtual void Write(bool b) => jsonWriter.Write(b);
    public virtual void Write(int i) => jsonWriter.Write(i);
    public virtual void Write(long l) => jsonWriter.Write(l);
    public virtual void Write(float f) => jsonWriter.Write(f);
    public virtual void Write(double d) => jsonWriter.Write(d);
    public virtual void Write(string? str) => jsonWriter.Write(str);
    public virtual void WriteSerialized(string str) => jsonWriter.WriteSerialized(str);
    public virtual void WriteSerialized(StringBuilder sb, bool validate) => jsonWriter.WriteSerialized(sb, validate);
    public virtual void PutNull(string key) => jsonWriter.PutNull(key);
    public virtual void Put(string key, bool b) => jsonWriter.Put(key, b);
    public virtual void Put(string key, int i) => jsonWriter.Put(key, i);
    public virtual void Put(string key, long l) => jsonWriter.Put(key, l);
    public virtual void Put(string key, float f) => jsonWriter.Put(key, f);
    public virtual void Put(string key, double d) => jsonWriter.Put(key, d);
    public virtual void Put(string key, string? str) => jsonWriter.Put(key, str);
    public virtual void PutSerialized(string key, string str) => jsonWriter.PutSerialized(key, str);
    public virtual void ArrayBegin(int length = 0) => jsonWriter.ArrayBegin(length);
    public virtual void ArrayEnd() => jsonWriter.ArrayEnd();
    public virtual void ObjectBegin(int length = 0) => jsonWriter.ObjectBegin(length);
    public virtual void ObjectEnd() => jsonWriter.ObjectEnd();
    public virtual void ObjectKey(string str) => jsonWriter.ObjectKey(str);

    /// <summary>Writes the current content of another fragment as a value, without changing its layout.</summary>
    public void Write(JsonFragment json) => jsonWriter.WriteSerialized(json.Buffer, validate: false);

    public void Put(string key, JsonFragment json)
    {
        ObjectKey(key);
        Write(json);
    }

    /// <summary>Appends the JSON written so far.</summary>
    public void WriteTo(StringBuilder sb)
    {
        Preconditions.NotNull(sb);
        sb.Append(Buffer);
    }

    /// <summary>Returns the JSON written so far, copied only when the buffer consists of several chunks.</summary>
    public ReadOnlySpan<char> AsSpan()
    {
        var chunks = Buffer.GetChunks();
        if (!chunks.MoveNext()) return [];
        var first = chunks.Current.Span;
        return first.Length == Buffer.Length ? first : ToString();
    }

    public override string ToString() => stringWriter.ToString();

    public virtual bool Equals(JsonFragment? other) => other is not null && Buffer.Equals(other.Buffer);

    public override bool Equals(object? obj) => obj is JsonFragment other && Equals(other);

    public override int GetHashCode() => ToString().GetHashCode();
}
