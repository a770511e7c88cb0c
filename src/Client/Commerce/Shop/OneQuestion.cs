namespace Talveria.Client.Commerce;

/// <summary>The question of a window. The next one takes its place, and one that was withdrawn can't be accepted any more.</summary>
sealed class OneQuestion(Element owner)
{
    Element? _source;

    public void Ask(Caption title, Caption text, Action accept, Caption yes = default, Caption no = default, PopUpType type = PopUpType.FULL)
    {
        Withdraw();
        var source = _source = owner.Add(new Spacer(0));
        PopUp.Show(new PopUpData
        {
            TypePopUp = type, Title = title, Content = text, Accept = yes, Cancel = no, Source = source.Node,
            OnAccept = () => { if (_source == source) accept(); },
        });
    }

    public void Withdraw()
    {
        _source?.Destroy();
        _source = null;
    }
}
