using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The preview of a boss stage: its enemies and the possible rewards.</summary>
public partial class MapInfoUI
{
    /// <summary>The stage.</summary>
    public MapCfg m_cfg = new();
    /// <summary>The line-up of the enemies.</summary>
    public EnemyCfg m_fCfg = new();
    /// <summary>The enemies by seat; null for an empty seat.</summary>
    public RoleInfo?[] m_enemys = [];

    /// <summary>All enemies except the boss.</summary>
    public List<RoleInfo> listData = [];

    public rewardItem[] m_levelReward = [];

    /// <summary>The line-up counts its seats from 1; 0 means that there is no boss.</summary>
    private RoleInfo? Boss => m_enemys.ElementAtOrDefault(m_fCfg.bossIndex - 1);

    public override void onStart()
    {
        m_block.onClick.Add(close);
        m_closeBtn.onClick.Add(close);
        m_challageBtn.onClick.Add(challageBtnOnClick);
    }

    public override void onOpened()
    {
        // The record of the idle rewards also says which stage comes next.
        m_cfg = CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);
        m_enemys = CfgMgr.inst.createEnemys(m_cfg.enemy_info, out int lineUp);
        m_fCfg = CfgMgr.inst.enemyCfg.getItem(lineUp);
        setMapTitle();
        setBossCell();
        setEnemyList();
        setItemList();
    }

    private void setMapTitle() => (m_mapID.text, m_mapName.text) = (m_cfg.num, m_cfg.name);

    private void setBossCell()
    {
        m_bossCell.visible = Boss != null;
        if (Boss is { } boss) Fill(m_bossCell, boss);
        // The combat power of all enemies together.
        m_enemyCe.text = m_enemys.Sum(static enemy => enemy?.roleCE ?? 0).ToString(CultureInfo.InvariantCulture);
    }

    private void setEnemyList()
    {
        listData = [.. m_enemys.OfType<RoleInfo>().Where(enemy => enemy != Boss)];
        m_heroList.Show<heroCell, RoleInfo>(listData, Fill);
    }

    private void setItemList()
    {
        var box = UsefulStuff.toRewardBoxCfg(m_cfg.reward);
        // "moreItem" would add empty places to the rewards.
        m_levelReward = [.. box.rewards(moreItem: 0), .. box.random_rewards(moreItem: 0)];
        m_itemList.Show<itemCell, rewardItem>(m_levelReward, static (cell, entry) => cell.init(entry));
        m_prizes.SelectedPage = NetworkMgr.inst.m_HttpAfkCheck!.finished ? "taken" : "ahead";
    }

    private static void Fill(heroCell cell, RoleInfo enemy) => cell.init(enemy.cfg.id, enemy.m_level, enemy.m_star);

    private void challageBtnOnClick()
    {
        StartMgr.inst.LoadBattleScene(m_cfg.scence, E_BATTLE_STAGE.Story);
        UIMgr.Ins.CloseView<StartUI>();
        close();
    }
}
