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

    /// <summary>Writes JSON text as one value or, inside an object, as members. It is checked and takes over the layout around it.</summary>
    void WriteSerialized(string str);

    /// <inheritdoc cref="WriteSerialized(string)"/>
    /// <param name="sb">The text.</param>
    /// <param name="validate">False copies the text as it is.</param>
    void WriteSerialized(StringBuilder sb, bool validate);

    void PutNull(string key);
    void Put(string key, bool b);
    void Put(string key, int i);
    void Put(string key, long l);
    void Put(string key, float f);
    void Put(string key, double d);
    void Put(string key, string? str);
    void PutSerialized(string key, string str);

    /// <param name="length">A hint.</param>
    void ArrayBegin(int length = 0);
    void ArrayEnd();

    /// <param name="length">A hint.</param>
    void ObjectBegin(int length = 0);
    void ObjectEnd();

    /// <summary>Writes a key; its value is to follow.</summary>
    void ObjectKey(string str);
}
