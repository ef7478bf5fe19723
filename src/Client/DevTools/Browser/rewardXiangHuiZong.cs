using Toybox.Client;
using static Toybox.Config.rewardItem;

namespace Shop;

/// <summary>A page in the browser of the tables: the reward boxes, and everything that the tapped box can give (奖励项汇总).</summary>
public partial class rewardXiangHuiZong
{
    /// <summary>Everything that the tapped box can give.</summary>
    public List<rewardItem> allRewardItems = [];

    public override void onStart()
    {
        var boxes = m_rewards.m_list;
        boxes.RowTapped.Add(tap => ShowRewardBox(m_rewards.GetConfig(boxes.IndexOf((UiObject)tap.Data!))));
        m_rewardList.ChooseRowLayout = index => LayoutOf(allRewardItems[index].Type);
        m_rewardList.FillRow = (index, row) => SetReward(allRewardItems[index], row);
        m_rewardList.MakeVirtual();
    }

    public void ShowRewardBox(RewardBoxCfg? cfg)
    {
        // Removes the old rows first, because the new ones may have other layouts.
        m_rewardList.numItems = 0;
        if (cfg == null) return;
        m_boxName.text = $"{cfg.id} {cfg.text}";
        allRewardItems = cfg.allRewards();
        m_rewardList.numItems = allRewardItems.Count;
    }

    /// <summary>Each type of reward has its own row layout.</summary>
    private string LayoutOf(RewardType type) => type switch
    {
        RewardType.道具1 => rewardItemXiangItem.URL,
        RewardType.英雄2 => rewardRoleXiangItem.URL,
        RewardType.装备3 => rewardEquipXiangItem.URL,
        RewardType.礼包4 => rewardRewardXiangItem.URL,
        _ => m_rewardList.RowLayout,
    };

    private static void SetReward(rewardItem entry, UiObject row)
    {
        var tables = CfgMgr.inst;
        // The row for a reward box has no case, because it only has the fixed text of its layout.
        switch (row)
        {
            case rewardItemXiangItem item: item.SetReward(tables.itemCfg[entry.id]); break;
            case rewardRoleXiangItem hero: hero.SetReward(tables.roleCfg[entry.id]); break;
            case rewardEquipXiangItem piece: piece.SetReward(tables.equipCfg[entry.id]); break;
        }
    }
}

/// <summary>A row for an item.</summary>
public partial class rewardItemXiangItem
{
    public void SetReward(ItemCfg cfg)
    {
        icon = UsefulStuff.toKitUrl(cfg.icon);
        title = cfg.name;
        m_idTxt.text = $"id: {cfg.id}";
        m_lvCtrl.selectedIndex = cfg.lv;
        m_typeCtrl.selectedIndex = cfg.type;
        m_textTxt.text = cfg.itemType.ToString();
    }
}

/// <summary>A row for a hero.</summary>
public partial class rewardRoleXiangItem
{
    public void SetReward(RoleProperties cfg)
    {
        icon = UsefulStuff.toKitUrl($"head_hero{cfg.id}");
        title = cfg.name;
        m_idTxt.text = $"id: {cfg.id}";
        m_campCtrl.selectedIndex = (int)cfg.Camp;
        m_typeCtrl.selectedIndex = (int)cfg.Type;
        m_textTxt.text = cfg.text;
        m_starTxt.SetVariable("star", $"{cfg.star}").ApplyVariables();
    }
}

/// <summary>A row for a piece of equipment.</summary>
public partial class rewardEquipXiangItem
{
    public void SetReward(EquipCfg cfg)
    {
        icon = UsefulStuff.toKitUrl(cfg.icon);
        title = cfg.name;
        m_idTxt.text = $"id: {cfg.id}";
        m_lvCtrl.selectedIndex = cfg.lv;
        m_typeCtrl.selectedIndex = cfg.type;
    }
}
