using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The simplest test of the server's rules, which its README shows as an example.</summary>
public sealed class HeroGrowthTests
{
    [Fact]
    public void Levels_cost_what_the_table_says()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        string hero = player.Call<List<HttpRoleInfo>>("user.MyHeros")[0].id;
        // In TestTables, the levels 2 and 3 cost 5 and 10 experience, and 10 and 20 gold. A new player has 10,000 gold.
        server.SetItem(player.Uid, E_ITEM_EASY.heroExp, 5 + 10);
        Assert.Equal("", LevelUp(2));
        Assert.Equal("英雄经验不足", LevelUp(1));
        Assert.Equal("一次最多升5级", LevelUp(-1));
        Assert.Equal("一次最多升5级", LevelUp(6));
        Assert.Equal(3, player.Call<HttpRoleInfo>("hero.getherobyid", new { id = hero }).level);
        Assert.Equal(0, player.Items(E_ITEM_EASY.heroExp));
        Assert.Equal(10_000 - 30, player.Items(E_ITEM_EASY.gold));

        // After level 40, the hero needs a higher rank.
        server.SetItem(player.Uid, E_ITEM_EASY.heroExp, 100_000);
        server.Change(player.Uid, account => account.Hero(hero).level = 40);
        Assert.Equal("请先进阶", LevelUp(1));

        string LevelUp(int levels) => player.Refusal("hero.LevelUp", new { id = hero, level = levels });
    }
}
