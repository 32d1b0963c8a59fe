using System.Collections;
using System.Runtime.ExceptionServices;
using System.Text;
using Quarro.Core.Util;

namespace Quarro.Core.JsonUtil;

/// <summary>Writes a large value a few milliseconds at a time, so that no frame waits for it.</summary>
public static class JsonCoroutine
{
    static readonly TimeSpan slice = TimeSpan.FromMilliseconds(5);

    /// <summary>Reads like <see cref="Json.Deserialize(string)"/>, but takes a number without a decimal point for an integer, so that «1e5» fails.</summary>
    public static object? Deserialize(string? json) =>
        string.IsNullOrEmpty(json) ? null : new Json.Parser<TextSource>(new TextSource(json), exponentsMakeDoubles: false).Parse();

    /// <summary>Writes the whole value now; nothing for null. What stops a collection from being read is raised.</summary>
    public static void Serialize(object? obj, StringBuilder sbuilder)
    {
        if (obj is null) return;
        foreach (var step in new Serializer(obj, sbuilder).Serialize())
            if (step is Exception failure) ExceptionDispatchInfo.Throw(failure);
    }

    /// <summary>Writes one value. Take <see cref="Serialize"/>, advance it once a frame until it ends, then read the buffer.</summary>
    public sealed class Serializer(object? obj, StringBuilder? sbuilder = null)
    {
        readonly StringBuilder builder = sbuilder ?? new StringBuilder();
        int depth;

        public bool MakeHumanReadable { get; set; }

        /// <summary>Another name for <see cref="MakeHumanReadable"/>.</summary>
        public bool makeHumanReadable
        {
            get => MakeHumanReadable;
            set => MakeHumanReadable = value;
        }

        public override string ToString() => builder.ToString();

        /// <summary>
        /// Pauses at the first member or element after each slice of time with null, and with the error wherever a collection
        /// could not be read on; whoever goes on after an error gets the rest without the end of that collection.
        /// </summary>
        public IEnumerable<object?> Serialize()
        {
            var deadline = TimeUtil.CurrentDateTime() + slice;
            foreach (var step in SerializeValue(obj))
            {
                if (step is null && TimeUtil.CurrentDateTime() <= deadline) continue;

                yield return step;
                deadline = TimeUtil.CurrentDateTime() + slice;
            }
        }

        /// <summary>The steps of one value. What is neither a map nor a list has none, and is written at once.</summary>
        public IEnumerable<object?> SerializeValue(object? value)
        {
            switch (value)
            {
                case IDictionary map: return SerializeObject(map);
                case IList anArray: return SerializeArray(anArray);
                default:
                    SerializeOther(value is IEnumerable ? StringUtil.ToStringInvariant(value) : value);
                    return [];
            }
        }

        void SerializeOther(object? value)
        {
            using var plain = new Json.Serializer();
            plain.SerializeValue(value);
            builder.Append(plain.Text);
        }

        IEnumerable<object?> SerializeObject(IDictionary map)
        {
            builder.Append(MakeHumanReadable ? "{\n" : "{");
            depth++;
            var first = true;
            var members = map.GetEnumerator();
            using var release = members as IDisposable;
            while (true)
            {
                if (!TryAdvance(members, out var more, out var failure))
                {
                    yield return failure;
                    yield break;
                }
                if (!more) break;

                if (!first) builder.Append(MakeHumanReadable ? ",\n" : ",");
                first = false;
                if (MakeHumanReadable) Tabs();
                SerializeOther(StringUtil.ToStringInvariant(members.Key));
                builder.Append(MakeHumanReadable ? " : " : ":");
                foreach (var step in SerializeValue(members.Value)) yield return step;
                yield return null;
            }
            depth--;
            if (MakeHumanReadable)
            {
                builder.Append('\n');
                Tabs();
            }
            builder.Append('}');
        }

        IEnumerable<object?> SerializeArray(IList anArray)
        {
            builder.Append('[');
            var first = true;
            var elements = anArray.GetEnumerator();
            using var release = elements as IDisposable;
            while (true)
            {
                if (!TryAdvance(elements, out var more, out var failure))
                {
                    yield return failure;
                    yield break;
                }
                if (!more) break;

                if (!first) builder.Append(',');
                first = false;
                foreach (var step in SerializeValue(elements.Current)) yield return step;
                yield return null;
            }
            builder.Append(']');
        }

        static bool TryAdvance(IEnumerator items, out bool more, out Exception? failure)
        {
            (more, failure) = (false, null);
            try { more = items.MoveNext(); }
            catch (Exception e) { failure = e; }
            return failure is null;
        }

        void Tabs() => builder.Append('\t', depth);
    }
}
