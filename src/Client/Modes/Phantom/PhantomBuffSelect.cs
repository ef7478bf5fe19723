using Toybox.Client;

namespace Main;

/// <summary>Between two waves, the player chooses one of three buffs for the whole team. The fight waits for this.</summary>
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
        m_list.Show<ExploreSelectedNode, PhantomBuffWeight>(offer, static (cell, blessing) => cell.Init(blessing.buffInfo));
        OnUpdate();
    }

    public override void OnUpdate()
    {
        m_comfirm.touchable = m_list.selectedIndex >= 0;
        m_comfirm.greyed = !m_comfirm.touchable;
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
        m_list.Show<PhatomBuffNode, PhantomBuffWeight>(chosen, static (row, blessing) =>
        {
            (row.title, row.icon) = (blessing.buffInfo.name, UsefulStuff.toKitUrl(blessing.buffInfo.icon));
            row.m_buffDes.text = blessing.buffInfo.des;
        });
        m_empty.visible = chosen.Count == 0;
    }
}
