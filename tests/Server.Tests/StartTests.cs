using System.Text.Json;
using Toybox.Config;
using Toybox.Content;

namespace Toybox.Tests;

/// <summary>The calls that the game makes when it starts. If one answer were missing, the game could never start.</summary>
public sealed class StartTests
{
    /// <summary>The last number is how many rows the client needs at least. It is 0 for a list that may be empty, and for an object.</summary>
    private static readonly (string Id, string Request, int MinRows)[] Calls =
    [
        // An empty request can be written with or without a space.
        ("wallet.MyItems", "{}", 2), ("user.MyHeros", "{}", 5), ("hero.PlayerEquipment", "{}", 0), ("hangon.CheckMyRewardList", "{}", 0),
        ("lottery.PlayerStatus", """{"sceneId":1}""", 0), ("rune.PlayerRune", "{}", 0), ("channel.UnreadMessageCount", "{}", 0),
        ("user.PlayerAvatarList", "{}", 3), ("sync.GetSyncInfo", "{}", 0), ("sync.GetSyncCell", "{}", 40), ("beast.GetBeastInfo", "{}", 3),
        ("grow.GetGrowRoadInfo", "{}", 0), ("commonCheckin.MonthlyStatus", "{}", 0), ("commonCheckin.FreshPlayerStatus", "{}", 0),
        ("item.RentalStatus", "{}", 3), ("user.MaxHeroCount", "{}", 0), ("common.ServerOpenTime", "{}", 0), ("common.servertime", "{}", 0),
        ("formation.Formation", "{ }", 1), ("user.Guide", "{ }", 0), ("wallet.mylevelexp", "{}", 0),
        ("pointLeague.Info", "{}", 0), ("pointLeague.FightHistory", "{}", 0), ("pointLeague.RankList", "{}", 0), ("pointLeague.FightReward", "{ }", 6),
        ("friend.List", """{"state":0}""", 0), ("friend.recommend", "{}", 5), ("friend.ReceiveCoinCount", "{}", 0),
        ("materialZone.PlayerZoneInfo", "{}", 4), ("shop.ShopById", """{"id":[20]}""", 1), ("tower.MyTowerInfo", """{"type":1}""", 0),
        ("worldBoss.Get", """{"bossId":[1,2,3,4]}""", 0), ("mail.AllMail", "{ }", 0), ("mail.UnreceivedMail", "{ }", 0), ("task.AllTask", "{ }", 0),
        ("explore.AllTask", "{}", 1), ("explore.WorkingHero", "{}", 0), ("leaderboard.AllLeaderboard", "{ }", 3),
        ("leaderboard.LeaderboardById", """{"leaderboardId":8}""", 0), ("leaderboard.LeaderboardById", """{"leaderboardId":14}""", 0),
        ("samsaraChallenge.OpenChallenge", """{"stageId":0,"wave":0,"leaderboardId":0}""", 2),
        ("samsaraChallenge.CurPlayerInfo", """{"types":[0,1],"stageId":0,"wave":0,"leaderboardId":0}""", 6),
        ("expedition.ChooseMap", """{"mapId":1}""", 0),
    ];

    [Theory, InlineData(false), InlineData(true)]
    public void Every_call_of_the_start_is_answered_completely(bool usesRealTables)
    {
        using var server = new ServerFixture(tables: usesRealTables ? TableSet.Load(GameTables.Text) : TestTables.All);
        using var player = server.Login();
        // Recommendations are refused until friends are unlocked.
        if (usesRealTables) server.Change(player.Uid, static account => account.SetStage(12));
        List<string> mistakes = [];
        foreach (var (id, request, minRows) in Calls)
        {
            var reply = player.Ask<JsonElement>(id, request);
            if (reply.code != httpRes.Ok) mistakes.Add($"{id}: {reply.code} {reply.msg}");
            else if (FindNull(reply.data, id) is { } path) mistakes.Add($"{path} is null");
            else if (minRows > 0 && reply.data.GetArrayLength() < minRows) mistakes.Add($"{id}: only {reply.data.GetArrayLength()} rows");
        }
        Assert.Empty(mistakes);
        Assert.Empty(server.Log);
    }

    /// <summary>The path of the first null in a reply, if there is one. The client doesn't expect any.</summary>
    private static string? FindNull(JsonElement value, string path) => value.ValueKind switch
    {
        JsonValueKind.Null or JsonValueKind.Undefined => path,
        JsonValueKind.Object => value.EnumerateObject().Select(member => FindNull(member.Value, $"{path}.{member.Name}")).FirstOrDefault(found => found != null),
        JsonValueKind.Array => value.EnumerateArray().Select((row, i) => FindNull(row, $"{path}[{i}]")).FirstOrDefault(found => found != null),
        _ => null,
    };
}
