/*
 * Checks AsyncCacheBase through a small subclass, and AutoCache on its own. The subclass answers
 * from the Service dictionary with completed tasks and records in Fetched what the base class asks
 * for, so a test can tell cached values from fetched ones. Eviction depends on the order of use,
 * so the order of the calls in a test matters.
 */
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Tasks;

public sealed class CacheTests
{
    /// <summary>A cache of texts that end with their version, for example "a1".</summary>
    sealed class Cache(int max) : AsyncCacheBase<string, string>(max)
    {
        public List<string> Fetched { get; } = [];
        public Dictionary<string, string> Service { get; } = [];

        protected override Task<Option<string>> Fetch(string key)
        {
            Fetched.Add(key);
            // A key unknown to the service becomes an empty option, not a fault.
            return Task.FromResult(Option<string>.Create(Service.GetValueOrDefault(key)));
        }

        protected override Task<IReadOnlyDictionary<string, string>> Fetch(HashSet<string> keys)
        {
            // One entry for each batch: the keys b and c give "bc". They are sorted because a
            // HashSet promises no order.
            Fetched.Add(string.Concat(keys.Order()));
            return Task.FromResult<IReadOnlyDictionary<string, string>>(Service.Where(entry => keys.Contains(entry.Key)).ToDictionary());
        }

        /// <summary>
        /// Compares only the last character, so versions must be single digits: "a2" is newer than
        /// "a1", but "a10" would count as version 0.
        /// </summary>
        protected override bool IsNewer(string original, string other) => other[^1] > original[^1];

        public string CachedValues(params string[] keys) => string.Join(' ', GetDirect([.. keys]).Values);
    }

    [Fact]
    public void Missing_values_are_fetched_and_the_least_recently_used_one_is_removed()
    {
        var cache = new Cache(max: 2) { Service = { ["a"] = "a1", ["b"] = "b1", ["c"] = "c1" } };
        Assert.Equal("a1", cache.Get("a").Ended().Value);
        Assert.Equal("b1", cache.Get("b").Ended().Value);
        // Using a again makes b the least recently used entry, which c then pushes out.
        cache.Get("a");
        cache.Get("c");
        Assert.Equal("a1 c1", cache.CachedValues("a", "b", "c"));
        Assert.True(cache.Get("none").Ended().IsEmpty);
        // A missing value is not remembered, so "none" is fetched a second time.
        Assert.True(cache.Get("none").Ended().IsEmpty);
        Assert.Equal(["a", "b", "c", "none", "none"], cache.Fetched);
    }

    [Fact]
    public void For_several_keys_the_missing_ones_are_fetched_together()
    {
        var cache = new Cache(max: 9) { Service = { ["b"] = "b1" } };
        cache.Update("a", "a1");
        Assert.Equal(["a1", "b1"], cache.Get(["a", "b", "c"]).Ended().Values.Order());
        Assert.Equal(["bc"], cache.Fetched);
        Assert.Equal(2, cache.Get(["a", "b"]).Ended().Count);
        Assert.Single(cache.Fetched);
    }

    [Fact]
    public void Older_values_do_not_replace_newer_ones()
    {
        var cache = new Cache(max: 2);
        Assert.True(cache.Update("a", "a2"));
        Assert.True(cache.Update("b", "b1"));
        // The refused update still counts as a use of a. That is why c removes b below, although a
        // was stored first.
        Assert.False(cache.Update("a", "a1"));
        cache.Update("c", "c1");   // a was used later than b
        Assert.Equal("a2 c1", cache.CachedValues("a", "b", "c"));

        Assert.Equal(["x", "y", "z"], cache.Update(new Dictionary<string, string> { ["x"] = "x1", ["y"] = "y1", ["z"] = "z1" }).Order());
        Assert.Equal(3, cache.Count);   // a batch is kept completely, even beyond the maximum
        cache.Evict("x");
        Assert.Equal("y1 z1", cache.CachedValues("a", "x", "y", "z"));
        cache.EvictAll();
        Assert.Equal(0, cache.Count);
    }

    [Fact]
    public void A_full_AutoCache_creates_further_values_again_for_each_call()
    {
        var made = "";
        var memo = new AutoCache<char, char>(key =>
        {
            made += key;
            return key == '!' ? throw new IOException() : char.ToUpperInvariant(key);
        }, capacity: 2);
        Assert.Throws<IOException>(() => memo['!']);
        foreach (var key in "xyzxyz") Assert.Equal(char.ToUpperInvariant(key), memo[key]);
        // The key is noted before the function can throw. The failed '!' takes up no place, x and
        // y fill both, and z is made twice.
        Assert.Equal("!xyzz", made);
        Assert.Equal(['X', 'Y'], memo.Values);
        memo.Flush();
        _ = memo['z'];
        Assert.Equal(['z'], memo.Keys);
    }
}
