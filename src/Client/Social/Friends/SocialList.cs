using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>An entry that the server identifies by an id.</summary>
public interface IHasId
{
    uint Id { get; }
}

/// <summary>A page of the social window: a list of entries with ids, and buttons below it. Only visible rows are created.</summary>
public abstract class SocialList<TModel> : Panel where TModel : class, IHasId
{
    /// <summary>Seconds until the page stops waiting for an answer to <see cref="AskForName"/>.</summary>
    const double TIMEOUT = 5;

    VirtualList<TModel> _scrollRect = null!;

    protected SocialList() => Grow = 1;

    public IReadOnlyList<TModel> Models => _scrollRect.Models;

    protected EmptyState EmptyText { get; private set; } = null!;

    protected abstract Element MakeRow();
    protected abstract EmptyState MakeEmpty();
    protected virtual Footer? MakeFooter() => null;

    protected virtual IEnumerable<TModel> Sort(IEnumerable<TModel> models) => models;
    protected virtual void OnChange() { }

    protected override Element Layout()
    {
        _scrollRect = new(_ => MakeRow()) { RowHeight = 54, IsStriped = true, Key = static model => model.Id };
        var page = new Column { Gap = Theme.WideGap, Children = [new Stack { Grow = 1, Children = [_scrollRect, EmptyText = MakeEmpty()] }] };
        if (MakeFooter() is { } foot) page.Add(foot);
        return page;
    }

    public TModel? Find(uint id) => Models.FirstOrDefault(model => model.Id == id);

    protected void Fill(IEnumerable<TModel> models)
    {
        _scrollRect.Fill([.. Sort(models.DistinctBy(static model => model.Id))]);
        EmptyText.Visible = Models.Count == 0;
        OnChange();
    }

    /// <summary>Adds an entry, or replaces the one with the same id.</summary>
    protected void Put(TModel model)
    {
        var isKnown = Find(model.Id) is not null;
        Fill(isKnown ? Models.Select(known => known.Id == model.Id ? model : known) : Models.Append(model));
    }

    /// <summary>Changes the entry with this id, if it exists, without sorting the list again.</summary>
    public void Update(uint id, Func<TModel, TModel> change)
    {
        for (var i = 0; i < Models.Count; i++)
            if (Models[i].Id == id) _scrollRect.Show(i, change(Models[i]));
        OnChange();
    }

    public void Remove(uint id) => Fill(Models.Where(model => model.Id != id));

    /// <summary>Asks the player for a name and sends it. The page waits for the answer.</summary>
    /// <param name="news">Other packets that count as an answer, because they change the list.</param>
    protected void AskForName(Caption title, Caption action, ushort code, params ushort[] news) =>
        UIWindow.Open<UISocialAdd>(this)?.AskFor(title, action, name =>
            Request.Send(this, ShowWaiting, OutPacket.Create(code).AddString(name), TIMEOUT, [code, .. news]));

    /// <summary>Removes a player from a list after a confirmation.</summary>
    protected void ConfirmRemoval(Caption title, Caption question, ushort code, uint id, string name) =>
        Confirm(title, QuestionAbout(question, name.ToSafeName()), T(914, "Remove"), T(915, "Keep"), () => OutPacket.Create(code).AddUInt32(id).Send());

    protected static Button RowButton(string name, Icon icon, Caption hint, Action clicked) =>
        new(icon) { Name = name, Clicked = clicked, With = [new UIToolTip(hint)] };
}
