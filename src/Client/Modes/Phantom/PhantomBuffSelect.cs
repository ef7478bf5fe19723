using Toybox.Client;

namespace Main;

/// <summary>
/// Between two waves in a phantom realm, the player chooses one of three buffs for the whole team. The fight is paused until then.
/// </summary>
public partial class PhantomBuffSelect
{
    private List<PhantomBuffWeight> weightList = [];

    /// <summary>Null until the player confirms.</summary>
    public PhantomBuffWeight? Chosen { get; private set; }

    public override void onStart() => m_comfirm.onClick.Add(Confirm);

    public void onOpened(List<PhantomBuffWeight> offer)
    {
        PubUtils.OpenMaxDialog(this);
        weightList = offer;
        m_wave.text = $"已经击退{BattleControl.Current?.Fight?.curWave}波敌人";
        m_list.Show<ExploreSelectedNode, PhantomBuffWeight>(offer, static (cell, buff) => cell.Init(buff.buffInfo));
        OnUpdate();
    }

    public override void OnUpdate()
    {
        bool hasSelection = m_list.selectedIndex >= 0;
        m_comfirm.touchable = hasSelection;
        m_comfirm.greyed = !hasSelection;
    }

    private void Confirm()
    {
        Chosen = weightList[m_list.selectedIndex];
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_buff");
        close();
    }
}

/// <summary>Shows the buffs that were chosen in this fight.</summary>
public partial class PhantomStatusUI
{
    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        var chosen = NetworkPhantom.inst.selectedWeights;
        m_list.Show<PhatomBuffNode, PhantomBuffWeight>(chosen, static (row, buff) =>
        {
            row.title = buff.buffInfo.name;
            row.icon = UsefulStuff.toKitUrl(buff.buffInfo.icon);
            row.m_buffDes.text = buff.buffInfo.des;
        });
        m_empty.visible = chosen.Count == 0;
    }
}
