using Toybox.Client;

namespace Main;

/// <summary>The overview that a button of the fight opens: the buffs of all fighters.</summary>
public partial class BuffViewExt
{
    public override void onStart()
    {
        base.onStart();
        m_touchClose.onClick.Add(DoClose);
        m_closeButton.onClick.Add(DoClose);
    }

    public void Init()
    {
        Fill(m_ownList, TeamSide.OwnSide);
        Fill(m_otherList, TeamSide.OtherSide);
    }

    public void Open()
    {
        visible = touchable = true;
        m_end.Stop();
        m_start.Play();
    }

    public void DoClose()
    {
        touchable = false;
        m_start.Stop();
        // Stays visible if it was opened again during the animation.
        m_end.Play(() => visible = touchable);
    }

    private static void Fill(UiList list, TeamSide side)
    {
        var fighters = BattleControl.Inst.Fight?.teams[(int)side].rolesProp ?? [];
        BattleProperties[] sorted = [.. fighters.OrderBy(static fighter => fighter.isDead).ThenBy(static fighter => fighter.seatId)];
        list.Show<BuffHeroListExt, BattleProperties>(sorted, static (row, fighter) => row.Init(fighter));
    }
}

/// <summary>A fighter with up to five buffs of each kind.</summary>
public partial class BuffHeroListExt
{
    private const int MaxIcons = 5;

    private BattleProperties? fighter;
    private BuffNode[] shownBuffs = [];

    public void Init(BattleProperties fighter)
    {
        this.fighter = fighter;
        bool isOwn = fighter.side == TeamSide.OwnSide;
        m_status.SelectedPage = isOwn ? "Own" : "Other";
        const float left = 0, right = 1;
        m_buffList.Align = m_debuffList.Align = isOwn ? left : right;
        m_heroCard.init(fighter.build.HeroId, fighter.level, fighter.build.Star);
        m_heroName.text = fighter.Name;
        shownBuffs = [];
        RefreshBuff();
    }

    public override void OnUpdate()
    {
        if (fighter != null && !ActiveBuffs(fighter).SequenceEqual(shownBuffs)) RefreshBuff();
    }

    private void RefreshBuff()
    {
        shownBuffs = [.. ActiveBuffs(fighter!)];
        Fill(m_buffList, shownBuffs.Where(static node => node.buffInfo.Type == BuffType.Buff));
        // Permanent traits aren't shown. The tables give them the type DeBuff_Uncontrol.
        Fill(m_debuffList, shownBuffs.Where(static node => node.buffInfo.Type is BuffType.Debuff or BuffType.DeBuff_Control));
        m_nothing.visible = m_buffList.numItems + m_debuffList.numItems == 0;
    }

    private static IEnumerable<BuffNode> ActiveBuffs(BattleProperties fighter) => fighter.buffControl.buffs.Where(static node => !node.isInvalid);

    private static void Fill(UiList list, IEnumerable<BuffNode> nodes) =>
        list.Show<BuffIconNodeExt, BuffNode>([.. nodes.Take(MaxIcons)], static (icon, node) => icon.Init(node));
}

/// <summary>A buff with its remaining rounds. A tap shows details.</summary>
public partial class BuffIconNodeExt
{
    private BuffNode? node;

    public override void onStart()
    {
        base.onStart();
        onClick.Add(OnClick);
    }

    public void Init(BuffNode node)
    {
        this.node = node;
        m_picture.icon = node.buffInfo.icon;
        OnUpdate();
    }

    public override void OnUpdate() => m_rounds.text = RoundsLeft(node) is { } rounds ? $"{rounds}" : "";

    /// <summary>The remaining rounds; null for a buff that doesn't end by rounds.</summary>
    internal static int? RoundsLeft(BuffNode? node)
    {
        var roundsEnd = node?.buffInfo.buffInvalids.FirstOrDefault(static end => end.type == BuffInvalid.Rounds);
        if (roundsEnd == null) return null;
        int allRounds = roundsEnd.Int(0);
        return allRounds - Math.Max(0, node!.roundCount);
    }

    private void OnClick()
    {
        if (node != null) BattleControl.battleUIExt?.ExplainBuff(node, ToCanvas(new(width / 2, height)));
    }
}

/// <summary>Explains a buff, with its values at the moment of the tap.</summary>
public partial class BuffInfoNodeExt
{
    public override void onStart()
    {
        base.onStart();
        m_closeButton.onClick.Add(DoClose);
    }

    /// <param name="point">On the canvas, below the buff's icon.</param>
    public void Init(BuffNode node, Vector2 point)
    {
        var buff = node.buffInfo;
        var place = FromCanvas(point);
        // Not below the lower edge of the screen.
        m_anchor.SetPosition(place.X, Math.Min(place.Y, height - m_view.height - m_view.y));
        m_Side.selectedIndex = (int)node.carrier.side;
        m_picture.icon = buff.icon;
        m_buffNode.text = buff.name;
        m_buffOverly.text = $"*{node.overlayCount}";
        m_buffDescribe.text = buff.des;
        int? rounds = BuffIconNodeExt.RoundsLeft(node);
        // The layout's own text says that the buff doesn't end.
        m_invalidProp.greyed = rounds == null;
        if (rounds != null) m_invalidProp.text = $"{rounds}回合后失效";
    }

    private void DoClose()
    {
        touchable = false;
        m_end.Play(Dispose);
    }
}
