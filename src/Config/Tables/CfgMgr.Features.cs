namespace Toybox.Config;

// When the features of the game open for a player.
public sealed partial class CfgMgr
{
    /// <summary>Whether a feature is open for the player of this game. A feature without a row is open.</summary>
    public bool CheckSystemOpen(int type) => CheckSystemOpen(type, GameContext.Current.Find<IPlayerState>()?.StageId);

    /// <param name="stageId">The player's story stage. While it is null, nothing is open that depends on a stage.</param>
    public bool CheckSystemOpen(int type, int? stageId)
    {
        // The openType is 0 for a feature that is always open, 1 for one that opens at a stage, and 2 for one that never opens.
        var row = systemCfg.getItem(type);
        return row.openType == 0 || row.openType == 1 && stageId >= row.openValue;
    }

    /// <summary>The feature that opens soonest after a stage; 0 when none does. Those that are too many stages away are never announced.</summary>
    public int FindSystemNext(int stageId)
    {
        const int TooFar = 9999;
        int next = 0, smallestDistance = TooFar;
        foreach (var row in systemCfg.cfgData)
        {
            int distance = row.openValue - stageId;
            if (row.isGuide <= 0 || row.openType != 1 || distance <= 0 || distance >= smallestDistance) continue;
            (next, smallestDistance) = (row.id, distance);
        }
        return next;
    }
}
