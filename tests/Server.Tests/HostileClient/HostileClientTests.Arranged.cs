using System.Net.WebSockets;
using System.Text.Json.Nodes;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

// For calls that random requests rarely match. The account is changed so that the request is valid, and then each value in the request is
// made invalid in several ways.
public sealed partial class HostileClientTests
{
    private const int Hero = 10502, GiftCode = 8001, MysteryShop = 11, GeneralStore = 12;

    /// <summary>Each function prepares the world and returns a request that is valid then. It runs again if an invalid request was granted.</summary>
    private static readonly (string Call, Func<HostileClient, object> Arrange)[] Arranged =
    [
        ("beast.ClaimBeast", client =>
        {
            client.Change(account => FirstBeast(account, level: 0, areTasksClaimed: false));
            var beast = client.Player.Call<List<HttpBeastInfo>>("beast.GetBeastInfo")[0];
            return new { bid = beast.beast_id, tid = beast.Tasks.First(task => task.taskCompleted).id };
        }),
        ("beast.UnlockBeast", InAccount(account => new { bid = FirstBeast(account, level: 0, areTasksClaimed: true).beast_id })),
        ("beast.UpgradeBeast", InAccount(account => new { bid = FirstBeast(account, level: 1, areTasksClaimed: true).beast_id })),
        ("chat.JoinRoom", _ => new { name = "WorldChannel" }),
        ("chat.List", client =>
        {
            var channel = client.Player.Call<ChatChannel>("chat.JoinTalk", new { uid = client.OtherPlayer.Uid });
            return new { channel = channel.id, limit = 20, before = 1000 };
        }),
        ("expedition.DoNodeEvent", WonFight),
        ("expedition.AddBuff", client =>
        {
            var won = client.Player.Call<ExploreMonsterInfo>("expedition.DoNodeEvent", WonFight(client));
            return new { won.nodeId, buffId = won.buffList[0] };
        }),
        ("expedition.Revive", InAccount(account =>
        {
            account.Part<ExpeditionState>().health[account.Heroes.First().id] = 0;
            return new { };
        })),
        ("explore.DoTask", InAccount(account => new { taskId = AddErrand(account, isBegun: false, isOver: false), heros = FiveStarHero(account) })),
        ("explore.QuickFinish", InAccount(account => new { taskId = AddErrand(account, isBegun: true, isOver: false) })),
        ("explore.ReceivedRewards", InAccount(account => new { taskIds = new[] { AddErrand(account, isBegun: true, isOver: true) } })),
        ("friend.SendFriendCoin", FriendWhoHasSent),
        ("friend.ReceiveFriendCoin", FriendWhoHasSent),
        ("grow.UpgradeGrowRank", InAccount(account =>
        {
            foreach (var task in account.Part<GrowRoad>().info.Tasks) task.rewarded = true;
            return new { };
        })),
        ("hero.RollbackHeroTo9Star", InAccount(account => new { account.AddHero(Hero, 10).id })),
        ("hero.UpgradeAdvance", InAccount(account =>
        {
            var hero = account.AddGrownHero(Hero, level: 40);
            hero.advance--;
            return new { hero.id };
        })),
        // Paid with a copy and a card.
        ("hero.UpgradeStar", InAccount(account => new { account.AddHero(Hero, star: 5).id, heros = FiveStarHero(account), items = Card(account) })),
        // Paid with a card, and with a hero.
        ("hero.UpgradeAwakeLevel", InAccount(account => new { uid = ReadyToAwaken(account).id, pos = 1, heros = new string[0], items = Card(account) })),
        ("hero.UpgradeAwakeLevel", InAccount(account => new { uid = ReadyToAwaken(account).id, pos = 1, heros = FiveStarHero(account), items = new { } })),
        ("hero.RollbackAwakeLevel", InAccount(account =>
        {
            var hero = ReadyToAwaken(account);
            hero.setPointLv(1, 2);
            return new { uid = hero.id };
        })),
        ("item.OpenCustomGift", InAccount(account =>
        {
            var tables = account.World.Tables;
            var gift = tables.itemCfg.cfgData.First(item => item.itemType == E_ItemType.自选礼包5);
            var chosen = tables.rewardBoxCfg[gift.value1].allRewards(tables).Take(2)
                .Select(reward => new { itemType = reward.type, itemTypeId = reward.id, count = 1 });
            return new { itemId = gift.id, count = 2, rewards = chosen.ToArray() };
        })),
        ("mail.ReceiveRewards", InAccount(account =>
        {
            account.SendMail("礼物", "请收下", Player.ItemReward(E_ITEM_EASY.gem, 1));
            return new { mailIds = new[] { account.ReadOnly<MailBox>().last } };
        })),
        ("materialZone.Fight", client => new StageReport(client.Server.World.Tables.stuffInfos.Values.First().First().id, success: true)),
        ("pointLeague.OpenRewardBox", InAccount(account =>
        {
            var arena = account.Part<ArenaState>();
            arena.fights = account.World.Tables.Numbers(E_GLOBALPAR.竞技场赛季场次)[0];
            arena.opened.Clear();
            return new { totalFightCount = arena.fights };
        })),
        ("rewardPool.Draw", InAccount(account =>
        {
            account.Part<GiftCodes>().used.Clear();
            return new { id = GiftCode };
        })),
        ("rune.MergeRune", InAccount(account =>
        {
            string[] runes = [.. Enumerable.Range(0, 6).Select(_ => account.AddRune(1).id)];
            return new { runeId = runes[0], costRuneId = runes[1..] };
        })),
        ("shop.Buy", client =>
        {
            var store = client.Player.Call<List<ShopInfo>>("shop.ShopById", new { id = new[] { GeneralStore } })[0];
            return new { shopId = GeneralStore, store.goods.First(goods => goods.unlocked && goods.RemainingCount() > 0).goodsId, count = 1 };
        }),
        ("shop.RefreshShopById", _ => new { id = new[] { MysteryShop } }),
        ("sync.UpgradeSyncLv", InAccount(account =>
        {
            ReachSuperResonance(account);
            return new { };
        })),
        ("task.OpenDailyRewardBox", InAccount(account => TwoChests(account, E_GLOBALPAR.任务_日常活跃度))),
        ("task.OpenWeeklyRewardBox", InAccount(account => TwoChests(account, E_GLOBALPAR.任务_周常活跃度))),
    ];

    [Fact]
    public async Task A_valid_request_is_refused_if_any_one_of_its_values_is_invalid()
    {
        using var client = new HostileClient();
        // Only a client with a socket can join a room.
        using var socket = new ClientWebSocket();
        // The player's proxy, if he has one, couldn't reach this computer.
        socket.Options.Proxy = null;
        socket.Options.SetRequestHeader("Authorization", "Bearer " + client.Player.Token);
        await socket.ConnectAsync(new UriBuilder(client.Server.Server.Address) { Scheme = "ws", Path = "/socket" }.Uri, CancellationToken.None);
        var listening = Listen(socket);
        foreach (var (call, arrange) in Arranged)
        {
            var request = Prepare(arrange);
            int copies = CorruptedRequests.Copies(request, client.ForeignIds).Count();
            for (int i = 0; i < copies; i++)
            {
                // After each granted call, the request is a new one, so its copies are made again.
                var (member, body) = CorruptedRequests.Copies(request, client.ForeignIds).ElementAt(i);
                if (!client.Send(call, body).IsGranted) continue;
                if (!IsHarmless(call, member, body)) client.Faults.TryAdd($"{call} was granted with an invalid {member}", body);
                request = Prepare(arrange);
            }
            // If the valid request is refused too, the refusals above had another reason than the invalid values.
            var outcome = client.Send(call, request.ToJsonString());
            if (!outcome.IsGranted) client.Faults.TryAdd(call + " was refused with a valid request", outcome.Message);
        }
        client.AssertNoFaults();
        client.Change(account => Assert.Equal("", FindInvalid(account)));
        Assert.False(listening.IsCompleted, "The server has closed the socket.");

        // Pings are answered only while the client is receiving. Without answers, the server closes the socket after half a minute.
        static async Task Listen(ClientWebSocket socket)
        {
            byte[] buffer = new byte[4096];
            while (socket.State == WebSocketState.Open) await socket.ReceiveAsync(buffer, CancellationToken.None);
        }

        JsonNode Prepare(Func<HostileClient, object> arrange)
        {
            object request = arrange(client);
            client.Change(_ => { });
            return JsonNode.Parse(Json.Write(request))!;
        }
    }

    /// <summary>
    /// Whether the server may grant a request with this invalid value. It limits the number of messages to those that exist, and reported health
    /// to what the fighter can have.
    /// </summary>
    private static bool IsHarmless(string call, string member, string body) => call switch
    {
        "chat.List" => member is "limit" or "before",
        "expedition.DoNodeEvent" => body.Contains($":{int.MaxValue}", StringComparison.Ordinal) && member != "nodeId",
        _ => false,
    };

    private static HttpBeastInfo FirstBeast(Player account, int level, bool areTasksClaimed)
    {
        var beast = account.Part<BeastState>().beasts[0];
        beast.level = level;
        foreach (var task in beast.Tasks) task.rewarded = areTasksClaimed;
        return beast;
    }

    /// <summary>Adds an errand to those that heroes can be sent on, and returns its id.</summary>
    private static string AddErrand(Player account, bool isBegun, bool isOver)
    {
        var errand = new SearchTaskInfo
        {
            id = account.NewUid(), taskId = 1, quality = 1, star = 1, cost = 200, time = 2, reward = "1:1:100", heros = [],
            received = isBegun, finished = isOver, finishTime = account.World.Clock.Now + DispatchRules.HourMs,
        };
        account.Part<DispatchState>().tasks.Add(errand);
        return errand.id;
    }

    /// <summary>Earns the first two chests of the day or the week. Returns a request that opens both.</summary>
    private static object TwoChests(Player account, E_GLOBALPAR tiers)
    {
        int[] medals = account.World.Tables.Numbers(tiers)[..2];
        var tasks = account.Part<TaskState>();
        tasks.daily.progress = tasks.weekly.progress = medals[^1];
        tasks.openedToday.Clear();
        tasks.openedThisWeek.Clear();
        return new { medalCount = medals };
    }

    /// <summary>For requests that only need a change of the account.</summary>
    private static Func<HostileClient, object> InAccount(Func<Player, object> arrange) => client =>
    {
        object request = new();
        client.Change(account => request = arrange(account));
        return request;
    };

    /// <summary>Adds a hero, and returns his uid as requests have it.</summary>
    private static string[] FiveStarHero(Player account) => [account.AddHero(Hero, star: 5).id];

    /// <summary>Adds a card that replaces any five-star hero as material. Returns it as requests have it.</summary>
    private static Dictionary<string, int> Card(Player account)
    {
        account.AddItem(E_ITEM_EASY.all5, 1);
        return new() { [$"{E_ITEM_EASY.all5}"] = 1 };
    }

    private static HttpRoleInfo ReadyToAwaken(Player account)
    {
        ReachSuperResonance(account);
        return account.AddHero(Hero, star: 15);
    }

    /// <summary>Gives the resonance its highest free level. From then on ("super"), the player buys further levels.</summary>
    private static void ReachSuperResonance(Player account)
    {
        var info = account.Part<Resonance>().info;
        (info.sync_lv, info.sync_super) = (CfgMgr.SyncFollowsUpTo, 1);
    }

    private static object FriendWhoHasSent(HostileClient client)
    {
        var (player, other) = (client.Player, client.OtherPlayer);
        player.Refusal("friend.Add", new { ids = new[] { other.Uid } });
        other.Refusal("friend.Add", new { ids = new[] { player.Uid } });
        client.Server.Advance(TimeSpan.FromDays(1));
        other.Call("friend.SendFriendCoin", new { uid = player.Uid });
        return new { uid = other.Uid };
    }

    /// <summary>Begins an expedition. Returns the report that its first fight was won.</summary>
    private static object WonFight(HostileClient client)
    {
        var player = client.Player;
        client.Change(account => account.Part<ExpeditionState>().run = null);
        var run = player.Call<HttpExploreInfo>("expedition.ChooseMap");
        int nodeId = run.map[0][0].id;
        var guards = Json.Read<ExploreMonsterInfo>(player.Call<string[]>("expedition.NodeEvent", new { nodeId = new[] { nodeId } })[0])!;
        return new
        {
            nodeId, heroHp = new Dictionary<string, int> { [run.heros[0].id] = 1 }, enemyHp = guards.enemyHp.Select(_ => new { curHp = 0 }).ToArray(),
        };
    }
}
