namespace Quarro.Qdk.Services.Track;

public enum Gender { Male, Female, Unknown }

public enum NumFriendsMetric { NumNeighbor, NumSnFriends, NumFriendsWithApp, NumNonFriendNeighbors }

public enum AppFriendAction { Add, Remove }

public enum PerfMetric { Api, Fps, Bandwidth, MemUsage, Transition, Request, Load, Error, Timing }

public enum Provider { Android, Att, FbCredits, GameCard, GlobalCollect, Itunes, Offerpal, Paymentech, PaypalEco, Sprint, Tmobile }

public enum GoodsType { Consumable, Durable }

public enum GoodsSubtype { Perpetual, Null }
