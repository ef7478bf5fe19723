using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Server;

public sealed partial class Player
{
    /// <summary>Cleans up after a hero is removed: frees the gear and runes, the places in line-ups and the resonance slot.</summary>
    private void Leave(HttpRoleInfo hero)
    {
        foreach (string key in hero.equipment)
            if (Gear.Find(key) is { } piece) TakeOff(piece);
        foreach (string uid in hero.runes)
            if (Runes.Find(uid) is { } rune) (rune.heroId, rune.position) = ("", 0);
        Formations.Leave(this, hero.id);
        ResonanceModule.Leave(this, hero.id);
    }

    /// <summary>Updates everything that depends on the changes of a call: combat power, the public card and the client's notices.</summary>
    private void DeriveState()
    {
        var changed = Data.Changed().ToList();
        if (changed.Count == 0) return;
        foreach (var record in changed)
            if (record is { Removed: true, Value: HttpRoleInfo hero }) Leave(hero);
        RecalculatePower(changed);
        TaskLists.UpdateProgress(this);
        Part<Card>().Fill(this);

        // The client draws heroes with their gear, runes and shared level, so those are sent first. Removed objects come last.
        List<(Code Code, string Uid)> news = [], gone = [];
        bool resonance = false, gear = false, newGear = false;
        var items = Items.TakeChanged();
        foreach (var record in Data.Changed())
        {
            string uid = record.Name[(record.Name.IndexOf('/') + 1)..];
            bool isNew = record.StoredBytes == null;
            switch (record.Value)
            {
                case Resonance:
                    resonance = true;
                    break;
                case HttpEquipInfo:
                    gear = true;
                    newGear |= isNew;
                    break;
                case HttpRuneInfo when record.Removed:
                    gone.Add((Code.NOTIFICATION_CODE_HERO_RUNE_REMOVE, uid));
                    break;
                case HttpRuneInfo:
                    news.Insert(0, (isNew ? Code.NOTIFICATION_CODE_HERO_RUNE_CREATED : Code.NOTIFICATION_CODE_HERO_RUNE_CHANGED, uid));
                    break;
                case HttpRoleInfo when record.Removed:
                    gone.Add((Code.NOTIFICATION_CODE_HERO_REMOVED, uid));
                    break;
                case HttpRoleInfo:
                    news.Add((isNew ? Code.NOTIFICATION_CODE_HERO_CREATE : Code.NOTIFICATION_CODE_HERO_LEVEL_CHANGE, uid));
                    break;
            }
        }
        if (resonance) Notices.AddState(Code.NOTIFICATION_CODE_SYNC_CHANGE);
        if (gear) Notices.AddState(newGear ? Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CREATE : Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CHANGE);
        foreach (var (code, uid) in news.Concat(gone)) Notices.AddState(code, uid);
        if (items.Count > 0) Notices.AddItems(items);
    }
}
