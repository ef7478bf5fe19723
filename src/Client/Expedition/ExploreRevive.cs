using Toybox.Client;

namespace Main;

/// <summary>The dialog of a node of the expedition that restores one hero to full health, dead or alive.</summary>
public partial class ExploreRevive : IExploreDialog
{
    /// <summary>How long the dialog still shows the revived hero before it closes, in milliseconds.</summary>
    private const double CloseDelayMs = 1500;

    public ExploreMapInfo mapInfo = new();

    /// <summary>Animates the wings, which are shown only on a tall canvas.</summary>
    public Animator? animator;

    public override void onStart()
    {
        m_revive.onClick.Add(Revive);
        m_herolist.Picker.fullHeroText = "只能选择1名英雄复活";
        m_herolist.Picker.IsSingle = true;
        // Dead heroes can be selected too.
        m_herolist.Picker.deadSelected = true;
    }

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        bool isTall = UiRoot.Ins.height >= ExploreHospital.TallCanvas;
        m_status.SelectedPage = isTall ? "DOWN" : "UP";
        m_herolist.init(ExploreBattle.Ins);
        if (!isTall) return;
        var wings = AssetCatalog.Current.Make("Wings_Eff");
        // Turned towards the player.
        wings.Angles = new(0, 180, 0);
        new SceneObjectHost(m_wapper, margin: 0).Content = wings;
        animator = wings.Get<Animator>();
    }

    public override void onOpened() => PubUtils.OpenMaxDialog(this);

    /// <summary>Closes the dialog. The map's back button also calls this.</summary>
    public override void onClosed() => this.FadeAway();

    private async Task Revive()
    {
        if (m_herolist.ChosenHero is not { } hero)
        {
            MessageUI.Ins.AddMessage("请选择希望回复状态的英雄。");
            return;
        }
        if (!await this.EndNode(() => NetworkExplore.inst.DoReviveEvent(mapInfo.id, hero.id))) return;
        MessageUI.Ins.AddMessage("您选中的英雄已经回满状态。");
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_revive");
        if (IsDisposed) return;
        m_herolist.m_herolist1.RefreshRows();
        animator?.Play("Active");
        // EndNode has made the dialog untouchable. It must catch taps again until it closes, so that they don't reach the map below.
        touchable = true;
        m_revive.touchable = m_herolist.touchable = false;
        await GameTask.Delay(CloseDelayMs);
        onClosed();
    }
}
