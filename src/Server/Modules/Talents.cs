namespace Toybox.Server;

/// <summary>The two talents that a hero can learn from books.</summary>
public sealed class Talents : Module
{
    [Call("hero.StudyHeroTalent", Feature = E_SYSTEM_TYPE.HeroTalent)]
    private void Learn(Player player, LearnRequest request)
    {
        var hero = player.Hero(request.uid);
        ref int slot = ref Slot(hero, request.pos);
        var talent = Tables.runeSkillCfg[request.tid];
        Refusal.If(talent.id is < 1 or > TalentRules.LastTalent, "没有这个天赋");
        Refusal.If(slot != 0, "这个天赋位已经有天赋了");
        Refusal.If(hero.star < Tables.TalentSlotStars(request.pos), "英雄星级不足");
        int otherPos = request.pos == 1 ? 2 : 1;
        Refusal.If(Tables.isSameSkill(hero.TalentIn(otherPos), talent.id), "不能领悟相同的天赋");
        int book = talent.itemId;
        player.Pay(book, 1);
        slot = talent.id;
    }

    [Call("hero.UpgradeHeroTalent", Feature = E_SYSTEM_TYPE.HeroTalent)]
    private void Upgrade(Player player, SlotRequest request)
    {
        ref int slot = ref Slot(player.Hero(request.uid), request.pos);
        var talent = Tables.runeSkillCfg[slot];
        Refusal.If(slot == 0, "这个天赋位还没有天赋");
        Refusal.If(talent.nextId == 0, "天赋已满级");
        player.Pay(Tables.TalentUpgradeCosts(talent));
        slot = talent.nextId;
    }

    [Call("hero.ForgetHeroTalent", Feature = E_SYSTEM_TYPE.HeroTalent)]
    private List<HttpResultItem> Forget(Player player, SlotRequest request)
    {
        ref int slot = ref Slot(player.Hero(request.uid), request.pos);
        Refusal.If(slot == 0, "这个天赋位还没有天赋");
        var talent = Tables.runeSkillCfg[slot];
        player.Pay(Tables.globalParCfg[(int)E_GLOBALPAR.forgetTalentCost].parameter);
        slot = 0;
        return player.Give([.. Tables.TalentRefunds(talent).Select(static books => Player.ItemReward(books.Item, books.Count))]);
    }

    /// <summary>
    /// The hero's field for one of the two talents, as a reference that can be changed. 0 in it means that he has no talent there.
    /// </summary>
    private static ref int Slot(HttpRoleInfo hero, int pos)
    {
        Refusal.If(pos is not (1 or 2), "没有这个天赋位");
        if (pos == 1) return ref hero.talent_id_1;
        return ref hero.talent_id_2;
    }

    /// <param name="pos">1 or 2.</param>
    private sealed record SlotRequest(string uid, int pos);

    /// <param name="pos">1 or 2.</param>
    /// <param name="tid">The talent, a row of the table "runeSkill".</param>
    private sealed record LearnRequest(string uid, int pos, int tid);
}
