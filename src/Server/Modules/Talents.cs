namespace Toybox.Server;

/// <summary>The two talents that a hero can learn from books.</summary>
public sealed class Talents : Module
{
    [Call("hero.StudyHeroTalent", Feature = E_SYSTEM_TYPE.HeroTalent)]
    private void Study(Player player, StudyRequest request)
    {
        var hero = player.Hero(request.uid);
        ref int slot = ref Slot(hero, request.pos);
        var talent = Tables.runeSkillCfg[request.tid];
        Refusal.If(talent.id is < 1 or > TalentRules.LastTalent, "没有这个天赋");
        Refusal.If(slot != 0, "这个天赋位已经有天赋了");
        Refusal.If(hero.star < Tables.TalentSlotStars(request.pos), "英雄星级不足");
        Refusal.If(Tables.isSameSkill(hero.TalentIn(request.pos == 1 ? 2 : 1), talent.id), "不能领悟相同的天赋");
        player.Pay(talent.itemId, 1);
        slot = talent.id;
    }

    [Call("hero.UpgradeHeroTalent", Feature = E_SYSTEM_TYPE.HeroTalent)]
    private void Upgrade(Player player, Place request)
    {
        ref int slot = ref Slot(player.Hero(request.uid), request.pos);
        var talent = Tables.runeSkillCfg[slot];
        Refusal.If(slot == 0, "这个天赋位还没有天赋");
        Refusal.If(talent.nextId == 0, "天赋已满级");
        player.Pay(Tables.TalentUpgradeCosts(talent));
        slot = talent.nextId;
    }

    [Call("hero.ForgetHeroTalent", Feature = E_SYSTEM_TYPE.HeroTalent)]
    private List<HttpResultItem> Forget(Player player, Place request)
    {
        ref int slot = ref Slot(player.Hero(request.uid), request.pos);
        Refusal.If(slot == 0, "这个天赋位还没有天赋");
        var talent = Tables.runeSkillCfg[slot];
        player.Pay(Tables.globalParCfg[(int)E_GLOBALPAR.forgetTalentCost].parameter);
        slot = 0;
        return player.Give([.. Tables.TalentRefunds(talent).Select(static books => new rewardItem(1, books.Item, books.Count, 0))]);
    }

    private static ref int Slot(HttpRoleInfo hero, int pos)
    {
        Refusal.If(pos is not (1 or 2), "没有这个天赋位");
        if (pos == 1) return ref hero.talent_id_1;
        return ref hero.talent_id_2;
    }

    private sealed record Place(string uid, int pos);
    private sealed record StudyRequest(string uid, int pos, int tid);
}
