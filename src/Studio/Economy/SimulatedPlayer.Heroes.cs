using Toybox.Battle;
using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Studio;

// Chooses and upgrades the heroes.
internal sealed partial class SimulatedPlayer
{
    private const int FodderStar = 5;

    /// <summary>A new hero replaces another only if he is better by this factor.</summary>
    private const double Loyalty = 1.08;

    private List<string> team = [];
    private Squad squad = new([], null);

    private IEnumerable<HttpRoleInfo> Team => team.Select(uid => Account.Heroes.ReadOnly(uid)!);

    private Squad SquadOf(IEnumerable<HttpRoleInfo> heroes)
    {
        var beast = Account.ReadOnly<BeastState>().beasts.Where(beast => beast.level > 0).MaxBy(beast => beast.level);
        var builds = heroes.OrderBy(hero => TypicalTeam.PlaceOf(hero.cfg.Type)).Select(hero => new RoleInfo(hero, Account, Tables));
        return new([.. builds], beast == null ? null : new(beast, Tables));
    }

    private IEnumerable<HttpRoleInfo> BestFirst() =>
        Account.Heroes.OrderByDescending(hero => (team.Contains(hero.id), hero.star, hero.sync, hero.level))
            .ThenBy(hero => hero.id, StringComparer.Ordinal);

    private IEnumerable<HttpRoleInfo> BestOfEachKind() => BestFirst().DistinctBy(hero => hero.heroId);

    private IEnumerable<HttpRoleInfo> Spares() => BestFirst().Reverse().Where(hero => !team.Contains(hero.id));

    /// <summary>The best guard, the best support, and the three best of the rest.</summary>
    private void ChooseTeam()
    {
        var ranked = BestOfEachKind().OrderByDescending(Promise).ToList();
        var chosen = ranked.Where(hero => hero.cfg.Type is RoleType.守卫 or RoleType.辅助).DistinctBy(hero => hero.cfg.Type).ToList();
        var strikers = ranked.Except(chosen).OrderBy(hero => hero.cfg.Type == RoleType.辅助).ToList();
        chosen.AddRange(strikers.Where(hero => strikers.TakeWhile(other => other != hero).Concat(chosen)
            .Count(other => other.cfg.Type == hero.cfg.Type) < TypicalTeam.MaxOfOneJob).ToList());
        List<string> next = [.. chosen.Union(ranked).Take(FieldPlan.Positions).Select(hero => hero.id)];
        if (next.TrueForAll(team.Contains)) return;

        foreach (var hero in Team.Where(hero => !next.Contains(hero.id))) Retire(hero);
        foreach (var cell in Account.ReadOnly<Resonance>().cells.Where(cell => next.Contains(cell.sync_hero_id)).ToList())
            if (Visit(Sync)) Tap("sync.RemoveSyncCellHero", new { cell.pos });
        team = next;
        Visit(Hero);
        string[] heros = [.. team, .. Enumerable.Repeat("", FieldPlan.Positions - team.Count)];
        Tap("formation.updateformation", new HttpFormationData { battlefieldId = (int)E_BATTLE_STAGE.Story, formationId = 1, heros = heros });
    }

    /// <summary>The power that a hero would have some levels later, without gear.</summary>
    private double Promise(HttpRoleInfo hero)
    {
        int level = Math.Min((int)squad.Level + 10, Tables.heroStarCfg[hero.star].lv);
        var grown = new HttpRoleInfo { heroId = hero.heroId, level = level, star = hero.star, advance = Tables.getLvNeedAdv(level - 1) };
        return new RoleInfo(grown, null, Tables).roleCE * (team.Contains(hero.id) ? Loyalty : 1);
    }

    /// <summary>The rarest hero that he has, and the team with a starter of the same level in his place, in the same gear.</summary>
    private PlayerHistory.Draw BestDraw()
    {
        var draw = Account.Heroes.MaxBy(hero => (hero.cfg.Quality, team.Contains(hero.id), Promise(hero)))!;
        var others = ReferenceTeam.Starters.Where(id => Team.All(member => member.heroId != id)).Select(id => new RoleInfo(new HttpRoleInfo
        {
            id = draw.id, heroId = id, level = draw.level, advance = draw.advance, star = Tables.roleCfg[id].star, equipment = draw.equipment, runes = draw.runes,
        }, Account, Tables));
        var starter = others.MaxBy(hero => hero.roleCE)!;
        var heroes = squad.Heroes.Select(hero => hero.m_httpInfo!.id == draw.id ? starter : hero);
        return new(draw.cfg.name, team.Contains(draw.id), squad, squad with { Heroes = [.. heroes] });
    }

    private void Retire(HttpRoleInfo hero)
    {
        Visit(HeroEquip);
        Tap("hero.TakeoffAllEquipment", new { heroUUID = hero.id });
        if (hero.level >= 10 && Visit(HeroReborn)) TryTap("hero.RebornHero", new { hero.id });
    }

    /// <summary>Always raises the lowest hero, so that the resonance level follows.</summary>
    private void RaiseLevels()
    {
        Visit(HeroUpgrade);
        while (Team.Where(hero => hero.level < Tables.heroStarCfg[hero.star].lv).MinBy(hero => hero.level) is { } hero)
        {
            var step = HeroStep.Of(hero, Tables, Held);
            if (!step.IsPayable) return;
            if (step.Rank != null) Tap("hero.UpgradeAdvance", new { hero.id });
            else Tap("hero.LevelUp", new { hero.id, level = Math.Min(step.Levels, hero.level < 30 ? HeroStep.MaxLevels : 2) });
        }
    }

    private void RaiseStars()
    {
        Visit(HeroUpStar);
        while (BestFirst().Where(hero => hero.star < FodderStar).Any(RaiseStar)) { }
        while (Team.OrderBy(hero => hero.star).Any(RaiseStar) || MakeSixStarFodder()) { }
        if (Visit(HeroAwake)) Awaken();
    }

    /// <summary>Creates a hero with six stars, if a hero of the team has the copy for his next star but lacks a six-star hero as material.</summary>
    private bool MakeSixStarFodder() => Team.Any(member =>
        StarCosts(member).Exists(cost => cost.Id == FodderStar + 1 && Materials(member, [cost]) == null)
        && Materials(member, StarCosts(member).FindAll(cost => cost.Kind == CostKind.SameHero)) != null
        && Spares().Where(hero => hero.star == FodderStar && hero.camp == member.camp && IsFodder(hero)).Any(RaiseStar));

    private List<MaterialCost> StarCosts(HttpRoleInfo hero) => MaterialCost.Parse(Tables.heroStarCfg[hero.star].costhero);

    private bool RaiseStar(HttpRoleInfo hero)
    {
        if (StarCosts(hero) is not { Count: > 0 } costs || Materials(hero, costs) is not var (heros, items)) return false;
        Tap("hero.UpgradeStar", new { hero.id, heros, items });
        return true;
    }

    /// <summary>Uses only materials that aren't needed for stars.</summary>
    private void Awaken()
    {
        int syncLevel = Account.ReadOnly<Resonance>().info.sync_lv;
        foreach (var hero in Team.Where(hero => Tables.MayAwaken(hero, syncLevel)).OrderBy(hero => hero.getTotalLv()))
        {
            if (Spares().Count(spare => spare.star == FodderStar && IsFodder(spare)) < 6) return;
            var point = Tables.awakePropCfg.getGroup(hero.camp)!.Find(point => point.RefusalReason(hero, syncLevel) == null);
            if (point != null && Materials(hero, point.Costs(hero.getPointLv(point.pointID))) is var (heros, items))
                Tap("hero.UpgradeAwakeLevel", new { uid = hero.id, pos = point.pointID, heros, items });
        }
    }

    /// <summary>
    /// Whether a hero can be used as material. Copies of heroes in the team are kept for their own stars, and mythic heroes for later.
    /// </summary>
    private bool IsFodder(HttpRoleInfo hero) => hero.cfg.Quality < RoleQuality.神话 && Team.All(member => member.heroId != hero.heroId);

    /// <summary>Spare heroes and cards that pay for the costs; null when they don't suffice.</summary>
    private (List<string> Heroes, Dictionary<int, int> Cards)? Materials(HttpRoleInfo target, List<MaterialCost> costs)
    {
        List<string> heroes = [];
        Dictionary<int, int> cards = [];
        foreach (var cost in costs.Where(cost => cost.IsHeroes).OrderBy(cost => cost.Kind))
            for (int i = 0; i < cost.Count; i++)
            {
                int card = Array.Find(cost.Tokens(target.cfg.Camp), card => Held(card) > cards.GetValueOrDefault(card));
                var fitting = Account.Heroes.Where(hero => cost.Takes(hero, target, Tables) && !team.Contains(hero.id) && !heroes.Contains(hero.id));
                if (card > 0) cards[card] = cards.GetValueOrDefault(card) + 1;
                else if (fitting.Where(hero => cost.Kind == CostKind.SameHero || IsFodder(hero))
                    .MinBy(hero => (hero.cfg.Quality, hero.sync)) is { } hero)
                    heroes.Add(hero.id);
                else return null;
            }
        return (heroes, cards);
    }

    private IEnumerable<(HttpRoleInfo Hero, int Slot)> OpenTalentSlots() =>
        from slot in new[] { 1, 2 }
        from hero in Team
        where hero.TalentIn(slot) == 0 && hero.star >= Tables.TalentSlotStars(slot)
        select (hero, slot);

    private void LearnTalents()
    {
        if (!Visit(HeroTalent)) return;
        foreach (var hero in Team)
            if (Tables.runeSkillCfg[hero.talent_id_1] is { nextId: > 0 } talent && CanPay(Tables.TalentUpgradeCosts(talent)))
                Tap("hero.UpgradeHeroTalent", new { uid = hero.id, pos = 1 });
        foreach (var (hero, pos) in OpenTalentSlots())
            if (Tables.itemCfg.cfgData.Find(item => item.itemType == E_ItemType.天赋书9 && Held(item.id) > 0) is { } book)
                TryTap("hero.StudyHeroTalent", new { uid = hero.id, pos, tid = book.value1 });
    }

    /// <summary>Heroes outside the team fight in the camps' realms and in the expedition.</summary>
    private void FillResonance()
    {
        if (!Visit(Sync)) return;
        var resonance = Account.ReadOnly<Resonance>();
        if (Held(E_ITEM_EASY.syncStone) >= Tables.GetNextSyncUnlock(resonance.info, resonance.cells).cost2)
            Tap("sync.UnlockSyncCell", new { costType = 2 });
        foreach (int pos in resonance.cells.Where(cell => cell is { lock_state: > 0, sync_hero_id: "" }).Select(cell => cell.pos).ToList())
            if (BestOfEachKind().Where(hero => hero.sync == 0 && hero.star >= 4 && !team.Contains(hero.id))
                .MaxBy(hero => (hero.cfg.Quality, hero.star)) is { } hero)
                TryTap("sync.SetSyncCellHero", new { pos, heroUid = hero.id });
    }

    private void RaiseBeasts()
    {
        if (!Visit(Beast)) return;
        foreach (var beast in Account.ReadOnly<BeastState>().beasts.Where(beast => beast.level > 0))
            while (!Tables.IsTopLevel(beast) && IsWorth(Tables.BeastCosts(beast), levels: 3)) Tap("beast.UpgradeBeast", new { bid = beast.beast_id });
    }

    /// <summary>Whether the player can pay, and the gold is either no more than that many hero levels cost, or left over anyway.</summary>
    private bool IsWorth((int Item, int Count)[] costs, double levels)
    {
        long gold = costs.Where(cost => cost.Item == E_ITEM_EASY.gold).Sum(cost => (long)cost.Count);
        long level = Tables.heroLevelCfg[Math.Max(1, (int)squad.Level)].coin;
        return CanPay(costs) && (gold <= levels * level || Held(E_ITEM_EASY.gold) - gold > 20 * level);
    }
}
