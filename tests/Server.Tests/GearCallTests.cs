using Toybox.Config;

namespace Toybox.Tests;

/// <summary>Gear and runes: wearing and upgrading them. Daily gifts and growth tasks are tested here too.</summary>
public sealed class GearCallTests : IDisposable
{
    /// <summary>A weapon of TestTables.</summary>
    private const int Weapon = 1001;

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
    public void A_worn_piece_leaves_its_stack_and_returns_when_it_is_taken_off()
    {
        // A stack of unworn pieces has no uid. Calls name it by the equipment's id.
        var stack = $"{Weapon}";
        string otherHero = player.Call<List<HttpRoleInfo>>("user.MyHeros")[1].id;
        int pieces = Gear.Sum(piece => piece.count);
        player.Call("hero.UseEquipment", new { heroUUID = hero, equipmentUUID = stack });
        string worn = Hero(hero).equipment[0];
        Assert.Equal(hero, Gear.Find(piece => piece.id == worn)!.heroId);
        Assert.Equal("没有这件装备", player.Refusal("hero.UseEquipment", new { heroUUID = otherHero, equipmentUUID = stack }));

        // Only a call for a single piece takes it from another hero.
        Assert.Equal("装备已被其他英雄穿戴",
            player.Refusal("hero.UseEquipmentPlus", new { heroUUID = otherHero, equipmentUUIDs = new[] { worn, "", "", "" } }));
        player.Call("hero.UseEquipment", new { heroUUID = otherHero, equipmentUUID = worn });
        Assert.Equal("", Hero(hero).equipment[0]);
        Assert.Equal(worn, Hero(otherHero).equipment[0]);

        player.Call("hero.TakeoffAllEquipment", new { heroUUID = otherHero });
        Assert.Equal(pieces, Gear.Sum(piece => piece.count));
        Assert.Equal("", Gear.Find(piece => piece.equipmentId == Weapon)!.id);
    }

    [Fact]
    public void An_upgraded_piece_leaves_its_stack_and_uses_up_the_material()
    {
        server.Change(player.Uid, account => account.AddGear(Weapon, 10));
        Assert.Equal("请先放入材料", player.Refusal("hero.EquipmentAddExp", new { id = $"{Weapon}" }));
        Assert.Equal("装备数量不足", Upgrade($"{Weapon}", copies: -3));
        Assert.Equal("装备数量不足", Upgrade($"{Weapon}", copies: 500));
        Assert.Equal("没有这件装备", Upgrade("unknown", copies: 1));

        // Each copy gives enough experience for a star. A new player has one weapon, so there are 11: one is upgraded, two are used up, 8 stay.
        Assert.Equal("", Upgrade($"{Weapon}", copies: 2));
        Assert.Equal(2, Gear.Find(piece => piece.equipmentId == Weapon && piece.id != "")!.star);
        Assert.Equal(8, Gear.Find(piece => piece.equipmentId == Weapon && piece.id == "")!.count);

        string Upgrade(string target, int copies) => player.Refusal("hero.EquipmentAddExp",
            new { id = target, costEquipmentType = new Dictionary<string, int> { [$"{Weapon}"] = copies } });
    }

    [Fact]
    public void Material_also_gives_the_experience_that_was_spent_on_it()
    {
        server.Change(player.Uid, account =>
        {
            account.Gear.Add("target", new() { id = "target", equipmentId = Weapon, position = 1, count = 1 });
            account.Gear.Add("material", new() { id = "material", equipmentId = Weapon, position = 1, count = 1, star = 1, exp = 7 });
        });
        // 10 for the piece itself, 10 for its star, and 7 for its progress to the next star. Each star needs 10.
        var upgraded = player.Call<HttpEquipInfo>("hero.EquipmentAddExp", new { id = "target", costEquipment = new[] { "material" } });
        Assert.Equal((2, 7), (upgraded.star, upgraded.exp));
        Assert.DoesNotContain(Gear, piece => piece.id == "material");
    }

    [Fact]
    public void A_rune_rises_in_quality_by_merging_it_with_five_unused_runes_of_its_quality()
    {
        List<string> runes = [];
        server.Change(player.Uid, account =>
        {
            for (int i = 0; i < 6; i++) runes.Add(account.AddRune(2).id);
            runes.Add(account.AddRune(3).id);
        });
        string target = runes[0], betterRune = runes[6];
        string[] fourOthers = [.. runes[2..6]];
        Assert.Equal("需要5件法宝", Merge(runes[1]));
        Assert.Equal("需要5件法宝", Merge([.. fourOthers, fourOthers[0]]));
        Assert.Equal("这件法宝不能作为材料", Merge([.. fourOthers, target]));
        Assert.Equal("这件法宝不能作为材料", Merge([.. fourOthers, betterRune]));
        Assert.Equal("", Merge([.. fourOthers, runes[1]]));
        var left = player.Call<List<HttpRuneInfo>>("rune.PlayerRune").Where(rune => runes.Contains(rune.id));
        Assert.Equal([(target, 3), (betterRune, 3)], left.Select(rune => (rune.id, rune.runeId)));

        string Merge(params string[] material) => player.Refusal("rune.MergeRune", new { runeId = target, costRuneId = material });
    }

    [Fact]
    public void Each_day_has_one_calendar_gift_and_only_the_monthly_calendar_starts_again()
    {
        const string Claimed = "今天的奖励已经领取";
        Assert.Equal("只能领取当天的奖励", player.Refusal("commonCheckin.MonthlyCheckin", new { day = 2 }));
        Assert.Equal("", player.Refusal("commonCheckin.MonthlyCheckin", new { day = 1 }));
        Assert.Equal(Claimed, player.Refusal("commonCheckin.MonthlyCheckin", new { day = 1 }));
        Assert.Equal(Claimed, player.Refusal("commonCheckin.MonthlyCheckin", new { day = 2 }));
        server.Advance(TimeSpan.FromDays(1));
        // The session has expired.
        using var nextDay = server.Login();
        Assert.Equal("", nextDay.Refusal("commonCheckin.MonthlyCheckin", new { day = 2 }));

        // The monthly calendar has 30 days, and that of new players has 7.
        server.Change(player.Uid, account =>
        {
            var state = account.Part<Server.CheckInState>();
            (state.monthly.claimed, state.newcomer.claimed) = (30, 7);
            state.monthly.lastDay = state.newcomer.lastDay = server.World.Clock.Today - 1;
        });
        Assert.Equal(1, nextDay.Call<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus").day);
        Assert.True(nextDay.Call<HttpDailyGiftInfo>("commonCheckin.FreshPlayerStatus").isChecked);
        Assert.Equal("", nextDay.Refusal("commonCheckin.MonthlyCheckin", new { day = 1 }));
        Assert.Equal(Claimed, nextDay.Refusal("commonCheckin.FreshPlayerCheckin", new { day = 7 }));
        var monthly = nextDay.Call<HttpDailyGiftInfo>("commonCheckin.MonthlyStatus");
        Assert.Equal((1, true), (monthly.day, monthly.isChecked));
    }

    [Fact]
    public void A_growth_rank_needs_all_its_tasks()
    {
        Assert.Equal(3, player.Call<HttpGrowRoadInfo>("grow.GetGrowRoadInfo").Tasks.Count);
        Assert.Equal("没有这个任务", player.Refusal("grow.ClaimGrowTask", new { tid = "1" }));
        Assert.Equal("还有任务没有完成", player.Refusal("grow.UpgradeGrowRank"));
    }
}
