namespace Toybox.Client;

/// <summary>Creates a <see cref="HeroStep"/> with the current player's items.</summary>
public static class HeroSteps
{
    extension(HeroStep)
    {
        public static HeroStep Of(HttpRoleInfo hero) => HeroStep.Of(hero, CfgMgr.inst, NetworkMgr.inst.getItemCount);

        /// <summary>The id of the first item that the player has too little of; 0 when he has enough of all.</summary>
        public static int FirstMissing(IEnumerable<(int Item, int Count)> costs) => costs.FirstMissing(NetworkMgr.inst.getItemCount);
    }
}
