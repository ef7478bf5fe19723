using Main;

namespace Toybox.Client;

// A summon, from checking the price to the list of results.
public sealed partial class StartMgr
{
    private const int HighTicket = 204;

    private SummonShow? summonShow;
    private CancellationTokenSource? cts;
    private List<HttpResultItem> summoned = [];
    private bool isAskingForSummon;

    /// <summary>True while more heroes are to be shown, which the player can skip.</summary>
    public bool isInSummonning { get; private set; }

    /// <summary>
    /// Returns true when the server has accepted the summon and the first
    /// hero is being shown. Otherwise the player was told what is missing.
    /// </summary>
    public async Task<bool> startSummon(int sCount, bool isFree, int type)
    {
        if (isAskingForSummon || isInSummonning) return false;
        isAskingForSummon = true;
        try
        {
            return await CanSummon(sCount, isFree, type) && await Summon(sCount, type);
        }
        finally
        {
            isAskingForSummon = false;
        }
    }

    /// <summary>Stops the animations and shows all results of the summon.</summary>
    public void skipSummon()
    {
        CancelSummon();
        UIMgr.Ins.OpenView<SummonResult>(view => view.onOpened(summoned));
    }

    /// <summary>Stops the animations and shows the town again.</summary>
    public void CancelSummon()
    {
        cts?.Cancel();
        summonShow?.clearSummonGo();
        isInSummonning = false;
    }

    private static async Task<bool> CanSummon(int count, bool isFree, int pool)
    {
        var row = SummonStock.Row(pool);
        long lacking = isFree ? 0 : (long)count * row.num - SummonStock.Held(pool);
        if (lacking > 0)
        {
            bool isOffered = row.item == HighTicket && await UIMgr.Ins.showShopItem(ShopType.department, ShopRules.SummonTicket, (int)lacking);
            if (!isOffered) UIMgr.Ins.openFromWindow(row.item);
            return false;
        }
        return HeroCapacity.EnsureRoom(count);
    }

    private async Task<bool> Summon(int count, int pool)
    {
        var player = NetworkMgr.inst;
        var owned = player.m_httpRoleInfo!.Select(static hero => hero.heroId).ToHashSet();
        if (await player.getSummonResult(pool, count) is not { } results) return false;
        summoned = results;
        UIMgr.Ins.Preload<SummonResult>();
        // The free summon may be used up now. Read it here, because the player may not return to the summon screen.
        if (SummonStock.SecondsToFree(pool) != null)
            Requests.IgnoreLostConnection(() => player.InBackground(() => player.getSummonInfo(pool))).Forget("the next free draw");
        cts = new();
        isInSummonning = true;
        Reveal(owned, cts.Token).Forget("the reveal of a summon");
        return true;
    }

    /// <param name="owned">The ids of all heroes that the player had before the summon.</param>
    private async Task Reveal(HashSet<int> owned, CancellationToken cancel)
    {
        var show = summonShow ??= new(this);
        var heroes = summoned.Where(SummonResult.IsHero).Select(static line => (Line: line, Row: UsefulStuff.toRoleCfg(line.itemTypeId)))
            .Where(static hero => hero.Row.id > 0).ToList();
        try
        {
            await show.playSummonVfx(heroes.Select(static hero => hero.Row.Quality).DefaultIfEmpty().Max(), cancel);
            for (int i = 0; i < heroes.Count; i++)
            {
                var (line, row) = heroes[i];
                await show.playTimeline(row, isQuick: row.Quality < RoleQuality.史诗 && owned.Contains(row.id), cancel);
                isInSummonning = i < heroes.Count - 1;
                await ShowCard(line);
                cancel.ThrowIfCancellationRequested();
                show.clearSummonGo();
            }
        }
        catch (OperationCanceledException)
        {
            return;
        }
        catch (Exception e)
        {
            // The reveal only shows the heroes. The player has them already.
            Log.Warning("A reveal failed: " + e);
        }
        skipSummon();
    }

    private static Task ShowCard(HttpResultItem hero)
    {
        var closed = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        UIMgr.Ins.OpenView<SummonResult>(view => view.onOpened(hero), closeEvent: _ => closed.TrySetResult());
        return closed.Task;
    }
}
