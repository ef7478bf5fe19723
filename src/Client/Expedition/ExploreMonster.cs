using Toybox.Client;

namespace Main;

/// <summary>The guards of a node with their remaining health, and the rewards for defeating them.</summary>
public partial class ExploreMonster : IExploreDialog, ICostlyDialog
{
    public ExploreMapInfo mapInfo = new();
    public ExploreMonsterInfo monsterInfo = new();

    /// <summary>The hero id at each position of the line-up; 0 for an empty one.</summary>
    public static int[] HeroesOf(ExploreMonsterInfo monsters) => Numbers(CfgMgr.inst.enemyCfg.getItem(PubUtils.ToInt(FieldOf(monsters, 0))).heroid);

    public static int HpOf(ExploreHeroInfo enemy) => enemy.curHp < 0 ? enemy.hp : enemy.curHp;

    public static async Task SkipFight(UiComponent dialog, ExploreMapInfo node)
    {
        NetworkExplore.inst.curMapInfo = node;
        if (await dialog.EndNode(static () => NetworkExplore.inst.DoMonsterEvent(false))) dialog.onClosed();
    }

    public UiObject CostlyButton => m_abstain;

    public override void onStart()
    {
        m_abstain.onClick.Add(() => SkipFight(this, mapInfo));
        m_open.onClick.Add(() => ExploreBattle.Ins.Challenge(mapInfo));
    }

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        monsterInfo = (ExploreMonsterInfo)mapInfo.nodeInfo!;
        m_dialog.title = monsterInfo.name;
        m_allowSkip.SelectedPage = monsterInfo.allowSkip ? "YES" : "NO";
        m_rewardList.ShowRewards(monsterInfo.fightRewards);
        int[] heroes = HeroesOf(monsterInfo), levels = Numbers(FieldOf(monsterInfo, 2));
        int[] positions = [.. Enumerable.Range(0, heroes.Length).Where(position => heroes[position] != 0)];
        m_enemyList.Show<heroCell, int>(positions, (cell, position) =>
        {
            var enemy = monsterInfo.enemyHp[position];
            cell.init(heroes[position], levels[Math.Min(position, levels.Length - 1)], 0);
            cell.m_starRoot.visible = false;
            cell.m_withBlood.SelectedPage = "YES";
            cell.m_blood.m_Status.SelectedPage = "Red";
            (cell.m_blood.max, cell.m_blood.value) = (enemy.hp, HpOf(enemy));
            cell.greyed = enemy.curHp == 0;
        });
        CheckGuide();
    }

    public override void onOpened() => this.Grow();
    public override void onClosed() => this.ShrinkAway();

    private static string FieldOf(ExploreMonsterInfo monsters, int field) => monsters.enemyInfo.Split('$')[0].Split('|')[field];
    private static int[] Numbers(string cell) => GlobalParCfg.ToIntArr(cell, ':');
}

/// <summary>The boss on the top floor.</summary>
public partial class ExploreBoss : IExploreDialog, ICostlyDialog
{
    public ExploreMapInfo mapInfo = new();
    public ExploreMonsterInfo monsterInfo = new();

    public UiObject CostlyButton => m_abstain;

    public override void onStart()
    {
        m_abstain.onClick.Add(() => ExploreMonster.SkipFight(this, mapInfo));
        m_open.onClick.Add(() => ExploreBattle.Ins.Challenge(mapInfo));
    }

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        monsterInfo = (ExploreMonsterInfo)mapInfo.nodeInfo!;
        m_allowSkip.SelectedPage = monsterInfo.allowSkip ? "YES" : "NO";
        m_rewardList.ShowRewards(monsterInfo.fightRewards);
        m_bossPic.Url = UsefulStuff.toKitUrl($"pic_boss{monsterInfo.bossId % 100}");
        m_bossName.text = UsefulStuff.toRoleCfg(monsterInfo.bossId).name;
        m_blood.max = monsterInfo.enemyHp.Sum(static enemy => (double)enemy.hp);
        m_blood.value = monsterInfo.enemyHp.Sum(static enemy => (double)ExploreMonster.HpOf(enemy));
    }

    public override void onOpened()
    {
        this.Grow();
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_boss");
    }

    public override void onClosed() => this.ShrinkAway();
}
