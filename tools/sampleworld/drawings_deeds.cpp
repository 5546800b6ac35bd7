/*
 * Holds two tables of pictures as text: parts to be put into other pictures, and the icons of
 * skills and actions that use many of them. A layer such as &hound is only a name at this point;
 * nothing here looks it up, so the order of the tables does not matter, and a misspelt name still
 * compiles. Names may also lead to another deed, as &skill_craft does. A change to a part
 * therefore shows in every picture that names it, and its place on the sheet has to suit them all.
 * The extern declarations in the header give both const tables their outside linkage.
 */
#include "sampleworld/drawings.h"

namespace kv::sample {

// Parts have no ground and name no other parts. They are placed to fit their partners: the cork
// ends at y 10 and the vial begins at y 9, both from x 19 to 29, so they overlap by one. The
// sitter's hips are at y 25, level with the seat in action_sit. The arrow of "up" keeps to x 27 to
// 45 and y 4 to 25, the upper right corner. The hilt's last circle reaches 48 + 3.2 = 51.2, beyond
// the sheet of 48 but within the 7 that a drawing turned by @ may stand out.
const std::vector<Drawing> PART_DRAWINGS{
    {"hilt", "gold M13 33 H35 V37 H13 Z; leather M21.5 37 H26.5 V46 H21.5 Z; gold o24 48 3.2"},
    {"vial", "glass M19 9 H29 V22 L34 37 C34 43 14 43 14 37 L19 22 Z"},
    {"flask", "glass M18 9 H30 V17 C43 23 41 43 24 43 C7 43 5 23 18 17 Z"},
    {"bottle", "glass M17 9 H31 V14 L38 20 V39 C38 44 10 44 10 39 V20 L17 14 Z"},
    {"cork", "wood M19 3 H29 V10 H19 Z"},
    {"gold_cork", "gold M17 9 H31 V14 H17 Z; gold o24 5 3.6"},
    {"heart",
     "white M24 38 C16 33 16 26 20.5 26 C23 26 24 28 24 29 C24 28 25 26 27.5 26 C32 26 32 33 24 38 "
     "Z"},
    {"paw",
     "fur M33 31 C38 31 43 37 40 41 C38 44 36 42 33 42 C30 42 28 44 26 41 C23 37 28 31 33 31 Z; "
     "fur o23.5 31 3.3; fur o29 25 3.3; fur o37 25 3.3; fur o43 31 3.3"},
    {"crossed", "~steel M14 34 L33 13 M34 34 L15 13; ~gold M13 27 L21 35 M35 27 L27 35"},
    {"scroll", "paper M11 8 H37 V40 H11 Z; paper M7 5 H41 V12 H7 Z; paper M7 36 H41 V43 H7 Z"},
    {"sack",
     "bone M15 14 H33 C44 28 42 43 24 43 C6 43 4 28 15 14 Z; bone M15 6 H33 L31 14 H17 Z; ~leather "
     "M16 14 H32"},
    {"up", "amber M36 4 L45 15 H39.5 V25 H32.5 V15 H27 Z"},
    {"sitter", "skin o22 8 4.6; ~red M22 15 L21 25 H12 L10 37"},
    {"bust", "skin o20 16 8.5; blue M4 42 C4 24 36 24 36 42 Z"},
    {"hand",
     "skin M14 44 V30 L6 21 C5 16 9 16 12 19 L15 22 V10 C15 6 20 6 20 10 V7 C20 3 26 3 26 7 V9 C26 "
     "5 32 6 32 10 V14 C32 11 37 11 37 15 V33 C37 39 34 44 34 44 Z; -ink M20 11 V21; -ink M26 9 "
     "V21; -ink M32 14 V22"},
    {"face", "amber o24 24 19; dark o17 19 2.6; dark o31 19 2.6"},
    {"hound",
     "fur M9 5 L17 13 H31 L39 5 V24 L30 38 H18 L9 24 Z; dark o18 21 2.4; dark o30 21 2.4; dark M20 "
     "30 H28 L24 35 Z"},
    {"ghost",
     "violet M8 24 C8 1 40 1 40 24 V43 L35 38 L29 43 L24 38 L19 43 L13 38 L8 43 Z; glow o18 21 "
     "3.4; glow o30 21 3.4"},
};

// Each deed starts with its ground: ^deed for all the actions, and one of the others for the rest.
// Badges come after the figure so that they lie over it: in action_petfollow the green arrow
// covers the hound's lower right. The follow, attack, stop and go badges are the same text for
// pets and summons, as are those of action_petrevert and action_unsummon, so change them in pairs.
// The ellipse in skill_summon uses relative steps: from 24 32 it moves to 6 36, then two half arcs
// go to 42 36 and back, which closes it without a gap.
const std::vector<Drawing> DEED_DRAWINGS{
    {"skill_strike",
     "^fight; steel M42 5 L39 19 L22 33 L15 26 L29 9 Z; ~gold M11 24 L24 37; ~leather M16 32 L8 "
     "40; -white M37 10 L21 27; white M5 14 C14 8 24 8 30 12 C21 11 13 13 5 14 Z; white M44 26 C41 "
     "35 34 42 26 44 C33 39 38 33 44 26 Z"},
    {"skill_volley",
     "^fight; ~wood M7 41 L31 17 M5 27 L21 11 M21 43 L37 27; steel M40 8 L36 22 L26 12 Z; steel "
     "M29 3 L26 15 L17 6 Z; steel M45 19 L42 31 L33 22 Z"},
    {"skill_flame",
     "^fight; fire M25 3 C28 13 39 17 39 29 C39 39 32 45 24 45 C16 45 9 39 9 30 C9 23 14 20 15 13 "
     "C19 15 20 18 20 21 C24 17 26 10 25 3 Z; glow M24 24 C26 29 31 31 31 36 C31 41 28 43 24 43 "
     "C20 43 17 41 17 36 C17 31 22 30 24 24 Z"},
    {"skill_frost",
     "^fight; ~ice M24 4 V44 M7 14 L41 34 M7 34 L41 14; ~ice M18 7 L24 13 L30 7 M18 41 L24 35 L30 "
     "41 M6 22 L13 17 L12 9 M42 22 L35 17 L36 9 M6 26 L13 31 L12 39 M42 26 L35 31 L36 39"},
    {"skill_storm",
     "^fight; snow M13 24 C4 24 4 13 13 13 C14 4 30 3 32 11 C43 9 45 24 35 24 Z; amber M25 20 L13 "
     "34 H21 L17 45 L33 30 H25 L30 20 Z; -white M37 30 L34 37; -white M12 29 L9 35"},
    {"skill_mend",
     "^heal; red M24 43 C5 30 4 8 15 8 C20 8 23 12 24 15 C25 12 28 8 33 8 C44 8 43 30 24 43 Z; "
     "white M21 16 H27 V21 H32 V27 H27 V32 H21 V27 H16 V21 H21 Z"},
    {"skill_blessing",
     "^heal; blue M22 4 C33 18 38 26 37 32 C35 45 9 45 7 32 C6 26 11 18 22 4 Z; -white M14 30 C14 "
     "26 16 22 18 19; white M33 4 H38 V9 H43 V14 H38 V19 H33 V14 H28 V9 H33 Z"},
    {"skill_song",
     "^boost; #gold M14 38 C6 28 12 18 9 6 M34 38 C42 28 36 18 39 6; ~gold M11 12 H37; -white M19 "
     "13 V37; -white M24 13 V37; -white M29 13 V37; gold M11 36 H37 L34 44 H14 Z"},
    {"skill_dance",
     "^boost; skin o28 8 4.6; ~pink M27 15 C25 20 24 22 24 27 M27 16 L14 10 M27 17 L39 20; red M22 "
     "21 C30 20 31 28 38 33 C30 37 16 37 9 32 C16 31 19 27 22 21 Z; ~skin M22 36 L20 44 M30 35 L39 "
     "42"},
    {"skill_ward",
     "^guard; steel M24 4 L40 10 V23 C40 34 32 41 24 45 C16 41 8 34 8 23 V10 Z; blue M24 10 L34 14 "
     "V24 C34 31 29 36 24 39 C19 36 14 31 14 24 V14 Z; white M24 14 L27 22 L33 24 L27 27 L24 35 "
     "L21 27 L15 24 L21 22 Z"},
    {"skill_curse",
     "^hinder; bone M3 24 C12 10 36 10 45 24 C36 38 12 38 3 24 Z; violet o24 24 9.5; dark M24 15 "
     "C28 20 28 28 24 33 C20 28 20 20 24 15 Z; ~dark M9 9 L14 13 M39 9 L34 13 M24 4 V9"},
    {"skill_sleep",
     "^hinder; amber M24 5 A19 19 0 1 0 43 30 A16 16 0 0 1 24 5 Z; ~snow M29 8 H36 L29 16 H36 M39 "
     "17 H44 L39 23 H44"},
    {"skill_root",
     "^hinder; leather M17 4 H30 V24 L41 30 V37 H17 Z; ~green M5 42 C12 38 8 31 16 29 C24 27 25 33 "
     "33 29 C40 26 41 21 43 22 M12 20 C17 24 24 23 34 15 M7 44 C20 38 32 47 43 41; green M35 16 "
     "C34 9 40 8 43 9 C43 15 40 17 35 16 Z; green M13 21 C6 21 6 15 7 13 C12 13 14 16 13 21 Z"},
    {"skill_dash",
     "^boost; leather M19 8 H32 V26 L44 31 V39 H19 Z; gold M18 38 H45 V42 H18 Z; snow M22 24 C14 "
     "26 7 22 3 12 C10 15 15 13 21 12 Z; -iron M6 16 C11 20 16 21 21 19; ~white M4 30 H13 M7 37 "
     "H14"},
    {"skill_roar",
     "^hinder; bone M6 20 C18 22 26 17 33 5 C42 14 43 31 37 42 C30 32 18 28 7 29 Z; gold M33 5 C42 "
     "14 43 31 37 42 C32 34 30 14 33 5 Z; leather M16 21 H21 V29 L16 28.5 Z; ~white M8 8 L13 13 "
     "M19 4 L21 10 M8 41 L13 36"},
    {"skill_summon",
     "^boost; ~violet M24 32 m-18 4 a18 7 0 1 0 36 0 a18 7 0 1 0 -36 0; iron M12 37 V19 L9 6 L17 "
     "12 H31 L39 6 L36 19 V37 C32 41 16 41 12 37 Z; glow o18 21 2.6; glow o30 21 2.6; dark M20 29 "
     "H28 L24 34 Z"},
    {"skill_stance",
     "^guard; ~steel M36 3 V32; ~gold M30 25 H42; wood M5 10 H31 V33 L18 44 L5 33 Z; gold M15 10.5 "
     "H21 V42 L18 44 L15 42 Z; gold M5.5 20 H30.5 V26 H5.5 Z"},
    {"skill_focus",
     "^boost; snow o24 24 18; red o24 24 12.5; snow o24 24 7; red o24 24 2.6; ~dark M24 2 V9 M24 "
     "39 V46 M2 24 H9 M39 24 H46"},
    {"skill_mastery",
     "^own; steel M12 4 L18 11 V29 H6 V11 Z; -iron M12 10 V28; gold M3 29 H21 V33 H3 Z; leather "
     "M9.5 33 H14.5 V42 H9.5 Z; gold o12 43 2.6; &up"},
    {"skill_hide",
     "^own; leather M8 13 L15 11 C17 16 23 16 25 11 L32 13 L37 24 L31 27 V44 H9 V27 L3 24 Z; -bone "
     "M12 25 L20 33 L28 25; -bone M12 33 L20 41 L28 33; &up"},
    {"skill_vigour",
     "^own; red M20 44 C2 32 3 14 12 14 C17 14 19 18 20 20 C21 18 23 14 28 14 C37 14 38 32 20 44 "
     "Z; -white M10 25 C9 21 11 18 13 18; &up"},
    {"skill_clarity",
     "^own; blue M18 10 C26 21 32 27 31 33 C29 45 7 45 5 33 C4 27 10 21 18 10 Z; -white M11 33 C11 "
     "29 13 26 15 23; &up"},
    {"skill_luck",
     "^own; green M24 24 C12 22 10 8 17 6 C21 5 24 9 24 12 C24 9 27 5 31 6 C38 8 36 22 24 24 Z; "
     "green M24 24 C22 36 8 38 6 31 C5 27 9 24 12 24 C9 24 5 21 6 17 Z; green M24 24 C26 36 40 38 "
     "42 31 C43 27 39 24 36 24 C39 24 43 21 42 17 Z; ~green M24 25 C24 33 25 39 29 44"},
    {"skill_craft",
     "^own; iron M6 25 H42 C41 32 33 32 31 32 L32 37 L37 43 H13 L18 37 V32 C11 32 7 29 6 25 Z; "
     "~wood M23 19 L39 5; dark M13 8 L22 3 L30 15 L21 20 Z"},
    {"skill_memory",
     "^own; ~wood M24 6 V45; amber M9 8 H34 L42 13.5 L34 19 H9 Z; green M39 22 H16 L7 27.5 L16 33 "
     "H39 Z"},
    {"crystallization",
     "^own; blue M17 21 H36 L43 29 L27 45 L10 29 Z; -white M10 29 H43 M17 21 L21 29 L27 44 L32 29 "
     "L36 21; ~wood M5 22 L21 6; iron M14 3 L20 1 L29 10 L26 15 Z"},
    {"fishing",
     "^own; ~wood M4 42 L34 5; -white M34 5 V24; blue M22 33 C27 24 37 24 41 31 L46 26 V41 L41 36 "
     "C36 42 26 41 22 33 Z; dark o28 32 1.6"},
    {"pumping",
     "^own; ~wood M5 43 C18 36 29 25 31 6; -white M31 6 L40 44; amber M15 3 L23 13 H18 V24 H12 V13 "
     "H7 Z"},
    {"reeling",
     "^own; steel o22 24 17; dark o22 24 10; steel o22 24 3.6; ~wood M22 24 L39 36; red o40 37 "
     "4.6; -white M22 7 H45"},
    {"action_attack", "^deed; &sword"},
    {"action_sit", "^deed; ~wood M10 25 H34 M13 25 V43 M31 25 V43 M33 25 V6; &sitter"},
    {"action_walk",
     "^deed; skin o26 8 4.6; ~red M25 15 L22 27; ~blue M22 27 L30 33 L32 43 M22 27 L18 35 L9 40; "
     "~skin M25 16 L34 22 M24 16 L15 23"},
    {"action_trade",
     "^deed; gold M5 15 H29 V8 L43 19 L29 30 V23 H5 Z; blue M43 33 H19 V26 L5 36 L19 46 V40 H43 Z"},
    {"action_targetnext",
     "^deed; ~red M24 11 A13 13 0 1 0 24.1 11 M24 3 V17 M24 31 V45 M3 24 H17 M31 24 H45"},
    {"action_pickup",
     "^deed; gold M18 5 H30 V19 H38 L24 33 L10 19 H18 Z; ~steel M8 33 V42 H40 V33"},
    {"action_assist",
     "^deed; &bust; ~red M36 24 A9 9 0 1 0 36.1 24 M36 20 V29 M36 37 V46 M23 33 H32 M40 33 H47"},
    {"action_vendor",
     "^deed; wood M9 22 H39 V43 H9 Z; dark M14 28 H34 V37 H14 Z; red M5 9 H15 V22 C12 25 7 25 5 21 "
     "Z; snow M15 9 H24 V22 C21 25 17 25 15 22 Z; red M24 9 H33 V22 C31 25 27 25 24 22 Z; snow M33 "
     "9 H43 V21 C41 25 36 25 33 22 Z; gold o24 33 3.4"},
    {"action_buy", "^deed; &sack; gold M24 20 L27 27 L34 30 L27 33 L24 40 L21 33 L14 30 L21 27 Z"},
    {"action_dwarvenmanufacture", "^deed; &skill_craft"},
    {"action_mount",
     "^deed; ~iron M13 8 C3 34 14 42 24 42 C34 42 45 34 35 8; gold M8 5 H18 V11 H8 Z; gold M30 5 "
     "H40 V11 H30 Z; -ink M13 25 L16 24; -ink M35 25 L32 24; -ink M24 40 V44"},
    {"action_evaluate",
     "^deed; skin M6 21 H16 V42 H6 Z; skin M16 22 L25 5 C31 5 31 12 28 19 H40 C44 20 43 25 40 26 "
     "C43 28 42 32 39 32 C41 35 39 38 36 38 C37 41 35 43 32 43 H16 Z"},
    {"action_packagesale",
     "^deed; wood M6 15 L24 7 L42 15 V36 L24 45 L6 36 Z; -ink M6.5 15.5 L24 24 L41.5 15.5; -ink "
     "M24 24 V44; gold M14 11 L32 20 V28 L28 26 V22 L10 13.5 Z"},
    {"action_invite", "^deed; &bust; green M35 6 H41 V12 H47 V18 H41 V24 H35 V18 H29 V12 H35 Z"},
    {"action_leave",
     "^deed; wood M7 5 H28 V43 H7 Z; dark M12 9 H28 V39 H12 Z; amber M20 20 H33 V13 L45 24 L33 35 "
     "V28 H20 Z"},
    {"action_dismiss", "^deed; &bust; red M29 12 H47 V18 H29 Z"},
    {"action_partymatch", "^deed; &bust; ~gold M40 41 L46 46; glass o34 34 8.5"},
    {"action_changepartyleader",
     "^deed; &bust; gold M27 20 L25 6 L31 12 L36 4 L41 12 L47 6 L45 20 Z"},
    {"action_channelinvite",
     "^deed; red o11 17 5.6; red M2 36 C2 22 20 22 20 36 Z; green o37 17 5.6; green M28 36 C28 22 "
     "46 22 46 36 Z; skin o24 15 7; blue M11 42 C11 23 37 23 37 42 Z"},
    {"action_duel", "^deed; &twin_swords"},
    {"action_partyduel",
     "^deed; red o10 19 6; red M1 42 C1 24 19 24 19 42 Z; blue o38 19 6; blue M29 42 C29 24 47 24 "
     "47 42 Z; steel M24 3 L28 9 V29 H20 V9 Z; gold M15 29 H33 V33 H15 Z; leather M22 33 H26 V43 "
     "H22 Z"},
    {"action_socialhello", "^deed; &hand; ~white M41 6 C44 10 45 14 45 18"},
    {"action_socialvictory",
     "^deed; gold M14 6 H34 V18 C34 27 28 29 27 31 V37 H34 V43 H14 V37 H21 V31 C20 29 14 27 14 18 "
     "Z; ~gold M13 10 H6 C6 18 9 22 15 22 M35 10 H42 C42 18 39 22 33 22"},
    {"action_socialcharge",
     "^deed; ~wood M10 4 V45; red M11 6 C20 2 26 12 43 6 L36 16 L43 26 C28 31 21 20 11 26 Z"},
    {"action_socialyes", "^deed; green M6 25 L13 17 L21 25 L37 7 L44 14 L21 39 Z"},
    {"action_socialno",
     "^deed; red M7 13 L13 7 L24 18 L35 7 L41 13 L30 24 L41 35 L35 41 L24 30 L13 41 L7 35 L18 24 "
     "Z"},
    {"action_socialbow",
     "^deed; skin o10 22 4.8; ~red M17 21 C24 12 31 14 32 24; ~blue M32 24 L31 43; ~skin M20 20 "
     "L18 33"},
    {"action_socialunaware",
     "^deed; white M14 17 C12 1 38 1 36 16 C35 24 28 24 28 31 H20 C20 21 28 21 28 15 C28 9 21 9 21 "
     "17 Z; white o24 39.5 4"},
    {"action_socialwaiting",
     "^deed; wood M9 4 H39 V9 H9 Z; wood M9 39 H39 V44 H9 Z; glass M13 9 H35 C35 19 27 21 27 24 "
     "C27 27 35 29 35 39 H13 C13 29 21 27 21 24 C21 21 13 19 13 9 Z; amber M16 39 C17 32 31 32 32 "
     "39 Z; amber M18 16 H30 L24 22 Z"},
    {"action_sociallaugh",
     "^deed; amber o24 24 19; ~dark M13 19 L17 15 L21 19 M27 19 L31 15 L35 19; red M12 25 H36 C36 "
     "40 12 40 12 25 Z"},
    {"action_socialapplause",
     "^deed; skin M8 40 L18 12 C20 7 26 8 25 14 L30 36 L20 44 Z; skin M38 42 L42 20 C42 15 36 15 "
     "35 19 L24 30 L22 42 Z; ~white M30 4 V10 M38 6 L35 11 M44 12 L39 14"},
    {"action_socialdance",
     "^deed; gold o14 37 6.6; gold o35 32 6.6; ~gold M19.5 37 V11 L40.5 6 V32"},
    {"action_socialsad",
     "^deed; &face; ~dark M15 35 C19 28 29 28 33 35; blue M33 22 C38 29 37 34 33 34 C29 34 28 29 "
     "33 22 Z"},
    {"action_petfollow", "^deed; &hound; green M34 28 L46 37 L34 46 Z"},
    {"action_petattack",
     "^deed; &hound; red M36 25 L39 32 L46 30 L42 36 L46 42 L39 41 L36 47 L33 41 L26 42 L30 36 L26 "
     "30 L33 32 Z"},
    {"action_petstop",
     "^deed; &hound; red M32 28 H41 L46 33 V41 L41 46 H32 L27 41 V33 Z; white M31 35 H42 V39 H31 "
     "Z"},
    {"action_petpickup",
     "^deed; &hound; bone M12 37 C11 31 18 29 21 33 H35 C38 29 45 31 44 37 C45 43 38 46 35 41 H21 "
     "C18 46 11 43 12 37 Z"},
    {"action_petrevert", "^deed; &hound; amber M27 37 L36 28 L46 37 H43 V46 H30 V37 Z"},
    {"action_petgo", "^deed; &hound; ~white M37 27 A9 9 0 1 0 37.1 27; red o37 36 3"},
    {"action_summonfollow", "^deed; &ghost; green M34 28 L46 37 L34 46 Z"},
    {"action_summonattack",
     "^deed; &ghost; red M36 25 L39 32 L46 30 L42 36 L46 42 L39 41 L36 47 L33 41 L26 42 L30 36 L26 "
     "30 L33 32 Z"},
    {"action_summonstop",
     "^deed; &ghost; red M32 28 H41 L46 33 V41 L41 46 H32 L27 41 V33 Z; white M31 35 H42 V39 H31 "
     "Z"},
    {"action_summongo", "^deed; &ghost; ~white M37 27 A9 9 0 1 0 37.1 27; red o37 36 3"},
    {"action_unsummon", "^deed; &ghost; amber M27 37 L36 28 L46 37 H43 V46 H30 V37 Z"},
};

}  // namespace kv::sample
