using Toybox.Client;

namespace Main;

/// <summary>After a won fight in the expedition, the player chooses one of several buffs for the whole party.</summary>
public partial class ExploreBuffSelect
{
    public ExploreMapInfo mapInfo = new();
    public ExploreMonsterInfo monsterInfo = new();

    public override void onStart()
    {
        m_comfirm.onClick.Add(Confirm);
        m_later.onClick.Add(close);
    }

    public override void onOpened() => PubUtils.OpenMaxDialog(this);

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        monsterInfo = (ExploreMonsterInfo)mapInfo.nodeInfo!;
        m_list.Show<ExploreSelectedNode, int>(monsterInfo.buffList, static (cell, id) =>
        {
            if (BattleTables.Current.Buff(id) is { } buff) cell.Init(buff);
            else Log.Error($"获取buff信息失败,buffId:{id}");
        });
    }

    public override void OnUpdate()
    {
        bool hasSelection = m_list.selectedIndex >= 0;
        m_comfirm.touchable = hasSelection;
        m_comfirm.greyed = !hasSelection;
    }

    private async Task Confirm()
    {
        int buffId = monsterInfo.buffList[m_list.selectedIndex];
        bool isAdded = await this.EndNode(() => NetworkExplore.inst.DoAddBuff(mapInfo.id, buffId));
        if (isAdded) SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_buff");
        if (IsDisposed) return;
        // If the request fails, the player can leave; the node offers the choice again later.
        if (isAdded) close();
        else m_later.visible = true;
    }
}

/// <summary>One of the buffs to choose from.</summary>
public partial class ExploreSelectedNode
{
    public void Init(BuffInfo buffInfo)
    {
        icon = UsefulStuff.toKitUrl(buffInfo.icon);
        m_buffName.text = buffInfo.name;
        m_buffDes.text = buffInfo.des;
    }
}
