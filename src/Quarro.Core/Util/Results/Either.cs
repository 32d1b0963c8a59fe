namespace Quarro.Core.Util;

public interface IEither<out TLeft, out TRight>
{
    TOut Match<TOut>(Func<TLeft, TOut> funcLeft, Func<TRight, TOut> funcRight);
    void Match(Action<TLeft> actionLeft, Action<TRight> actionRight);
}

/// <summary>A value of one of two types.</summary>
public sealed class Either<TLeft, TRight> : IEither<TLeft, TRight>, IEquatable<Either<TLeft, TRight>>
{
    readonly TLeft left = default!;
    readonly TRight right = default!;
    readonly bool isLeft;

    public Either(TLeft left) => (this.left, isLeft) = (left, true);

    public Either(TRight right) => this.right = right;

    public static Either<TLeft, TRight> Left(TLeft left) => new(left);

    public static Either<TLeft, TRight> Right(TRight right) => new(right);

    public static implicit operator Either<TLeft, TRight>(TLeft left) => new(left);

    public static implicit operator Either<TLeft, TRight>(TRight right) => new(right);

    public TOut Match<TOut>(Func<TLeft, TOut> funcLeft, Func<TRight, TOut> funcRight) => isLeft ? funcLeft(left) : funcRight(right);

    public void Match(Action<TLeft> actionLeft, Action<TRight> actionRight)
    {
        if (isLeft) actionLeft(left);
        else actionRight(right);
    }

    public bool Equals(Either<TLeft, TRight>? other) =>
        other is not null && isLeft == other.isLeft
        && EqualityComparer<TLeft>.Default.Equals(left, other.left) && EqualityComparer<TRight>.Default.Equals(right, other.right);

    public override bool Equals(object? obj) => Equals(obj as Either<TLeft, TRight>);

    public override int GetHashCode() => Match(static left => left?.GetHashCode() ?? 0, static right => right?.GetHashCode() ?? 0);

    public override string ToString() => Match(
        static left => $"Either(Left({StringUtil.ToStringInvariant(left)}))",
        static right => $"Either(Right({StringUtil.ToStringInvariant(right)}))");
}
