using Toybox.Client;
using static Toybox.Config.rewardItem;

namespace Shop;

/// <summary>The reward boxes, and everything that the tapped one can give.</summary>
public partial class rewardXiangHuiZong
{
    public List<rewardItem> allRewardItems = [];

    public override void onStart()
    {
        var boxes = m_rewards.m_list;
        boxes.RowTapped.Add(tap => ShowRewardBox(m_rewards.GetConfig(boxes.IndexOf((UiObject)tap.Data!))));
        m_rewardList.ChooseRowLayout = index => UrlOf(allRewardItems[index].Type);
        m_rewardList.FillRow = (index, row) => SetReward(allRewardItems[index], row);
        m_rewardList.MakeVirtual();
    }

    public void ShowRewardBox(RewardBoxCfg? cfg)
    {
        m_rewardList.numItems = 0;
        if (cfg == null) return;
        m_boxName.text = $"{cfg.id} {cfg.text}";
        allRewardItems = cfg.allRewards();
        m_rewardList.numItems = allRewardItems.Count;
    }

    private string UrlOf(RewardType type) => type switch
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
        switch (row)
        {
            case rewardItemXiangItem item: item.SetReward(tables.itemCfg[entry.id]); break;
            case rewardRoleXiangItem hero: hero.SetReward(tables.roleCfg[entry.id]); break;
            case rewardEquipXiangItem piece: piece.SetReward(tables.equipCfg[entry.id]); break;
        }
    }
}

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
