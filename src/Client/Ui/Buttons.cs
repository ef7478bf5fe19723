using SkiaSharp;

namespace Main;

/// <summary>Where the title of a button stands beside its price or count.</summary>
internal static class ButtonFace
{
    private const float Low = 80;

    public static void Arrange(UiButton button, string page, UiText price)
    {
        button.CaptionPadding = page switch { "price" => new SKRect(0, 5, 0, 30), "count" => new SKRect(0, 0, 84, 0), _ => default };
        // Two lines share the face.
        button.TitleSize = page == "price" ? Math.Min(30, button.height / 3) : 0;
        price.FontSize = button.height < Low ? 22 : 26;
    }
}

/// <summary>The ordinary button. On its page "price" the cost stands below the title.</summary>
public partial class bButton
{
    public override void onStart() => m_state.Changed.Add(() => ButtonFace.Arrange(this, m_state.SelectedPage, m_price));
}

/// <summary>A tab of a bar. While it is selected its picture is larger; screens may choose another one for that.</summary>
public partial class mButton
{
    public override void onStart() => m_selectState.Changed.Add(() =>
    {
        m_selectAni.Stop();
        if (IsOnStage) (m_selectState.SelectedPage == "selected" ? m_selectAni : m_unselectAni).Play();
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

/// <summary>The large button for what a screen is about: plain, with a price, or with a count.</summary>
public partial class yButton
{
    public override void onStart() => m_typeState.Changed.Add(() => ButtonFace.Arrange(this, m_typeState.SelectedPage, m_price));
}
