/*
 * Holds the conversations of the realm's people as a table of pages and shows them to players.
 * add_voices gives each person who has pages the first of them as his opening page. A link on a
 * page comes back as a command such as "talk soup", and the handler looks for the page with that
 * name among those of the player's target. No state of a conversation is kept: the links and the
 * target carry all that is needed to find the next page.
 */
#include <algorithm>

#include "realm/world.h"

namespace kv::realm {
namespace {

// A line that the player can click, and the command that it sends. The command need not lead to
// another page: "goto 2" is taken up by the towns, and the handler here passes over it.
struct Link {
    // Both are put into the page as they stand. A double quote in the command would end the
    // attribute that it is written into, and the link would break.
    const char *text, *command;
};
// One screen of a conversation. Among the rows of one person the order matters for the first
// alone; the others are found by name. Rows of different people don't affect each other.
struct Page {
    int npc;           // who says it; his first page opens the conversation
    // It has to be unique among the pages of one person only, since the handler compares the
    // number, too. If one person had the same name twice, both pages would be shown, one after the
    // other, because the search doesn't stop at a match.
    const char* name;  // "talk NAME" leads to it
    // Goes into the page unescaped, so line breaks and colours can be written as tags. The outer
    // tags of the document are added by html_of and don't belong here.
    const char* text;
    std::vector<Link> links;
};

// A "talk" link must name a page of the same person, or a click on it shows nothing. For 30021 the
// row "inn" comes first and so opens the conversation; its link "talk soup" leads to the second
// row, and that one leads back with "talk inn". Neighbouring pieces of text are joined without a
// gap, so the space between two words has to stand inside one of the quotes.
const std::vector<Page> PAGES{
    // Marla, the innkeeper
    {30021,
     "inn",
     "Sit down, traveller. The road can wait, the soup cannot.<br><br>You have the look of "
     "somebody "
     "who came by ship and hasn't stopped swaying.",
     {{"What is there to eat?", "talk soup"},
      {"Who should I know in the village?", "talk people"}}},
    {30021,
     "soup",
     "Fish soup. On feast days: fish soup with a second fish.<br><br>The bread is from this "
     "morning. "
     "<font color=LEVEL>Which morning</font> is between me and the baker.",
     {{"A bowl, please", "board soup"}, {"Let us talk of something else", "talk inn"}}},
    {30021,
     "people",
     "Radomir keeps the light and counts the steps wrong. Vesnusha lends horses, if the horse "
     "agrees. Tikhon's ferry goes to the town across the hills: don't ask him how.<br><br>Olkh "
     "sells more than amber, Zhdana keeps what you can't carry, and Gordey turns things into other "
     "things. Sigrun, by those two who never stop fighting, teaches whoever can stand "
     "straight. Sunniva has a wolf too many and lends him to anyone.<br><br>And if Undina offers "
     "you tea, ask what was in the cup before.",
     {{"Let us talk of something else", "talk inn"}}},

    // Osric, the watchman
    {30028,
     "watch",
     "All is quiet. I say so every hour, and so far nobody has dared to contradict me.",
     {{"What happens when it isn't quiet?", "talk alarm"},
      {"Who holds the castle on the hill, and who wants it?", "siege 3"},
      {"Is there a castle that nobody wants?", "siege 8"},
      {"Where do the roads lead?", "talk roads"}}},
    {30028,
     "alarm",
     "Then I ring the bell. The bell has no tongue at present, so I would have to shout "
     "\"bell\".<br><br>It has worked twice.",
     {{"And where do the roads lead?", "talk roads"}}},
    {30028,
     "roads",
     "West, over the bridge: fields, then boglings. North: the gate, and behind it whatever the "
     "gate "
     "is for. South: the pier. East: up.",
     {{"What happens when it isn't quiet?", "talk alarm"}}},

    // Radomir, the lighthouse keeper
    {30000,
     "light",
     "Quietly. The lamp has only just fallen into its rhythm.<br><br>Three nights I haven't slept. "
     "There is oil for one more, and the sea knows it.",
     {{"How many steps are there?", "talk steps"}, {"Where can one get oil?", "talk oil"}}},
    {30000,
     "steps",
     "One hundred. People who say two hundred are counting the way down as well.",
     {{"Where can one get oil?", "talk oil"}}},
    {30000,
     "oil",
     "Undina the herbalist presses it, from everything that did not run away. She lives by the "
     "square. Follow your nose, then stop trusting it.",
     {{"How many steps are there?", "talk steps"}}},

    // Vesnusha, the smith
    {30001,
     "forge",
     "Mind the sparks. They bite newcomers first.<br><br>I shoe every horse between here and the "
     "hills, and some owners never come back for theirs. Take one, if you can stay on it.",
     {{"Does it have a name?", "talk horse"}}},
    {30001, "horse", "Thunder. It is what he is afraid of.", {{"Back to business", "talk forge"}}},

    // Mirta, the harbour master
    {30003,
     "harbour",
     "Name, ship, cargo, reason for visiting. No? Then you are a passenger, and passengers are "
     "weather: they come in and I write them down.",
     {{"What ails the harbour bell?", "talk bell"},
      {"When does the next ship sail?", "talk ship"}}},
    {30003,
     "bell",
     "It keeps losing its tongue. I suspect crabs. They deny it, which is exactly what a crab "
     "would "
     "do.",
     {{"When does the next ship sail?", "talk ship"}}},
    {30003,
     "ship",
     "When the wind turns, the captain wakes and the cook is found. Two of the three have never "
     "happened on one day.",
     {{"What ails the harbour bell?", "talk bell"}}},

    // Tikhon, the ferryman, and Wenna, the innkeeper at the other end
    {30006,
     "ferry",
     "I take people across for as long as the bay agrees. Today it only grumbles.<br><br>Sit in "
     "the "
     "middle, hold on to nothing that moves, and don't thank the water.",
     {{"Take me to the town at the ford", "goto 2"}, {"What does it cost?", "talk fare"}}},
    {30006,
     "fare",
     "Nothing. The bay takes what it wants, usually hats.",
     {{"Take me to the town at the ford", "goto 2"}, {"I have a hat to lose", "talk ferry"}}},
    {30045,
     "ford",
     "You came with Tikhon: wet feet. Come in, there is a basket of other people's socks.<br><br>"
     "Mind the "
     "third stone of the ford. It moves.",
     {{"I want to go back to the village", "goto 1"}, {"Why does the stone move?", "talk stone"}}},
    {30045,
     "stone",
     "We have never asked. It is an old stone, and it was here first.",
     {{"I want to go back to the village", "goto 1"}}},

    // Ottoline, the gardener, Bram, the miller, and Aldo, the watchman at the ford
    {30069,
     "apples",
     "Red ones are sweet, green ones are honest, and the ones at the back are for the hens.<br><br>"
     "I would sell you some, but they are counted, and the hens can count.",
     {{"Why would hens count apples?", "talk hens"}}},
    {30069,
     "hens",
     "Somebody taught them. Bram says that it wasn't him, and he says it every morning.",
     {{"I shall ask Bram", "talk apples"}}},
    {30062,
     "mill",
     "The mill stands on the other side of the hills, and the wind comes on Thursdays. So I stand "
     "here and look like flour.",
     {{"Did you teach the hens to count?", "talk counting"}}},
    {30062,
     "counting",
     "Only to nine. The rest they picked up by themselves.",
     {{"And where is the mill?", "talk mill"}}},
    {30066,
     "patrol",
     "Up to the last stall, back to the first, and nobody has stolen the road yet.<br><br>In the "
     "village they have a wall for that. We have me.",
     {{"What is there to see here?", "talk sights"}}},
    {30066,
     "sights",
     "Ilse dresses people, Jorn sells what mends them, and Hilke has fish for wolves. Wenna's inn "
     "has beds. Don't take the one by the window: it is mine.",
     {{"And nobody steals the road?", "talk patrol"}}},

    // Undina, the herbalist
    {30007,
     "herbs",
     "Don't touch the green jar. Don't touch the other green jar either.<br><br>You look healthy. "
     "That is good: most things I have turn people some other colour.",
     {{"Something against wounds?", "talk wounds"}, {"What is in the green jars?", "talk jars"}}},
    {30007,
     "wounds",
     "Yarrow, honey, and not standing where the troll is looking. The third is free and works "
     "best.",
     {{"What do you sell, then?", "shop buy"}, {"What is in the green jars?", "talk jars"}}},
    {30007,
     "jars",
     "In one, pickled gherkins. In the other, something that thinks it is.",
     {{"Something against wounds?", "talk wounds"}}},

    // Kornei, the lamplighter, and Lada, the guard
    {30008,
     "lamps",
     "Walk with me, I cannot stop: the dark doesn't either.<br><br>Each night a lantern goes out "
     "in "
     "Crook Street, one house closer to the square.",
     {{"What puts them out?", "talk dark"}}},
    {30008,
     "dark",
     "Not the wind. The wind says sorry.",
     {{"I shall keep my eyes open", "talk lamps"}}},
    {30009,
     "verge",
     "Halt. Good. Most people don't, and then I have to run in this.<br><br>Behind me the maps "
     "end. "
     "Have you business there, or only courage?",
     {{"What lies beyond the maps?", "talk beyond"}}},
    {30009,
     "beyond",
     "Those who know don't come back to say, and those who come back don't know. Take a warm "
     "cloak.",
     {{"I shall think about it", "talk verge"}}},
};

// Builds the same form for opening pages and for those reached by a link, so a change here shows
// in both. The commands in the table leave out the "bypass -h" that is put before them here, and
// the handlers compare without it as well.
std::string html_of(const Page& page) {
    // The first piece has to be a std::string, because two plain character pointers can't be
    // added.
    std::string html = std::string("<html><body>") + page.text + "<br>";
    // Each link begins with a line break of its own. Together with the break after the text, this
    // leaves an empty line above the first link and none between the links.
    for (const auto& [text, command] : page.links)
        html += std::string("<br><a action=\"bypass -h ") + command + "\">" + text + "</a>";
    return html + "</body></html>";
}

}  // namespace

// What people say to those who talk to them. Those who trade have pages of their own.
void add_voices(Scene& scene) {
    // Taken by reference, so the page is set on the person in the scene and not on a copy.
    // Somebody who is added to the scene later gets no opening page from here.
    for (Person& person : scene.people) {
        // Finds the first row with this number, which is why a person's opening page must stand
        // above his others.
        const auto first = std::ranges::find(PAGES, person.npc_id, &Page::npc);
        // Whoever has no row keeps the page that his own feature gave him, as the teacher does.
        // For somebody who has both, the row wins if his feature was added earlier.
        if (first != PAGES.end()) person.page = html_of(*first);
    }
    // Called for the commands of other features, too; those match no row and pass without an
    // answer.
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& request) {
        // The target is looked up at each click and may have changed since the page was opened.
        // "talk soup" is answered while 30021 is the target; with 30028 as the target no row fits
        // both number and name, and nothing is shown. Without a target that can be found, no row
        // matches either.
        const Actor* speaker = world.find(player.target);
        for (const Page& page : PAGES)
            if (speaker && speaker->person.npc_id == page.npc &&
                request.command == std::string("talk ") + page.name)
                world.show_page(player, *speaker, html_of(page));
    });
}

}  // namespace kv::realm
