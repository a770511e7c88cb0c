/*
 * Chooses a line of the menu and compares the pop-up with the refusal word for word, so new
 * wording in the game needs the same change here.
 */
namespace Talveria.Tests.Client;

public sealed class PartyTogetherTests : TwoPlayers
{
    [Theory]
    [InlineData("Trade", "Two players of a practice realm cannot trade. Drop what you want to give, and Bertram can pick it up.")]
    [InlineData("Party", "Two players of a practice realm cannot form a party, but you can hunt side by side. The people of the town like to join you.")]
    public void Two_players_are_told_that_they_cannot_trade_or_form_a_party(string line, string why)
    {
        Choose(line);
        Assert.Equal(why, GameInTown.PopUp.Text);
    }
}
