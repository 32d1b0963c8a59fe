using Tallowmere.Util;
using Tallowmere.Util.Pools;

namespace Tallowmere.Tests.Util.Pools;

public class PoolTests
{
    [Theory]
    [InlineData(false, 11)]
    [InlineData(true, 25)]
    public void Returned_objects_are_reused_before_new_ones_are_created(bool resizing, int kept)
    {
        int made = 0, returned = 0;
        IObjectPool<object> pool = resizing ? new ResizingObjectPool<object>(Make, Take) : new ObjectPool<object>(Make, Take);
        var lent = Enumerable.Range(0, 25).Select(_ => pool.Rent()).ToList();
        lent.ForEach(pool.Return);
        Assert.Equal((25, 25), (made, returned));
        Assert.Equal(kept, pool is ObjectPool<object> fixedPool ? fixedPool.CountSlow : ((ResizingObjectPool<object>)pool).CountSlow);

        var again = Enumerable.Range(0, kept).Select(_ => pool.Rent()).ToList();
        Assert.Equal(lent.Take(kept), again);
        Assert.Equal(25, made);
        pool.Rent();
        Assert.Equal(26, made);

        object Make() => ++made;
        void Take(object item) => returned++;
    }

    [Fact]
    public void A_reused_list_is_empty_and_keeps_its_capacity()
    {
        var pool = new ListPool<int>();
        var list = pool.Rent(50);
        Assert.Equal(50, list.Capacity);
        list.Add(1);
        pool.Return(list);
        Assert.Same(list, pool.Rent(4));
        Assert.Equal((0, 50), (list.Count, list.Capacity));
        Assert.Equal("value", Assert.Throws<ArgumentNullException>(() => pool.Return(null!)).ParamName);
    }

    [Fact]
    public void Disposing_a_scope_ends_all_its_copies_and_returns_the_object_once()
    {
        var pool = new ListPool<int>();
        var scope = pool.Scoped();
        var copy = scope;
        var list = scope.Value;
        scope.Dispose();
        copy.Dispose();
        Assert.Equal("Object has been returned to the pool.", Assert.Throws<ObjectDisposedException>(() => copy.Value).Message);
        Assert.Equal("Disposed", copy.ToString());

        using var later = pool.Scoped();   // reuses the list and the scope's state
        copy.Dispose();
        Assert.Same(list, later.Value);
        Assert.NotSame(list, pool.Rent());
    }

    [Fact]
    public void Pooled_copies_contain_the_elements_of_their_source()
    {
        using var list = new[] { 3, 1, 2 }.ToPooledList();
        Assert.Equal([3, 1, 2], list.Value);
        using var dictionary = new Dictionary<string, int> { ["a"] = 1 }.ToPooledDictionary();
        Assert.Equal(1, dictionary.Value["a"]);
    }

    [Fact]
    public void Arrays_of_the_pools_length_are_reused_first_in_first_out()
    {
        var pool = new SharedArrayPool<char>(8, "test");
        char[] first = pool.Rent(8), second = pool.Rent(1), long9 = pool.Rent(9);
        Assert.Equal((8, 8, 9, 0), (first.Length, second.Length, long9.Length, pool.Rent(0).Length));
        first[0] = 'x';
        pool.Return(long9, false);
        pool.Return(first, clearArray: true);
        pool.Return(second, false);
        Assert.Same(first, pool.Rent(2));
        Assert.Equal('\0', first[0]);
        Assert.Same(second, pool.Rent(2));
        Assert.Equal("minimumLength", Assert.Throws<ArgumentOutOfRangeException>(() => pool.Rent(-1)).ParamName);
    }
}
