namespace Toybox.Server;

/// <summary>The two talents that a hero can learn from books.</summary>
public sealed class Talents : Module
{
    private const int LastTalent = 48;

    [Call("hero.StudyHeroTalent")]
    private void Study(Player player, Lesson request)
    {
        var hero = player.Hero(request.uid);
        ref int slot = ref Slot(hero, request.pos);
        var talent = Tables.runeSkillCfg[request.tid];
        Refusal.If(talent.id is < 1 or > LastTalent, "没有这个天赋");
        Refusal.If(slot != 0, "这个天赋位已经有天赋了");
        Refusal.If(hero.star < PubUtils.ToInt(Tables.globalParCfg[(int)(request.pos == 1 ? E_GLOBALPAR.talent1UnlockStar : E_GLOBALPAR.talent2UnlockStar)].parameter), "英雄星级不足");
        int other = request.pos == 1 ? hero.talent_id_2 : hero.talent_id_1;
        // The levels of one talent stand close together in the skill table.
        Refusal.If(other != 0 && Math.Abs(Tables.runeSkillCfg[other].skillId - talent.skillId) < 10, "不能领悟相同的天赋");
        player.Pay(talent.itemId, 1);
        slot = talent.id;
    }

    [Call("hero.UpgradeHeroTalent")]
    private void Upgrade(Player player, Place request)
    {
        ref int slot = ref Slot(player.Hero(request.uid), request.pos);
        var talent = Tables.runeSkillCfg[slot];
        Refusal.If(slot == 0, "这个天赋位还没有天赋");
        Refusal.If(talent.nextId == 0, "天赋已满级");
        player.Pay(talent.itemId, Price(E_GLOBALPAR.talentUpgradeCost1, talent.lv));
        player.Pay(E_ITEM_EASY.book, Price(E_GLOBALPAR.talentUpgradeCost2, talent.lv));
        slot = talent.nextId;
    }

    [Call("hero.ForgetHeroTalent")]
    private List<HttpResultItem> Forget(Player player, Place request)
    {
        ref int slot = ref Slot(player.Hero(request.uid), request.pos);
        Refusal.If(slot == 0, "这个天赋位还没有天赋");
        var talent = Tables.runeSkillCfg[slot];
        player.Pay(Tables.globalParCfg[(int)E_GLOBALPAR.forgetTalentCost].parameter);
        slot = 0;
        return player.Give(new rewardItem(1, talent.itemId, Price(E_GLOBALPAR.talentUpgradeRevert1, talent.lv), 0),
            new rewardItem(1, E_ITEM_EASY.book, Price(E_GLOBALPAR.talentUpgradeRevert2, talent.lv), 0));
    }

    private int Price(E_GLOBALPAR row, int level) => UsefulStuff.toCfgInt(Tables.globalParCfg[(int)row].parameter, level, ':');

    private static ref int Slot(HttpRoleInfo hero, int pos)
    {
        Refusal.If(pos is not (1 or 2), "没有这个天赋位");
        if (pos == 1) return ref hero.talent_id_1;
        return ref hero.talent_id_2;
    }

    private sealed record Place(string uid, int pos);
    private sealed record Lesson(string uid, int pos, int tid);
}
