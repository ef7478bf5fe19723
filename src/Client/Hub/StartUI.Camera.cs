using Toybox.Client;

namespace Main;

// Where the camera of the town is.
public partial class StartUI
{
    /// <summary>The camera has arrived in an area of the town: 1 the houses at home, 2 the trials.</summary>
    public void changeScene(int id)
    {
        if (StartMgr.inst.curSceneID != 3) StartMgr.inst.curSceneID = id;
    }
}
