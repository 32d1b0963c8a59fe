namespace Quarro.Core.Util;

/// <summary>A list of key-value pairs, in which keys may repeat.</summary>
public class KeyValueList<TKey, TValue> : List<KeyValuePair<TKey, TValue>>
{
    public void Add(TKey key, TValue value) => Add(new(key, value));
}
