using Toybox.Config;
using Toybox.Content;

namespace Toybox.Tests;

/// <summary>Boxes, shards and exclusive gear, with the game's own tables.</summary>
public sealed class BagCallTests : IDisposable
{
    /// <summary>
    /// Items: a box from which the player chooses an epic hero, a box with random contents, and the shards of the wok cook. He needs 20 of
    /// them for a hero.
    /// </summary>
    private const int HeroChoice = 421, Hourglass = 411, Shards = 650;

    /// <summary>Heroes in the box of epic heroes, and a legendary one who isn't in it.</summary>
    private const int ChangE = 10401, NeZha = 10402, Laozi = 10601;

    /// <summary>Weapons of the grades 4 and 5, and boots of grade 6.</summary>
    private const int PlainWeapon = 13, ExclusiveWeapon = 17, ExclusiveBoots = 24;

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
    public void An_invalid_use_is_refused_with_its_reason_and_costs_nothing()
    {
        foreach (int item in (int[])[HeroChoice, Hourglass, Shards]) server.SetItem(player.Uid, item, 30);
        (string Call, string Request, string Refusal)[] cases =
        [
            ("item.OpenCustomGift", Choose(boxes: 1, "null"), "选择的数量不正确"),
            ("item.OpenCustomGift", Choose(boxes: 0, ""), "选择的数量不正确"),
            ("item.OpenCustomGift", Choose(boxes: 1, Line(ChangE, 5) + "," + Line(NeZha, -4)), "选择的数量不正确"),
            ("item.OpenCustomGift", Choose(boxes: 1, Line(Laozi, 1)), "礼包里没有这个奖励"),
            ("item.OpenCustomGift", Choose(boxes: 31, Line(ChangE, 31)), "史诗英雄自选盒不足"),
            ("item.OpenRandGift", Use(Hourglass, 0), "数量不正确"),
            ("item.OpenRandGift", Use(Hourglass, -2), "数量不正确"),
            ("item.OpenRandGift", Use(HeroChoice, 1), "这个道具不能打开"),
            ("item.MergeFragment", Use(Shards, 30), "每次需要20个碎片"),
            ("item.MergeFragment", Use(Shards, 40), "一口铁锅的碎片不足"),
        ];
        Assert.All(cases, attempt => Assert.Equal(attempt.Refusal, player.Refusal(attempt.Call, attempt.Request)));
        Assert.Equal([30, 30, 30], new[] { HeroChoice, Hourglass, Shards }.Select(player.Items));

        static string Use(int item, int count) => $$"""{"{{item}}":{{count}}}""";
        static string Choose(int boxes, string lines) => $$"""{"itemId":"{{HeroChoice}}","count":{{boxes}},"rewards":[{{lines}}]}""";
        // Item type 2 is a hero.
        static string Line(int hero, long count) => $$"""{"itemType":2,"itemTypeId":{{hero}},"count":{{count}}}""";
    }

    /// <summary>
    /// The tables count the shards by the order of the heroes. If a new hero were inserted among the others, players would hold shards of the
    /// wrong heroes.
    /// </summary>
    [Fact]
    public void The_shards_of_the_last_hero_keep_their_item_id()
    {
        const int GuanYu = 40602, ShardsOfGuanYu = 540;
        server.SetItem(player.Uid, ShardsOfGuanYu, 60);
        player.Call("item.MergeFragment", new Dictionary<int, int> { [ShardsOfGuanYu] = 60 });
        Assert.Contains(player.Call<List<HttpRoleInfo>>("user.MyHeros"), static hero => hero.heroId == GuanYu);
    }

    [Fact]
    public void Each_piece_of_the_two_highest_grades_is_stored_alone_and_is_stronger_on_one_hero()
    {
        server.Change(player.Uid, static account =>
        {
            foreach (int equipmentId in (int[])[PlainWeapon, ExclusiveWeapon, ExclusiveBoots])
                account.Give(new rewardItem((int)rewardItem.RewardType.装备3, equipmentId, _count: 3, _value: 0));
        });
        var gear = player.Call<List<HttpEquipInfo>>("hero.PlayerEquipment");
        // Plain pieces share a stack, which has no uid.
        Assert.True(gear.Single(piece => piece.equipmentId == PlainWeapon) is { id: "", count: 3, exclusive: 0 });
        var exclusivePieces = gear.FindAll(piece => piece.equipmentId >= ExclusiveWeapon);
        Assert.Equal(6, exclusivePieces.DistinctBy(piece => piece.id).Count());
        Assert.All(exclusivePieces, piece => Assert.Equal(1, piece.count));
        Assert.All(exclusivePieces, piece => Assert.True(server.World.Tables.roleCfg[piece.exclusive] is { IsHero: true, star: >= 5 }));
    }

    /// <summary>Older versions had no exclusive gear: they kept these pieces in a stack like all others.</summary>
    [Fact]
    public void Exclusive_pieces_of_an_older_world_are_separated_and_get_their_heroes_on_the_next_day()
    {
        server.Change(player.Uid, static account =>
        {
            account.Gear.Add($"{ExclusiveWeapon}", new() { equipmentId = ExclusiveWeapon, position = 1, count = 2 });
            account.Gear.Add("upgraded", new() { id = "upgraded", equipmentId = ExclusiveWeapon, position = 1, count = 1, star = 3 });
        });
        server.Advance(TimeSpan.FromDays(1));
        using var nextDay = server.Login();
        var pieces = nextDay.Call<List<HttpEquipInfo>>("hero.PlayerEquipment").FindAll(piece => piece.equipmentId == ExclusiveWeapon);
        Assert.Equal([0, 0, 3], pieces.Select(piece => piece.star).Order());
        Assert.All(pieces, piece => Assert.True(piece is { id.Length: > 0, count: 1, exclusive: > 0 }));
    }
}
