using SkiaSharp;

namespace Main;

/// <summary>The ordinary button. On its page "price" the cost stands below the title.</summary>
public partial class bButton
{
    public override void onStart() => m_state.onChanged.Add(() => captionPad = m_state.selectedPage == "price" ? new SKRect(0, 0, 0, 32) : default);
}

/// <summary>A tab of a bar. While it is selected its picture is larger; screens may choose another one for that.</summary>
public partial class mButton
{
    public override string icon
    {
        get => base.icon;
        set
        {
            base.icon = value;
            m_iconselect?.url = value;
        }
    }
}

/// <summary>The large button for what a screen is about: plain, with a price, or with a count.</summary>
public partial class yButton
{
    public override void onStart() => m_typeState.onChanged.Add(() => captionPad = m_typeState.selectedPage switch
    {
        "price" => new SKRect(0, 0, 0, 32),
        "count" => new SKRect(0, 0, 84, 0),
        _ => default,
    });
}
