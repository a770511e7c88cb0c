namespace Talveria.Client.Ui;

/// <summary>
/// Highlights an element. <see cref="FLASH"/> is short, for an amount that has changed. Every other number stays until it is removed: as
/// the server's image with that number, or else as a ring.
/// </summary>
public sealed class UIEffect : Element
{
    public const int FLASH = 1;
    const double FLASH_TIME = 0.6;

    readonly Element _target;
    readonly int _number;
    readonly bool _isRequested;
    AnimatedFloat _strength = new(1);
    Sprite? _image;

    UIEffect(Element target, int number, bool isRequested)
    {
        _target = target;
        _number = number;
        _isRequested = isRequested;
        BlocksPointer = false;
        Order = Layers.Effects;
        Follow();
    }

    /// <summary>Shows an effect over an element, outside its layout.</summary>
    /// <param name="isRequested">The server requested this effect, so its image is loaded even if the bundle is not listed.</param>
    public static UIEffect Show(Element target, int number, bool isRequested = false) => Game.Persistent.Add(new UIEffect(target, number, isRequested));

    protected override void OnCreate()
    {
        var bundle = AssetBundleID.GetUIEffectBundle(_number);
        if (_number != FLASH && (_isRequested || AssetBundleManager.IsData(bundle))) AssetLoader.Load<Sprite>(bundle, $"ui_effect_{_number}", Take);
    }

    void Take(Sprite? image)
    {
        _image = image;
        Redraw();
    }

    protected override void OnEnable()
    {
        if (_number != FLASH) return;
        _strength.AnimateTo(this, 0, FLASH_TIME);
        Later(FLASH_TIME, Node.Destroy);
    }

    protected override void OnLateUpdate()
    {
        if (_target.IsDestroyed) Node.Destroy();
        else Follow();
    }

    void Follow()
    {
        var box = _target.ScreenBox;
        Alpha = _target.IsOn ? 1 : 0;
        Size = (box.Width / Screen.Scale, box.Height / Screen.Scale);
        Place = Place.At(box.Left / Screen.Scale, box.Top / Screen.Scale);
    }

    protected override float DrawOverflow => 6;

    protected override void Draw(Painter painter)
    {
        if (_image is not null)
        {
            painter.Sprite(_image, Box, Color.White, keepsShape: false);
            return;
        }
        if (_number == FLASH) painter.Fill(Box, Theme.Amber.Fade(.45f * _strength.Value), Theme.Corner);
        painter.FocusRing(Box, _strength.Value);
    }
}
