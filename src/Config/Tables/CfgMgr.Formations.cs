namespace Toybox.Config;

public sealed partial class CfgMgr
{
    /// <summary>The player level from which a layout can be used; layouts count from 0.</summary>
    public int GetFormUnlockLevel(int layout) => UsefulStuff.toCfgInt(globalParCfg.getItem((int)E_GLOBALPAR.formUnlockLevel).parameter, layout, ':');
}
