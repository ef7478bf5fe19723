using Toybox.Config;
using Toybox.Content;

namespace Toybox.Tests;

/// <summary>Boxes, shards and exclusive gear, with the game's own tables.</summary>
public sealed class BagCallTests : IDisposable
{
    private const int HeroChoice = 421, Hourglass = 411, Shards = 650;

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    private readonly ServerFixture server = new(tables: Tables);
    private readonly Caller player;

    public BagCallTests() => player = server.Login();

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    [Fact]
    public void A_wrong_use_is_refused_in_words_and_takes_nothing()
    {
        foreach (int item in (int[])[HeroChoice, Hourglass, Shards]) server.SetItem(player.Uid, item, 30);
        static string Choice(int count, string rewards) => $$"""{"itemId":"421","count":{{count}},"rewards":[{{rewards}}]}""";
        static string Line(int hero, long count) => $$"""{"itemType":2,"itemTypeId":{{hero}},"count":{{count}}}""";
        (string Call, string Request, string Refusal)[] cases =
        [
            ("item.OpenCustomGift", Choice(1, "null"), "选择的数量不正确"),
            ("item.OpenCustomGift", Choice(0, ""), "选择的数量不正确"),
            ("item.OpenCustomGift", Choice(1, Line(10401, 5) + "," + Line(10402, -4)), "选择的数量不正确"),
            ("item.OpenCustomGift", Choice(1, Line(10601, 1)), "礼包里没有这个奖励"),
            ("item.OpenCustomGift", Choice(31, Line(10401, 31)), "史诗英雄自选盒不足"),
            ("item.OpenRandGift", """{"411":0}""", "数量不正确"),
            ("item.OpenRandGift", """{"411":-2}""", "数量不正确"),
            ("item.OpenRandGift", """{"421":1}""", "这个道具不能打开"),
            ("item.MergeFragment", """{"650":30}""", "每次需要20个碎片"),
            ("item.MergeFragment", """{"650":40}""", "一口铁锅的碎片不足"),
        ];
        Assert.All(cases, one => Assert.Equal(one.Refusal, player.Refusal(one.Call, one.Request)));
        Assert.Equal([30, 30, 30], new[] { HeroChoice, Hourglass, Shards }.Select(player.Items));
    }

    /// <summary>If a new hero were inserted among the others, the following shards would stand for other heroes.</summary>
    [Fact]
    public void Shards_that_players_hold_stay_those_of_their_hero()
    {
        const int guanYu = 40602, hisShards = 540;
        server.SetItem(player.Uid, hisShards, 60);
        player.Call("item.MergeFragment", new Dictionary<int, int> { [hisShards] = 60 });
        Assert.Contains(player.Call<List<HttpRoleInfo>>("user.MyHeros"), static hero => hero.heroId == guanYu);
    }

    [Fact]
    public void Pieces_of_the_two_highest_grades_come_singly_and_favour_a_hero()
    {
        server.Change(player.Uid,
            static account => account.Give(new rewardItem(3, 13, 3, 0), new rewardItem(3, 17, 3, 0), new rewardItem(3, 24, 3, 0)));
        var gear = player.Call<List<HttpEquipInfo>>("hero.PlayerEquipment");
        Assert.True(gear.Single(piece => piece.equipmentId == 13) is { id: "", count: 3, exclusive: 0 });
        var best = gear.FindAll(piece => piece.equipmentId >= 17);
        Assert.Equal(6, best.DistinctBy(piece => piece.id).Count());
        Assert.All(best, piece => Assert.True(piece.count == 1 && server.World.Tables.roleCfg[piece.exclusive] is { IsHero: true, star: >= 5 }));
    }

    [Fact]
    public void Such_pieces_of_an_older_world_get_their_heroes_with_the_next_day()
    {
        server.Change(player.Uid, static account =>
        {
            account.Gear.Add("17", new() { equipmentId = 17, position = 1, count = 2 });
            account.Gear.Add("fed", new() { id = "fed", equipmentId = 17, position = 1, count = 1, star = 3 });
        });
        server.Advance(TimeSpan.FromDays(1));
        using var nextDay = server.Login();
        var best = nextDay.Call<List<HttpEquipInfo>>("hero.PlayerEquipment").FindAll(piece => piece.equipmentId == 17);
        Assert.Equal([0, 0, 3], best.Select(piece => piece.star).Order());
        Assert.All(best, piece => Assert.True(piece is { id.Length: > 0, count: 1, exclusive: > 0 }));
    }
}
