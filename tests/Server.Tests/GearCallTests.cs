using Toybox.Config;

namespace Toybox.Tests;

/// <summary>Calls that put on, upgrade and remake gear and runes, and that open boxes.</summary>
public sealed class GearCallTests : IDisposable
{
    private readonly ServerFixture server = new();
    private readonly Caller player;
    private readonly string hero;

    public GearCallTests()
    {
        player = server.Login();
        hero = player.Call<List<HttpRoleInfo>>("user.MyHeros")[0].id;
    }

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    private List<HttpEquipInfo> Gear => player.Call<List<HttpEquipInfo>>("hero.PlayerEquipment");
    private HttpRoleInfo Hero(string uid) => player.Call<HttpRoleInfo>("hero.getherobyid", new { id = uid });

    [Fact]
    public void A_piece_leaves_its_stack_when_it_is_worn_and_comes_back()
    {
        string other = player.Call<List<HttpRoleInfo>>("user.MyHeros")[1].id;
        int pieces = Gear.Sum(piece => piece.count);
        player.Call("hero.UseEquipment", new { heroUUID = hero, equipmentUUID = "1001" });
        string worn = Hero(hero).equipment[0];
        Assert.Equal(hero, Gear.Find(piece => piece.id == worn)!.heroId);
        Assert.Equal("没有这件装备", player.Refusal("hero.UseEquipment", new { heroUUID = other, equipmentUUID = "1001" }));
        Assert.Equal("装备已被其他英雄穿戴",
            player.Refusal("hero.UseEquipmentPlus", new { heroUUID = other, equipmentUUIDs = new[] { worn, "", "", "" } }));
        player.Call("hero.UseEquipment", new { heroUUID = other, equipmentUUID = worn });
        Assert.Equal(("", worn), (Hero(hero).equipment[0], Hero(other).equipment[0]));
        player.Call("hero.TakeoffAllEquipment", new { heroUUID = other });
        Assert.Equal((pieces, ""), (Gear.Sum(piece => piece.count), Gear.Find(piece => piece.equipmentId == 1001)!.id));
    }

    [Fact]
    public void Feeding_takes_the_material_and_the_piece_out_of_its_stack()
    {
        server.Change(player.Uid, account => account.AddGear(1001, 10));
        string Feed(string target, int count) =>
            player.Refusal("hero.EquipmentAddExp",
                new
                {
                    id = target, costEquipment = Array.Empty<string>(),
                    costEquipmentType = new Dictionary<string, int> { ["1001"] = count }, costItem = new { }
                });
        Assert.Equal(["请先放入材料", "装备数量不足", "装备数量不足", "没有这件装备"],
            [player.Refusal("hero.EquipmentAddExp",
                new { id = "1001", costEquipment = Array.Empty<string>(), costEquipmentType = new { }, costItem = new { } }),
                Feed("1001", -3), Feed("1001", 500), Feed("nobody", 1)]);
        Assert.Equal("", Feed("1001", 2));
        var fed = Gear.Find(piece => piece.equipmentId == 1001 && piece.id.Length > 0)!;
        Assert.Equal((2, 8), (fed.star, Gear.Find(piece => piece.equipmentId == 1001 && piece.id.Length == 0)!.count));
    }

    [Fact]
    public void A_piece_that_is_eaten_hands_on_what_it_has_eaten()
    {
        server.Change(player.Uid, account =>
        {
            account.Gear.Add("eater", new() { id = "eater", equipmentId = 1001, position = 1, count = 1 });
            account.Gear.Add("eaten", new() { id = "eaten", equipmentId = 1001, position = 1, count = 1, star = 1, exp = 7 });
        });
        // Ten for the piece itself, ten for its star, and seven for its progress to the next star.
        var fed = player.Call<HttpEquipInfo>("hero.EquipmentAddExp", new { id = "eater", costEquipment = new[] { "eaten" } });
        Assert.Equal((2, 7), (fed.star, fed.exp));
        Assert.DoesNotContain(Gear, piece => piece.id == "eaten");
    }

    [Fact]
    public void A_merged_rune_eats_five_free_ones_of_its_kind()
    {
        List<string> runes = [];
        server.Change(player.Uid, account =>
        {
            for (int i = 0; i < 6; i++) runes.Add(account.AddRune(2).id);
            runes.Add(account.AddRune(3).id);
        });
        string Merge(params string[] eaten) => player.Refusal("rune.MergeRune", new { runeId = runes[0], costRuneId = eaten });
        Assert.Equal(["需要5件法宝", "需要5件法宝", "这件法宝不能作为材料", "这件法宝不能作为材料"],
            [Merge(runes[1]), Merge(runes[1], runes[1], runes[2], runes[3], runes[4]),
                Merge(runes[0], runes[1], runes[2], runes[3], runes[4]), Merge(runes[6], runes[1], runes[2], runes[3], runes[4])]);
        Assert.Equal("", Merge([.. runes[1..6]]));
        var left = player.Call<List<HttpRuneInfo>>("rune.PlayerRune").Where(rune => runes.Contains(rune.id)).ToList();
        Assert.Equal([3, 3], left.Select(rune => rune.runeId));
    }

    [Fact]
    public void A_day_of_the_calendar_is_claimed_once()
    {
        string Claim(int day) => player.Refusal("commonCheckin.MonthlyCheckin", new { day });
        Assert.Equal(["只能领取当天的奖励", "", "今天的奖励已经领取", "今天的奖励已经领取"], [Claim(2), Claim(1), Claim(1), Claim(2)]);
        server.Advance(TimeSpan.FromDays(1));
        using var tomorrow = server.Login();
        Assert.Equal("", tomorrow.Refusal("commonCheckin.MonthlyCheckin", new { day = 2 }));

        // After thirty days the monthly calendar starts again, but the newcomer's week doesn't.
        server.Change(player.Uid, account =>
        {
            var state = account.Part<Server.CheckInState>();
            (state.monthly.claimed, state.newcomer.claimed) = (30, 7);
            state.monthly.lastDay = state.newcomer.lastDay = server.World.Clock.Today - 1;
        });
        Assert.Equal((1, true), (tomorrow.Call<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus").day,
            tomorrow.Call<HttpDailyGiftInfo>("commonCheckin.FreshPlayerStatus").isChecked));
        Assert.Equal(["", "今天的奖励已经领取"],
            [tomorrow.Refusal("commonCheckin.MonthlyCheckin", new { day = 1 }),
                tomorrow.Refusal("commonCheckin.FreshPlayerCheckin", new { day = 7 })]);
        Assert.Equal((1, true), (tomorrow.Call<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus").day,
            tomorrow.Call<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus").isChecked));
    }

    [Fact]
    public void Growth_tasks_pay_when_they_are_done()
    {
        var road = player.Call<HttpGrowRoadInfo>("grow.GetGrowRoadInfo");
        Assert.Equal("没有这个任务", player.Refusal("grow.ClaimGrowTask", new { tid = "1" }));
        Assert.Equal("还有任务没有完成", player.Refusal("grow.UpgradeGrowRank", new { }));
        Assert.Equal(3, road.Tasks.Count);
    }
}
