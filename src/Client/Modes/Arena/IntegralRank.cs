using Toybox.Client;

namespace Main;

/// <summary>The best players of the arena: three on a podium, the others below. Each can be liked.</summary>
public partial class IntegralRank
{
    private static NetworkIntegral Service => NetworkIntegral.inst;

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        Init();
        Podium.Reveal(m_header);
        // Until the server answers, the screen shows the ranks of the last visit.
        Refresh().Forget("the arena's ranks");
    }

    public override void OnUpdate() => m_likesLeft.text = $"今日还能点赞{Service.likeCount}次";

    private void Init()
    {
        var ranks = Service.rankListInfo;
        Podium.Fill<IntegralRankNode, ChallengePlayerInfo>(m_header, ranks, static (cell, player) => cell.Init(player));
        m_rankList.Show<IntegralRankNode1, ChallengePlayerInfo>(Podium.AfterTopThree(ranks), static (row, player) => row.Init(player));
        m_selfRank.Init(Service.selfChallengeInfo);
    }

    private async Task Refresh()
    {
        if (await Service.OnRankList() && !IsDisposed) Init();
    }
}

/// <summary>One of the top three players, on the podium. "Integral" (积分) means arena points.</summary>
public partial class IntegralRankNode
{
    public void Init(ChallengePlayerInfo player)
    {
        m_place.selectedIndex = Math.Clamp(player.rank - 1, 0, Podium.Places - 1);
        m_playerHead.init(player.avatarUrl, player.level);
        m_name.text = player.displayName;
        m_power.text = $"{player.CE}";
        m_integralValue.text = $"{player.point}";
        m_goodBtn.Init(player);
    }
}

/// <summary>The row of a player below the top three.</summary>
public partial class IntegralRankNode1
{
    public void Init(ChallengePlayerInfo player)
    {
        title = $"{player.rank}";
        m_playerHead.init(player.avatarUrl, player.level);
        m_name.text = player.displayName;
        m_power.text = $"{player.CE}";
        m_integralValue.text = $"{player.point}";
        m_goodBtn.Init(player);
    }
}

/// <summary>The player's own row.</summary>
public partial class IntegralRankNode2
{
    public void Init(ChallengePlayerInfo own)
    {
        var account = NetworkMgr.inst;
        m_playerHead.init(account.Avater, account.UserLv);
        m_name.text = account.NickName;
        // Always current, while own.CE is as old as the last reply.
        m_power.text = $"{account.UserCE}";
        m_title.text = $"{own.rank}";
        m_integralValue.text = $"{own.point}";
        m_goodCount.text = $"{own.likeCount}";
    }
}

/// <summary>
/// The button that likes an arena player, once a day. The "likeCount" of a player is how many likes he has; that of the service, how many the user
/// can still give today.
/// </summary>
public partial class IntegralLikeButton
{
    private ChallengePlayerInfo playerInfo = new();

    public override void onStart() => onClick.Add(OnGoodClick);

    public void Init(ChallengePlayerInfo player)
    {
        playerInfo = player;
        m_goodCount.text = $"{player.likeCount}";
        greyed = player.likedByMe;
        touchable = !player.likedByMe;
    }

    private async Task OnGoodClick()
    {
        if (NetworkIntegral.inst.likeCount <= 0)
        {
            UIMgr.Ins.showToast("今天的点赞次数已经用完");
            return;
        }
        var liked = playerInfo;
        int likes = await NetworkIntegral.inst.OnLikePlayer(liked.uid);
        bool isRefused = likes < 0;
        if (isRefused) return;
        // The record is in the service's list, so the like is also shown when this row is filled again.
        liked.likeCount = likes;
        liked.likedByMe = true;
        // The row may show another player by now.
        if (IsDisposed || playerInfo.uid != liked.uid) return;
        Init(liked);
        m_heart.Play(UiAnimation.Swell);
    }
}
