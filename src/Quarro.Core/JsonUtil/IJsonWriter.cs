using System.Text;

namespace Quarro.Core.JsonUtil;

/// <summary>Writes JSON call by call: values, keys, and the starts and ends of arrays and objects.</summary>
public interface IJsonWriter
{
    void WriteNull();
    void Write(bool b);
    void Write(int i);
    void Write(long l);
    void Write(float f);
    void Write(double d);
    void Write(string? str);

    /// <summary>Writes text that is JSON already, as one value or, inside an object, as members. Checks it, and formats it like the JSON around it.</summary>
    void WriteSerialized(string str);

    /// <inheritdoc cref="WriteSerialized(string)"/>
    /// <param name="sb">The text.</param>
    /// <param name="validate">Whether to check and format the text; false copies it unchanged.</param>
    void WriteSerialized(StringBuilder sb, bool validate);

    void PutNull(string key);
    void Put(string key, bool b);
    void Put(string key, int i);
    void Put(string key, long l);
    void Put(string key, float f);
    void Put(string key, double d);
    void Put(string key, string? str);
    void PutSerialized(string key, string str);

    /// <param name="length">The expected number of elements, only as a hint.</param>
    void ArrayBegin(int length = 0);
    void ArrayEnd();

    /// <param name="length">The expected number of members, only as a hint.</param>
    void ObjectBegin(int length = 0);
    void ObjectEnd();

    /// <summary>Writes a key. The next call must write its value.</summary>
    void ObjectKey(string str);
}
