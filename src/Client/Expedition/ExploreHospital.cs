using Toybox.Client;

namespace Main;

/// <summary>The dialog of a node of the expedition that heals all heroes who are still alive.</summary>
public partial class ExploreHospital : IExploreDialog
{
    /// <summary>From this canvas height on, the dialogs use a layout with more space.</summary>
    public const float TallCanvas = 1600;

    public ExploreMapInfo mapInfo = new();

    public override void onStart()
    {
        m_blessing.onClick.Add(Heal);
        // The button ignores accidental taps, because the party can be healed here only once.
        m_blessing.IsCostly = true;
    }

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        m_status.SelectedPage = UiRoot.Ins.height < TallCanvas ? "UP" : "DOWN";
        // The list only shows the heroes; the player can't pick any.
        m_herolist.Picker.touchSwitch = false;
        m_herolist.init(ExploreBattle.Ins);
    }

    public override void onOpened() => PubUtils.OpenMaxDialog(this);

    /// <summary>Closes the dialog. The map's back button also calls this.</summary>
    public override void onClosed() => this.FadeAway();

    private async Task Heal()
    {
        if (!await this.EndNode(() => NetworkExplore.inst.DoHospitalEvent(mapInfo.id))) return;
        MessageUI.Ins.AddMessage("各路大神已为你回复生命值。");
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_heal");
        onClosed();
    }
}
