using System.Collections;
using System.Runtime.ExceptionServices;
using System.Text;
using Quarro.Core.Util;

namespace Quarro.Core.JsonUtil;

/// <summary>Writes a large value in slices of a few milliseconds, so that no frame has to wait for it.</summary>
public static class JsonCoroutine
{
    static readonly TimeSpan slice = TimeSpan.FromMilliseconds(5);

    /// <summary>Parses like <see cref="Json.Deserialize(string)"/>, but treats a number without a decimal point as an integer, so that "1e5" throws.</summary>
    public static object? Deserialize(string? json) =>
        string.IsNullOrEmpty(json) ? null : new Json.Parser<TextSource>(new TextSource(json), exponentsMakeDoubles: false).Parse();

    /// <summary>Writes the whole value at once, or nothing when it is null. Throws when a collection cannot be enumerated.</summary>
    public static void Serialize(object? obj, StringBuilder sbuilder)
    {
        if (obj is null) return;
        foreach (var step in new Serializer(obj, sbuilder).Serialize())
            if (step is Exception failure) ExceptionDispatchInfo.Throw(failure);
    }

    /// <summary>Writes one value in steps: advance <see cref="Serialize"/> once per frame until it ends, then read the text.</summary>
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
        /// Yields null when a slice of time is over, and an exception when a collection cannot be enumerated further. If the caller
        /// continues after an exception, the rest is written, but not the end of that collection.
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

        /// <summary>
        /// Returns the steps that write a value. There are none for a value that is neither a dictionary nor a list, which is written at
        /// once.
        /// </summary>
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
