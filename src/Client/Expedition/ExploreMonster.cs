using Toybox.Client;

namespace Main;

/// <summary>The dialog of a node in the expedition that is guarded: shows the guards' remaining health, and the rewards for defeating them.</summary>
public partial class ExploreMonster : IExploreDialog, ICostlyDialog
{
    /// <summary>
    /// The fields of <see cref="ExploreMonsterInfo.enemyInfo"/> that are read here: the row in the table "enemy", and the levels of the enemies.
    /// </summary>
    private const int EnemyRowField = 0, LevelsField = 2;

    public ExploreMapInfo mapInfo = new();
    public ExploreMonsterInfo monsterInfo = new();

    /// <summary>The hero id at each position of the line-up; 0 for an empty one.</summary>
    public static int[] HeroesOf(ExploreMonsterInfo monsters)
    {
        int enemyRow = PubUtils.ToInt(FieldOf(monsters, EnemyRowField));
        return Numbers(CfgMgr.inst.enemyCfg.getItem(enemyRow).heroid);
    }

    /// <summary>The current health. It is -1 before the first fight, when the enemy still has full health.</summary>
    public static int HpOf(ExploreHeroInfo enemy) => enemy.curHp < 0 ? enemy.hp : enemy.curHp;

    /// <summary>Passes the node without a fight, and closes its dialog.</summary>
    public static async Task SkipFight(UiComponent dialog, ExploreMapInfo node)
    {
        NetworkExplore.inst.curMapInfo = node;
        if (await dialog.EndNode(static () => NetworkExplore.inst.DoMonsterEvent(isFright: false))) dialog.onClosed();
    }

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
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
        int[] heroes = HeroesOf(monsterInfo), levels = Numbers(FieldOf(monsterInfo, LevelsField));
        int[] usedPositions = [.. Enumerable.Range(0, heroes.Length).Where(position => heroes[position] != 0)];
        m_enemyList.Show<heroCell, int>(usedPositions, (cell, position) =>
        {
            var enemy = monsterInfo.enemyHp[position];
            // If there are fewer levels than positions, the last level is for all others.
            int level = levels[Math.Min(position, levels.Length - 1)];
            cell.init(heroes[position], level, star: 0);
            cell.m_starRoot.visible = false;
            cell.m_withBlood.SelectedPage = "YES";
            cell.m_blood.m_Status.SelectedPage = "Red";
            cell.m_blood.max = enemy.hp;
            cell.m_blood.value = HpOf(enemy);
            cell.greyed = enemy.curHp == 0;
        });
        CheckGuide();
    }

    public override void onOpened() => this.Grow();

    /// <summary>Closes the dialog. The map's back button also calls this.</summary>
    public override void onClosed() => this.ShrinkAway();

    /// <summary>A field of the first wave. The text has waves, separated by "$", with fields that are separated by "|".</summary>
    private static string FieldOf(ExploreMonsterInfo monsters, int field) => monsters.enemyInfo.Split('$')[0].Split('|')[field];

    private static int[] Numbers(string cell) => GlobalParCfg.ToIntArr(cell, ':');
}

/// <summary>The dialog of the boss on the top floor.</summary>
public partial class ExploreBoss : IExploreDialog, ICostlyDialog
{
    public ExploreMapInfo mapInfo = new();
    public ExploreMonsterInfo monsterInfo = new();

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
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
        // The pictures are numbered with the last two digits of the hero id.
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
