using Toybox.Client;

namespace Main;

/// <summary>The adventure hub: leads to the instances, the expedition, the world bosses and the phantom realms.</summary>
public partial class AdventureUI
{
    /// <summary>Fades out a mode's screen, and returns to the adventure hub if the player came from there.</summary>
    public static void Leave(UiComponent screen, bool isAventure) => PubUtils.CloseMaxDialog(screen, () =>
    {
        // If the player has jumped to another screen during the animation, this one is already closed.
        if (!screen.IsOnStage) return;
        screen.close();
        if (isAventure) UIMgr.Ins.OpenView<AdventureUI>();
    });

    public override void onStart()
    {
        m_black.onClick.Add(DoClose);
        m_closeButton.onClick.Add(DoClose);
        m_list.RowTapped.Add(OnTileClick);
        var modes = Subclasses.OneOfEach<AdventureMode>().ToList();
        foreach (var tile in m_list._children.OfType<AdventureNode>()) tile.Init(modes.Single(mode => mode.Feature == tile.Feature));
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        CheckGuide();
    }

    private void DoClose()
    {
        // "zOrder" is the number of views that stay above the hub: all of them. So this screen is still in front while it fades out.
        StartUI.Open(StartUI.TrialsArea, zOrder: UiRoot.Ins.ChildCount);
        PubUtils.CloseMaxDialog(this, close);
    }

    private void OnTileClick(UiEventArgs args)
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (args.Data is not AdventureNode tile || !UsefulStuff.tryOpen((int)tile.Feature)) return;
        tile.Mode.Open();
        PubUtils.CloseMaxDialog(this, close);
    }
}

/// <summary>The tile of one mode.</summary>
public partial class AdventureNode
{
    /// <summary>The asset keys of both pictures, in the order of the pages of the controller <c>status</c>.</summary>
    private static readonly (string Figure, string Emblem)[] Pictures =
        [("golem_draw", "item_chest4"), ("wolf_draw", "compass"), ("boss1_draw", "medal"), ("ghost_draw", "crystalball")];

    public AdventureMode Mode { get; private set; } = null!;

    /// <summary>The feature that this tile opens. The pages of the controller have the features' names.</summary>
    public E_SYSTEM_TYPE Feature => Enum.Parse<E_SYSTEM_TYPE>(m_status.SelectedPage);

    public static string TimeLeft(long ms)
    {
        var left = TimeSpan.FromMilliseconds(Math.Max(0, ms));
        if (left.Days > 0) return $"{left.Days}天{left.Hours}小时";
        return left.Hours > 0 ? $"{left.Hours}小时{left.Minutes}分钟" : $"{left.Minutes}分钟";
    }

    public void Init(AdventureMode mode)
    {
        Mode = mode;
        (m_figure.Url, m_emblem.Url) = Pictures[m_status.selectedIndex];
        m_lockText.text = UsefulStuff.toSystemCfg((int)Feature).openDesc;
        OnUpdate();
    }

    public override void OnUpdate()
    {
        // Nothing to show before Init.
        if (Mode == null) return;
        bool isOpen = UsefulStuff.checkOpen((int)Feature);
        m_lock.SelectedPage = isOpen ? "open" : "locked";
        m_figure.greyed = !isOpen;
        m_red.visible = isOpen && Mode.IsRed;
        // On the tile of the instances, which has no countdown, label 2 is the number. On the others it is the countdown, and label 4 the number.
        if (Feature == E_SYSTEM_TYPE.Stuff)
        {
            m_nodeLabel2.text = Mode.CountText;
            return;
        }
        long end = Mode.EndTime;
        m_nodeLabel4.text = Mode.CountText;
        m_nodeLabel2.text = end == 0 ? "" : TimeLeft(end - ServerCalendar.inst.Now);
        m_clock.visible = end != 0;
    }
}
