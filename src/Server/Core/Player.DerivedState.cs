using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Server;

// What follows from the changes of a call, so that the modules don't have to do it.
public sealed partial class Player
{
    /// <summary>Cleans up after a hero is removed: frees the gear and runes, the places in line-ups and the resonance slot.</summary>
    private void CleanUpAfter(HttpRoleInfo hero)
    {
        foreach (string key in hero.equipment)
            if (Gear.Find(key) is { } piece) TakeOff(piece);
        foreach (string uid in hero.runes)
            if (Runes.Find(uid) is { } rune) (rune.heroId, rune.position) = ("", 0);
        Formations.RemoveHero(this, hero.id);
        ResonanceModule.RemoveHero(this, hero.id);
    }

    /// <summary>Updates everything that depends on the changes of a call: combat power, the public card and the client's notices.</summary>
    private void DeriveState()
    {
        var changed = Data.Changed().ToList();
        if (changed.Count == 0) return;
        foreach (var record in changed)
            if (record is { Removed: true, Value: HttpRoleInfo hero }) CleanUpAfter(hero);
        // In this order, because tasks and the public card use the new combat power.
        RecalculatePower(changed);
        TaskLists.UpdateProgress(this);
        Part<Card>().Update(this);
        // The steps above may have changed more records, so the notices need a new list of them.
        AddNotices(Data.Changed());
    }

    private void AddNotices(IEnumerable<Record> changed)
    {
        List<(Code Code, string Uid)> runes = [], heroes = [], removed = [];
        bool hasResonanceChanged = false, hasGearChanged = false, hasNewGear = false;
        var itemIds = Items.TakeChangedIds();
        foreach (var record in changed)
        {
            string uid = record.Key;
            bool isNew = record.StoredBytes == null;
            switch (record.Value)
            {
                case Resonance:
                    hasResonanceChanged = true;
                    break;
                case HttpEquipInfo:
                    hasGearChanged = true;
                    hasNewGear |= isNew;
                    break;
                case HttpRuneInfo when record.Removed:
                    removed.Add((Code.NOTIFICATION_CODE_HERO_RUNE_REMOVE, uid));
                    break;
                case HttpRuneInfo:
                    // The client adds new runes to its list in this order: the newest first.
                    runes.Insert(0, (isNew ? Code.NOTIFICATION_CODE_HERO_RUNE_CREATED : Code.NOTIFICATION_CODE_HERO_RUNE_CHANGED, uid));
                    break;
                case HttpRoleInfo when record.Removed:
                    removed.Add((Code.NOTIFICATION_CODE_HERO_REMOVED, uid));
                    break;
                case HttpRoleInfo:
                    heroes.Add((isNew ? Code.NOTIFICATION_CODE_HERO_CREATE : Code.NOTIFICATION_CODE_HERO_LEVEL_CHANGE, uid));
                    break;
            }
        }

        // The client draws heroes with their gear, runes and shared level, so those are sent first. Removed objects come last, when no hero
        // refers to them any more.
        if (hasResonanceChanged) Notices.AddState(Code.NOTIFICATION_CODE_SYNC_CHANGE);
        if (hasGearChanged)
            Notices.AddState(hasNewGear ? Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CREATE : Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CHANGE);
        foreach (var (code, uid) in runes.Concat(heroes).Concat(removed)) Notices.AddState(code, uid);
        if (itemIds.Count > 0) Notices.AddItems(itemIds);
    }
}
