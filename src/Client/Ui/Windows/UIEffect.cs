namespace Talveria.Client.Ui;

/// <summary>
/// Draws the eye to an element. <see cref="FLASH"/> shows once, where an amount has changed. Every other number stays: as the server's
/// picture of that number, or else as a ring.
/// </summary>
public sealed class UIEffect : Element
{
    public const int FLASH = 1;
    const double FLASH_TIME = 0.6;

    readonly Element _target;
    readonly int _number;
    readonly bool _isServed;
    Glide _strength = new(1);
    Sprite? _picture;

    UIEffect(Element target, int number, bool isServed)
    {
        _target = target;
        _number = number;
        _isServed = isServed;
        BlocksPointer = false;
        Order = Layers.Effects;
        Follow();
    }

    /// <summary>Shows an effect over an element, whatever lays that one out.</summary>
    /// <param name="isServed">The server itself named the number, so it has the picture, even if it has not announced the bundle.</param>
    public static UIEffect Show(Element target, int number, bool isServed = false) => Game.Persistent.Add(new UIEffect(target, number, isServed));

    protected override void OnCreate()
    {
        var bundle = AssetBundleID.GetUIEffectBundle(_number);
        if (_number != FLASH && (_isServed || AssetBundleManager.IsData(bundle))) AssetLoader.Load<Sprite>(bundle, $"ui_effect_{_number}", Take);
    }

    void Take(Sprite? picture)
    {
        _picture = picture;
        Redraw();
    }

    protected override void OnEnable()
    {
        if (_number != FLASH) return;
        _strength.To(this, 0, FLASH_TIME);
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

    protected override float Reach => 6;

    protected override void Draw(Painter painter)
    {
        if (_picture is not null)
        {
            painter.Sprite(_picture, Box, Color.White, keepsShape: false);
            return;
        }
        if (_number == FLASH) painter.Fill(Box, Theme.Amber.Fade(.45f * _strength.Value), Theme.Corner);
        painter.FocusRing(Box, _strength.Value);
    }
}
