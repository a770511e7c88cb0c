/*
 * Darkens the gameplay scene and shows a window while a Reconnect object, created in Cover, works
 * on the lost connection. The panel reacts to three events of that object: the loss clears units
 * from the world, opening and closing switch the cover together with the input, and the entry is
 * passed on to UserManager. In the other direction, the button calls the object's Cancel.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>Covers the world during a reconnect.</summary>
public sealed class UIReconnect(Reconnect reconnect) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIReconnect Cover()
    {
        // Passes a function instead of the ID itself, so the ID is read when the reconnect asks
        // for it, not when the scene is built.
        var reconnect = new Reconnect(static () => UserManager.ID);
        return new(reconnect) { Order = Layers.PopUps, With = [reconnect] };
    }

    Canvas _window = null!;
    Button _cancelButton = null!;

    protected override Element Layout() => _window = new Canvas
    {
        Visible = false,
        Children =
        [
            new Plate { Fill = Theme.Void.Fade(.5f), Corner = 0, Place = Place.Fill() },
            new WindowFrame(T("Connection lost"))
            {
                Width = 396,
                Place = Place.On(Corner.Centre),
                Children =
                [
                    new Column
                    {
                        Gap = 18,
                        AlignChildren = Align.Centre,
                        Children =
                        [
                            new Spinner(),
                            new Label(T("We are bringing you back to where you were.")) { TextAlign = Align.Centre },
                            _cancelButton = new Button(T("Back to the login")) { Large = true, Clicked = reconnect.Cancel },
                        ],
                    },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(reconnect.OnLost, static () => ViewportManager.RemoveAllUnits(me: false));
        // Cover and input must change together: if the closing branch did not enable input again,
        // the player would be back in a world that ignores it.
        Listen(reconnect.OnOpen, isOpen =>
        {
            _window.Visible = isOpen;
            if (isOpen) UIManager.Instance?.DisableInput();
            else UIManager.Instance?.EnableInput();
        });
        Listen(reconnect.OnEnter, UserManager.ReturnToWorld);
    }
}
