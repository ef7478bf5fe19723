using SkiaSharp;

namespace Main;

/// <summary>Places the title of a button beside its price or count.</summary>
internal static class ButtonFace
{
    private const float LowButtonHeight = 80;

    public static void Arrange(UiButton button, string page, UiText price)
    {
        // Left, top, right, bottom: room for the price below the title, or for the count on its right.
        button.CaptionPadding = page switch { "price" => new SKRect(0, 5, 0, 30), "count" => new SKRect(0, 0, 84, 0), _ => default };
        // A title with a price below it has less height. 0 means the font size of the button's style.
        button.TitleSize = page == "price" ? Math.Min(30, button.height / 3) : 0;
        price.FontSize = button.height < LowButtonHeight ? 22 : 26;
    }
}

/// <summary>The ordinary button. On its page "price" the cost stands below the title.</summary>
public partial class bButton
{
    public override void onStart() => m_state.Changed.Add(() => ButtonFace.Arrange(this, m_state.SelectedPage, m_price));
}

/// <summary>A tab. While selected, its picture is larger; a screen can set a different picture for that.</summary>
public partial class mButton
{
    public override void onStart() => m_selectState.Changed.Add(() =>
    {
        m_selectAni.Stop();
        // The pages already look different. The animations are only for a change that the player sees.
        if (!IsOnStage) return;
        if (m_selectState.SelectedPage == "selected") m_selectAni.Play();
        else m_unselectAni.Play();
    });

    public override string icon
    {
        get => base.icon;
        set
        {
            base.icon = value;
            m_iconselect?.Url = value;
        }
    }
}

/// <summary>The large button for the main action of a screen: plain, with a price, or with a count.</summary>
public partial class yButton
{
    public override void onStart() => m_typeState.Changed.Add(() => ButtonFace.Arrange(this, m_typeState.SelectedPage, m_price));
}
