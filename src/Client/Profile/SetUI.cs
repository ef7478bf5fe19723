using Toybox.Client;

namespace Main;

/// <summary>The dialog for <see cref="GameSettings"/>.</summary>
public partial class SetUI
{
    private static GameSettings Settings => GameSettings.Current;

    public override void onStart()
    {
        m_music.ValueDragged.Add(OnSetMusicValue);
        m_sound.ValueDragged.Add(OnSetSoundValue);
        m_music.TouchEnded.Add(Settings.StoreVolumes);
        m_sound.TouchEnded.Add(Settings.StoreVolumes);
        m_frame.SelectionChanged.Add(OnFrameClick);
        m_antiAliasing.SelectionChanged.Add(OnAntiAliasingClick);
        m_cdkey.onClick.Add(OnCdkeyClick);
        m_copyID.onClick.Add(OnCopyIDClick);
        m_exitGame.onClick.Add(OnExitGameClick);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: DoClose);
        Init();
    }

    public override void onClosed() => Settings.StoreVolumes();

    public void Init()
    {
        m_music.value = Settings.MusicValue;
        m_sound.value = Settings.SoundValue;
        m_frame.selected = Settings.highFrame;
        m_antiAliasing.selected = Settings.antialiasing;
    }

    /// <summary>Applies the stored settings when the game starts.</summary>
    public static void InitVoice() => Settings.Load();

    public void DoClose() => PubUtils.closeDialog(this, close);

    public void OnSetMusicValue() => Settings.MusicValue = (float)m_music.value;
    public void OnSetSoundValue() => Settings.SoundValue = (float)m_sound.value;
    public void OnFrameClick() => Settings.highFrame = m_frame.selected;
    public void OnAntiAliasingClick() => Settings.antialiasing = m_antiAliasing.selected;

    public void OnCdkeyClick()
    {
        close();
        SetCdkeyUI.Open();
    }

    public void OnCopyIDClick()
    {
        UiStage.Current.Clipboard.Text = NetworkMgr.inst.GetUserId();
        MessageUI.Ins.AddMessage("复制成功");
    }

    public void OnExitGameClick() => GameContext.Current.Get<ProgramControl>().Quit();
}
