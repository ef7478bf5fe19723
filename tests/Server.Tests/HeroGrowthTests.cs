using Toybox.Config;

namespace Toybox.Tests;

public sealed class HeroGrowthTests
{
    [Fact]
    public void Levels_cost_what_the_table_says()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        string hero = player.Call<List<HttpRoleInfo>>("user.MyHeros")[0].id;
        string LevelUp(int levels) => player.Refusal("hero.LevelUp", new { id = hero, level = levels });
        server.SetItem(player.Uid, E_ITEM_EASY.heroExp, 15);
        Assert.Equal(["", "英雄经验不足", "一次最多升5级", "一次最多升5级"], [LevelUp(2), LevelUp(1), LevelUp(-1), LevelUp(6)]);
        Assert.Equal((3, 0, 9970),
            (player.Call<HttpRoleInfo>("hero.getherobyid", new { id = hero }).level, player.Items(E_ITEM_EASY.heroExp),
                player.Items(E_ITEM_EASY.gold)));

        server.Change(player.Uid, account =>
        {
            account.Give(new rewardItem(1, E_ITEM_EASY.heroExp, 100_000, 0));
            account.Hero(hero).level = 40;
        });
        Assert.Equal("请先进阶", LevelUp(1));
    }
}
