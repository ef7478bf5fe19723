using Toybox.Battle;
using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Studio;

// How the simulated player chooses his heroes and makes them stronger.
internal sealed partial class SimulatedPlayer
{
    /// <summary>The number of stars up to which he raises every hero. From then on, spare heroes are material for those of the team.</summary>
    private const int MaterialStar = 5;

    /// <summary>A new hero replaces another only if he is better by this factor.</summary>
    private const double AdvantageOfMembers = 1.08;

    private List<string> teamUids = [];

    /// <summary>The team with the stats that it had after the last upgrade.</summary>
    private Squad squad = new(Heroes: [], Beast: null);

    private IEnumerable<HttpRoleInfo> Team => teamUids.Select(uid => Account.Heroes.ReadOnly(uid)!);

    /// <summary>Guards stand in front; the strongest beast goes with them.</summary>
    private Squad SquadOf(IEnumerable<HttpRoleInfo> heroes)
    {
        var beast = Account.ReadOnly<BeastState>().beasts.Where(beast => beast.level > 0).MaxBy(beast => beast.level);
        var builds = heroes.OrderBy(hero => TypicalTeam.PlaceOf(hero.cfg.Type)).Select(hero => new RoleInfo(hero, Account, Tables));
        return new([.. builds], beast == null ? null : new(beast, Tables));
    }

    /// <summary>The id decides between equal heroes, so that a simulation with the same seed always goes the same way.</summary>
    private IEnumerable<HttpRoleInfo> BestFirst() =>
        Account.Heroes.OrderByDescending(hero => (teamUids.Contains(hero.id), hero.star, hero.sync, hero.level))
            .ThenBy(hero => hero.id, StringComparer.Ordinal);

    /// <summary>Without second copies of the same hero.</summary>
    private IEnumerable<HttpRoleInfo> BestOfEachKind() => BestFirst().DistinctBy(hero => hero.heroId);

    /// <summary>The heroes who aren't in the team, the weakest first.</summary>
    private IEnumerable<HttpRoleInfo> SpareHeroes() => BestFirst().Reverse().Where(hero => !teamUids.Contains(hero.id));

    /// <summary>Chooses the best guard (守卫), the best support (辅助), and the three best of the rest, but not too many of one job.</summary>
    private void ChooseTeam()
    {
        var ranked = BestOfEachKind().OrderByDescending(ExpectedPower).ToList();
        var chosen = ranked.Where(hero => hero.cfg.Type is RoleType.守卫 or RoleType.辅助).DistinctBy(hero => hero.cfg.Type).ToList();
        // A second support is the last choice.
        var others = ranked.Except(chosen).OrderBy(hero => hero.cfg.Type == RoleType.辅助).ToList();
        bool HasPlaceForJob(HttpRoleInfo hero)
        {
            var betterHeroes = others.TakeWhile(other => other != hero).Concat(chosen);
            return betterHeroes.Count(other => other.cfg.Type == hero.cfg.Type) < TypicalTeam.MaxOfOneJob;
        }
        chosen.AddRange(others.Where(HasPlaceForJob).ToList());
        // The ranked heroes fill the team if there are too few others.
        List<string> newTeam = [.. chosen.Union(ranked).Take(FieldPlan.Positions).Select(hero => hero.id)];
        if (newTeam.TrueForAll(teamUids.Contains)) return;

        foreach (var hero in Team.Where(hero => !newTeam.Contains(hero.id))) Retire(hero);
        // A hero in a resonance slot has the slot's level, and can't be raised.
        foreach (var slot in Account.ReadOnly<Resonance>().cells.Where(slot => newTeam.Contains(slot.sync_hero_id)).ToList())
            if (Visit(Sync)) Tap("sync.RemoveSyncCellHero", new { slot.pos });
        teamUids = newTeam;
        Visit(Hero);
        // Calls count the formations from 1.
        string[] heros = [.. teamUids, .. Enumerable.Repeat("", FieldPlan.Positions - teamUids.Count)];
        Tap("formation.updateformation", new HttpFormationData { battlefieldId = (int)E_BATTLE_STAGE.Story, formationId = 1, heros = heros });
    }

    /// <summary>The power that a hero would have some levels later, without gear. Heroes of the team have a small advantage.</summary>
    private double ExpectedPower(HttpRoleInfo hero)
    {
        int level = Math.Min((int)squad.Level + 10, Tables.heroStarCfg[hero.star].lv);
        // He has the rank that was needed to reach this level, but not yet the one for the next.
        var grown = new HttpRoleInfo { heroId = hero.heroId, level = level, star = hero.star, advance = Tables.getLvNeedAdv(level - 1) };
        return new RoleInfo(grown, player: null, Tables).roleCE * (teamUids.Contains(hero.id) ? AdvantageOfMembers : 1);
    }

    /// <summary>The rarest hero that he has, and the team with a starter of the same level in his place, in the same gear.</summary>
    private PlayerHistory.SummonedHero BestSummon()
    {
        var best = Account.Heroes.MaxBy(hero => (hero.cfg.Quality, teamUids.Contains(hero.id), ExpectedPower(hero)))!;
        RoleInfo InPlaceOfBest(int starterId)
        {
            var record = new HttpRoleInfo
            {
                id = best.id, heroId = starterId, level = best.level, advance = best.advance, star = Tables.roleCfg[starterId].star,
                equipment = best.equipment, runes = best.runes,
            };
            return new(record, Account, Tables);
        }
        var starter = ReferenceTeam.Starters.Where(id => Team.All(member => member.heroId != id)).Select(InPlaceOfBest).MaxBy(hero => hero.roleCE)!;
        var heroesWithoutBest = squad.Heroes.Select(hero => hero.m_httpInfo!.id == best.id ? starter : hero);
        return new(best.cfg.name, teamUids.Contains(best.id), squad, squad with { Heroes = [.. heroesWithoutBest] });
    }

    /// <summary>Takes back what a hero of the team has cost: his gear, and by a reset (英雄重生) the material for his levels.</summary>
    private void Retire(HttpRoleInfo hero)
    {
        const int LevelWorthReset = 10;
        Visit(HeroEquip);
        Tap("hero.TakeoffAllEquipment", new { heroUUID = hero.id });
        if (hero.level >= LevelWorthReset && Visit(HeroReborn)) TryTap("hero.RebornHero", new { hero.id });
    }

    /// <summary>Always raises the lowest hero, so that the resonance level follows.</summary>
    private void RaiseLevels()
    {
        Visit(HeroUpgrade);
        while (Team.Where(hero => hero.level < Tables.heroStarCfg[hero.star].lv).MinBy(hero => hero.level) is { } lowest)
        {
            var step = HeroStep.Of(lowest, Tables, Held);
            if (!step.IsPayable) return;
            // Later levels are expensive, so the player buys fewer at once, and the team stays even.
            int maxLevels = lowest.level < 30 ? HeroStep.MaxLevels : 2;
            if (step.Rank != null) Tap("hero.UpgradeAdvance", new { lowest.id });
            else Tap("hero.LevelUp", new { lowest.id, level = Math.Min(step.Levels, maxLevels) });
        }
    }

    private void RaiseStars()
    {
        Visit(HeroUpStar);
        // Each round raises one hero, until there is no material for any.
        while (BestFirst().Where(hero => hero.star < MaterialStar).Any(RaiseStar)) { }
        while (Team.OrderBy(hero => hero.star).Any(RaiseStar) || MakeSixStarMaterial()) { }
        if (Visit(HeroAwake)) Awaken();
    }

    /// <summary>
    /// Raises a spare hero to six stars, if a hero of the team has the copy for his next star but lacks a six-star hero as material.
    /// </summary>
    private bool MakeSixStarMaterial()
    {
        return Team.Any(member => NeedsSixStarHero(member) && HasCopies(member) && SparesOfCamp(member.camp).Any(RaiseStar));

        bool NeedsSixStarHero(HttpRoleInfo member) =>
            StarCosts(member).Exists(cost => cost.Id == MaterialStar + 1 && FindMaterials(member, [cost]) == null);
        bool HasCopies(HttpRoleInfo member) => FindMaterials(member, StarCosts(member).FindAll(cost => cost.Kind == CostKind.SameHero)) != null;
        IEnumerable<HttpRoleInfo> SparesOfCamp(int camp) =>
            SpareHeroes().Where(hero => hero.star == MaterialStar && hero.camp == camp && IsMaterial(hero));
    }

    private List<MaterialCost> StarCosts(HttpRoleInfo hero) => MaterialCost.Parse(Tables.heroStarCfg[hero.star].costhero);

    /// <summary>Returns false if the hero has all stars, or the player lacks the materials.</summary>
    private bool RaiseStar(HttpRoleInfo hero)
    {
        var costs = StarCosts(hero);
        if (costs.Count == 0 || FindMaterials(hero, costs) is not var (heros, items)) return false;
        Tap("hero.UpgradeStar", new { hero.id, heros, items });
        return true;
    }

    /// <summary>Awakens heroes (觉醒), but only with materials that aren't needed for stars.</summary>
    private void Awaken()
    {
        const int MaterialsKeptForStars = 6;
        int syncLevel = Account.ReadOnly<Resonance>().info.sync_lv;
        foreach (var hero in Team.Where(hero => Tables.MayAwaken(hero, syncLevel)).OrderBy(hero => hero.getTotalLv()))
        {
            if (SpareHeroes().Count(spare => spare.star == MaterialStar && IsMaterial(spare)) < MaterialsKeptForStars) return;
            var point = Tables.awakePropCfg.getGroup(hero.camp)!.Find(point => point.RefusalReason(hero, syncLevel) == null);
            if (point != null && FindMaterials(hero, point.Costs(hero.getPointLv(point.pointID))) is var (heros, items))
                Tap("hero.UpgradeAwakeLevel", new { uid = hero.id, pos = point.pointID, heros, items });
        }
    }

    /// <summary>
    /// Whether a hero can be used up. Copies of heroes in the team are kept for their own stars, and mythical heroes for later.
    /// </summary>
    private bool IsMaterial(HttpRoleInfo hero) => hero.cfg.Quality < RoleQuality.神话 && Team.All(member => member.heroId != hero.heroId);

    /// <summary>Spare heroes and cards that pay for the costs; null when there aren't enough.</summary>
    /// <param name="target">The hero who is raised.</param>
    private (List<string> Heroes, Dictionary<int, int> Cards)? FindMaterials(HttpRoleInfo target, List<MaterialCost> costs)
    {
        List<string> heroes = [];
        Dictionary<int, int> cards = [];
        // The strictest conditions come first, because fewer heroes fulfil them.
        foreach (var cost in costs.Where(cost => cost.IsHeroes).OrderBy(cost => cost.Kind))
            for (int i = 0; i < cost.Count; i++)
            {
                int card = Array.Find(cost.Tokens(target.cfg.Camp), card => Held(card) > cards.GetValueOrDefault(card));
                bool hasCard = card > 0;
                if (hasCard)
                {
                    cards[card] = cards.GetValueOrDefault(card) + 1;
                    continue;
                }
                var cheapest = Account.Heroes
                    .Where(hero => cost.Takes(hero, target, Tables) && !teamUids.Contains(hero.id) && !heroes.Contains(hero.id))
                    .Where(hero => cost.Kind == CostKind.SameHero || IsMaterial(hero))
                    .MinBy(hero => (hero.cfg.Quality, hero.sync));
                if (cheapest == null) return null;
                heroes.Add(cheapest.id);
            }
        return (heroes, cards);
    }

    private IEnumerable<(HttpRoleInfo Hero, int Slot)> OpenTalentSlots() =>
        from slot in new[] { 1, 2 }
        from hero in Team
        where hero.TalentIn(slot) == 0 && hero.star >= Tables.TalentSlotStars(slot)
        select (hero, slot);

    /// <summary>Upgrades the first talent of each hero, and puts talents from books into open slots.</summary>
    private void LearnTalents()
    {
        if (!Visit(HeroTalent)) return;
        foreach (var hero in Team)
        {
            var talent = Tables.runeSkillCfg[hero.talent_id_1];
            bool hasNextLevel = talent.nextId > 0;
            if (hasNextLevel && CanPay(Tables.TalentUpgradeCosts(talent))) Tap("hero.UpgradeHeroTalent", new { uid = hero.id, pos = 1 });
        }
        foreach (var (hero, pos) in OpenTalentSlots())
        {
            var book = Tables.itemCfg.cfgData.Find(item => item.itemType == E_ItemType.天赋书9 && Held(item.id) > 0);
            // For a book, value1 is the talent that it teaches.
            if (book != null) TryTap("hero.StudyHeroTalent", new { uid = hero.id, pos, tid = book.value1 });
        }
    }

    /// <summary>
    /// Puts heroes into the slots of resonance (共鸣), which gives them the team's level. They are needed for the camps' realms and the expedition.
    /// </summary>
    private void FillResonance()
    {
        const int PayWithStones = 2, MinStar = 4;
        if (!Visit(Sync)) return;
        var resonance = Account.ReadOnly<Resonance>();
        if (Held(E_ITEM_EASY.syncStone) >= Tables.GetNextSyncUnlock(resonance.info, resonance.cells).cost2)
            Tap("sync.UnlockSyncCell", new { costType = PayWithStones });
        // The slots that are open and empty.
        foreach (int pos in resonance.cells.Where(slot => slot is { lock_state: > 0, sync_hero_id: "" }).Select(slot => slot.pos).ToList())
        {
            var best = BestOfEachKind().Where(hero => hero.sync == 0 && hero.star >= MinStar && !teamUids.Contains(hero.id))
                .MaxBy(hero => (hero.cfg.Quality, hero.star));
            if (best != null) TryTap("sync.SetSyncCellHero", new { pos, heroUid = best.id });
        }
    }

    private void RaiseBeasts()
    {
        if (!Visit(Beast)) return;
        foreach (var beast in Account.ReadOnly<BeastState>().beasts.Where(beast => beast.level > 0))
            while (!Tables.IsTopLevel(beast) && IsWorth(Tables.BeastCosts(beast), heroLevels: 3))
                Tap("beast.UpgradeBeast", new { bid = beast.beast_id });
    }

    /// <summary>Whether the player can pay, and either has much gold left, or pays no more gold than this number of hero levels cost.</summary>
    private bool IsWorth((int Item, int Count)[] costs, double heroLevels)
    {
        long gold = costs.Where(cost => cost.Item == E_ITEM_EASY.gold).Sum(cost => (long)cost.Count);
        long goldPerLevel = Tables.heroLevelCfg[Math.Max(1, (int)squad.Level)].coin;
        bool hasMuchLeft = Held(E_ITEM_EASY.gold) - gold > 20 * goldPerLevel;
        return CanPay(costs) && (gold <= heroLevels * goldPerLevel || hasMuchLeft);
    }
}
