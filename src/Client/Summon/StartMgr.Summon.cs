using Main;

namespace Toybox.Client;

// The course of a summon (召唤): checks the price, asks the server, shows each hero in the town, and opens the list of results.
public sealed partial class StartMgr
{
    /// <summary>The item id of the ticket for the high pool (高级召唤券). It can be bought when it is missing.</summary>
    private const int HighTicket = 204;

    private SummonShow? summonShow;
    /// <summary>Stops the reveal of the heroes.</summary>
    private CancellationTokenSource? cts;
    /// <summary>The results of the last summon.</summary>
    private List<HttpResultItem> summoned = [];
    /// <summary>True while the price is checked and the server is asked, so that a second tap doesn't start another summon.</summary>
    private bool isAskingForSummon;

    /// <summary>True while there are more heroes to show. The player can skip them.</summary>
    public bool isInSummonning { get; private set; }

    /// <summary>
    /// Starts a summon. Returns true when the server has accepted it and the first hero is being shown. When the player can't summon, a window
    /// tells him why.
    /// </summary>
    /// <param name="sCount">How many heroes to summon.</param>
    /// <param name="isFree">Whether the player needs no tickets. It isn't sent, because the server knows it.</param>
    /// <param name="type">The pool, see <see cref="SummonPools"/>.</param>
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
        int ticketsForOne = row.num;
        long missingTickets = isFree ? 0 : (long)count * ticketsForOne - SummonStock.OwnedTickets(pool);
        if (missingTickets <= 0) return HeroCapacity.EnsureRoom(count);

        bool isOfferedInShop = row.item == HighTicket
            && await UIMgr.Ins.showShopItem(ShopType.department, ShopRules.SummonTicket, (int)missingTickets);
        if (!isOfferedInShop) UIMgr.Ins.openFromWindow(row.item);
        return false;
    }

    private async Task<bool> Summon(int count, int pool)
    {
        var player = NetworkMgr.inst;
        // Read before the summon, which adds the new heroes.
        var ownedBefore = player.m_httpRoleInfo!.Select(static hero => hero.heroId).ToHashSet();
        if (await player.getSummonResult(pool, count) is not { } results) return false;
        summoned = results;
        UIMgr.Ins.Preload<SummonResult>();
        // This may have been the free summon. Its countdown is read here, because the player may not return to the summon screen.
        if (SummonStock.SecondsToFree(pool) != null)
            Requests.IgnoreLostConnection(() => player.InBackground(() => player.getSummonInfo(pool))).Forget("the next free draw");
        cts = new();
        isInSummonning = true;
        Reveal(ownedBefore, cts.Token).Forget("the reveal of a summon");
        return true;
    }

    /// <summary>Shows the summoned heroes one after the other, then the list of results.</summary>
    /// <param name="ownedBefore">The row ids of all heroes that the player had before the summon.</param>
    private async Task Reveal(HashSet<int> ownedBefore, CancellationToken cancel)
    {
        var show = summonShow ??= new(this);
        var heroes = summoned.FindAll(static result => SummonResult.IsHero(result) && UsefulStuff.toRoleCfg(result.itemTypeId).id > 0);
        try
        {
            var qualities = heroes.Select(static hero => UsefulStuff.toRoleCfg(hero.itemTypeId).Quality);
            await show.playSummonVfx(qualities.DefaultIfEmpty().Max(), cancel);
            for (int i = 0; i < heroes.Count; i++)
            {
                var row = UsefulStuff.toRoleCfg(heroes[i].itemTypeId);
                bool isQuick = row.Quality < RoleQuality.史诗 && ownedBefore.Contains(row.id);
                await show.playTimeline(row, isQuick, cancel);
                isInSummonning = i < heroes.Count - 1;
                await ShowCard(heroes[i]);
                cancel.ThrowIfCancellationRequested();
                show.clearSummonGo();
            }
        }
        catch (OperationCanceledException)
        {
            // Whoever has stopped the reveal shows the next screen.
            return;
        }
        catch (Exception e)
        {
            // The player already has the heroes. So continue with the list of results.
            Log.Warning("A reveal failed: " + e);
        }
        // There is nothing left to skip: this opens the list of results.
        skipSummon();
    }

    /// <summary>Shows the card of one hero. Completes when the player has closed it.</summary>
    private static Task ShowCard(HttpResultItem hero)
    {
        var closed = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        UIMgr.Ins.OpenView<SummonResult>(view => view.onOpened(hero), closeEvent: _ => closed.TrySetResult());
        return closed.Task;
    }
}
