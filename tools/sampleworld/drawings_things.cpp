/*
 * Holds a table of small vector pictures, each row a name and a string of drawing steps parted by
 * semicolons. A step pairs a colour word with an outline in the path letters of SVG, or with an o
 * and three numbers for a circle. A step that opens with & takes in another picture by its name,
 * so beast_spell_charge is spell_charge with one more piece, and a change to spell_charge reaches
 * it too. There are no functions here, only data, and the compiler checks nothing inside the
 * strings, so a misspelt colour or name still builds.
 */
#include "sampleworld/drawings.h"

namespace kv::sample {

// Neighbouring literals are joined with nothing between them, so a row broken inside a run of
// numbers needs the blank before its closing quote: without it resin would read 3131 for 31 31.
// Steps go from back to front: blueprint's dark field, 11 to 37 across, would be hidden if it came
// before the grade sheet, 7 to 41. Fills are fitted to their vessels by hand. The glass of
// strong_healing_potion slopes from 29 17 to 42 38, so at height 25 its side is at 29 + 13 * 8 /
// 21, about 34, where the red begins.
const std::vector<Drawing> THING_DRAWINGS{
    {"ingot",
     "^plain; steel M4 36 L9 25 H28 L33 36 Z; steel M18 36 L23 25 H40 L44 36 Z; grade M11 25 L16 "
     "13 H33 L38 25 Z; -white M17 17 H31"},
    {"shard",
     "^plain; grade M9 40 L14 14 L24 4 L27 22 L37 17 L41 38 L27 43 Z; -white M15 19 L20 36; -white "
     "M27 24 L28 40"},
    {"thread",
     "^plain; grade M14 13 H34 V35 H14 Z; -white M15 18 L33 22; -white M15 24 L33 28; -white M15 "
     "30 L33 34; wood M9 6 H39 V13 H9 Z; wood M9 35 H39 V42 H9 Z; ~grade M34 32 C43 30 38 40 44 "
     "42"},
    {"hide",
     "^plain; fur M15 7 L20 11 H28 L33 7 L37 13 L33 18 V27 L41 38 L35 42 L28 36 L24 43 L20 36 L13 "
     "42 L7 38 L15 27 V18 L11 13 Z; grade M24 15 L29 21 V27 L24 34 L19 27 V21 Z"},
    {"resin",
     "^plain; wood M6 4 H21 V44 H6 Z; -ink M12 6 V42; grade M20 12 C34 12 38 20 36 27 C35 31 32 31 "
     "31 36 C30 41 25 41 25 36 C25 31 21 32 20 30 Z; -white M25 17 C29 17 32 20 31 23"},
    {"coal",
     "^plain; dark M5 35 L9 23 L19 20 L26 29 L23 41 L10 42 Z; dark M25 40 L24 28 L34 21 L43 30 L41 "
     "41 Z; dark M14 21 L20 8 L31 9 L34 20 L26 27 Z; grade M19 17 L23 12 L29 14 L26 20 Z; grade "
     "M11 33 L15 27 L19 33 L14 37 Z; grade M30 34 L34 27 L38 32 L35 37 Z"},
    {"bone",
     "^plain; bone M12 27 L27 12 C26 5 34 3 36 10 C43 12 42 20 36 20 L20 36 C21 43 13 45 12 38 C5 "
     "36 5 28 12 27 Z; grade M16 23 L22 17 L31 25 L25 31 Z"},
    {"powder",
     "^plain; grade M10 41 C12 30 20 21 24 16 C28 21 36 30 38 41 Z; -white M20 29 L21 32; -white "
     "M28 31 L27 34; -white M23 37 L25 38; grade o12 18 2; grade o35 15 2; grade o30 8 1.6; bone "
     "M7 40 H41 V44 H7 Z"},
    {"recipe",
     "^plain; paper M12 5 H36 V43 H12 Z; -leather M17 12 H31; -leather M17 18 H31; -leather M17 24 "
     "H26; grade o30 34 5.6"},
    {"blueprint",
     "^plain; grade M7 8 H41 V40 H7 Z; dark M11 12 H37 V36 H11 Z; -white M15 32 V20 H27 V32 Z M15 "
     "20 L21 15 L27 20; -white M33 16 V32"},
    {"pattern",
     "^plain; bone M14 6 L21 9 H27 L34 6 L42 17 L36 22 V42 H12 V22 L6 17 Z; ~grade M18 17 V36 H30 "
     "V17; -leather M24 12 V18; -leather M24 22 V28"},
    {"sketch",
     "^plain; paper M8 6 H34 V40 H8 Z; -ink M14 30 C14 18 28 18 28 30 C28 34 14 34 14 30 M21 21 "
     "V13; grade M41 12 L45 17 L31 36 L27 31 Z; dark M27 31 L31 36 L25 39 Z"},
    {"reckoning",
     "^plain; wood M6 7 H42 V41 H6 Z; dark M10 11 H38 V37 H10 Z; ~steel M10 17 H38 M10 24 H38 M10 "
     "31 H38; grade o15 17 3; grade o21 17 3; grade o30 24 3; grade o24 24 3; grade o17 31 3; "
     "grade o33 31 3"},
    {"workshop_sheet",
     "^plain; paper M10 5 H38 V43 H10 Z; grade M24 11 L27 13 L31 12 L32 16 L35 19 L32 22 L31 26 "
     "L27 25 L24 28 L21 25 L17 26 L16 22 L13 19 L16 16 L17 12 L21 13 Z; paper o24 19.5 3.4; "
     "-leather M15 34 H33; -leather M15 38 H27"},
    {"notebook",
     "^plain; grade M11 5 H38 V43 H11 Z; paper M17 11 H34 V21 H17 Z; -leather M20 16 H31; ~steel "
     "M8 12 H15 M8 20 H15 M8 28 H15 M8 36 H15"},
    {"letter",
     "^plain; paper M5 11 H43 V38 H5 Z; -leather M5.5 12 L24 27 L42.5 12; -leather M6 37 L18 23; "
     "-leather M42 37 L30 23; grade o24 28 6"},
    {"key",
     "^plain; ~grade M21 27 L38 10 M32 16 L38 22 M37 11 L42 16; #grade M22 26 A8 8 0 1 0 22.1 "
     "26.1"},
    {"bell",
     "^plain; grade M9 34 C15 29 11 12 24 11 C37 12 33 29 39 34 Z; grade M7 34 H41 V38 H7 Z; gold "
     "o24 41 3.6; ~wood M18 9 H30; teal M16 29 C14 25 18 24 17 20 C21 22 20 28 16 29 Z"},
    {"lantern_glass",
     "^plain; glass M16 9 H32 C41 18 41 30 32 39 H16 C7 30 7 18 16 9 Z; grade M15 5 H33 V10 H15 Z; "
     "grade M15 38 H33 V43 H15 Z; -white M15 16 C12 21 12 27 14 31; glow M24 18 C29 24 28 30 24 31 "
     "C20 30 19 24 24 18 Z"},
    {"coin",
     "^plain; grade o24 24 18; -ink M37 24 A13 13 0 1 0 37 24.1; dark M21 33 L22 19 H26 L27 33 Z; "
     "dark o24 16 3.4"},
    {"feather",
     "^plain; grade M10 41 C7 22 20 7 41 5 C42 22 32 34 15 36 Z; -ink M8 43 C16 28 26 18 37 9; "
     "-ink M21 24 L22 32; -ink M28 17 L31 25"},
    {"toy",
     "^plain; wood M9 18 C9 9 17 7 21 13 L24 21 H34 L40 15 L39 31 H14 Z; ~grade M6 37 C16 43 32 43 "
     "42 37; ~wood M16 31 V38 M33 31 V38; dark o15.5 15 1.8; grade M23 19 H32 V26 H23 Z"},
    {"chart",
     "^plain; paper M6 9 L17 6 L30 10 L42 6 V38 L30 42 L17 38 L6 41 Z; -leather M17 7 V37; "
     "-leather M30 11 V41; -blue M8 20 C14 16 20 24 26 18; ~grade M32 22 L39 29 M39 22 L32 29; "
     "-ink M12 33 L16 30; -ink M20 30 L25 31"},
    {"silver",
     "steel o17 20 11; steel o31 28 12; -iron M31 21 V35; -iron M26 25 H36; -white M10 18 C11 15 "
     "13 13 16 12"},
    {"gold_bar",
     "gold M4 37 L11 21 H31 L38 37 Z; gold M11 21 L17 13 H36 L31 21 Z; gold M38 37 L31 21 L36 13 "
     "L44 28 Z; -white M13 25 H29"},
    {"ancient_amber",
     "amber M24 4 C36 14 41 24 39 33 C36 45 12 45 9 33 C7 24 12 14 24 4 Z; dark M24 22 C27 22 28 "
     "26 27 30 C26 34 22 34 21 30 C20 26 21 22 24 22 Z; -ink M17 22 L22 26; -ink M31 22 L26 26; "
     "-ink M16 31 H21; -ink M32 31 H27; -white M15 25 C16 20 18 16 21 13"},
    {"festival_token",
     "red o24 24 18; gold M24 9 L28 19 L39 20 L31 27 L33 38 L24 32 L15 38 L17 27 L9 20 L20 19 Z"},
    {"arena_mark", "iron o24 24 18; -white M38 24 A14 14 0 1 0 38 24.1; &crossed"},
    {"wooden_arrow",
     "~wood M9 39 L33 15; steel M42 6 L37 20 L28 11 Z; red M5 37 L13 29 L15 34 L19 35 L11 43 L10 "
     "38 Z"},
    {"masters_note",
     "^plain; paper M7 10 L36 6 L39 37 L11 41 Z; -leather M14 17 L31 15; -leather M15 23 L28 21; "
     "-leather M16 29 L25 28; ~grade M43 7 C36 14 31 22 28 33; grade M44 4 C46 12 41 20 33 23 C33 "
     "14 37 8 44 4 Z"},
    {"red_tincture", "&vial; red M17 30 H31 L34 37 C34 43 14 43 14 37 Z; &cork"},
    {"beginners_potion",
     "&flask; pink M9 30 H39 C39 38 33 43 24 43 C15 43 9 38 9 30 Z; &cork; green M24 39 C15 39 14 "
     "33 15 30 C21 30 24 34 24 39 Z; green M24 39 C33 39 34 33 33 30 C27 30 24 34 24 39 Z"},
    {"lesser_healing_potion",
     "&flask; red M9 29 H39 C39 38 33 43 24 43 C15 43 9 38 9 29 Z; &cork; -white M14 24 C15 22 17 "
     "21 19 20"},
    {"herbal_brew",
     "~wood M35 20 C46 18 46 36 34 34; wood M8 13 H36 V38 C36 42 8 42 8 38 Z; green M8 11 C14 7 30 "
     "7 36 11 C36 18 8 18 8 11 Z; red o18 12 2.4; red o26 12 2.4; ~iron M8 26 H36"},
    {"healing_potion",
     "&flask; red M8 25 H40 C41 38 33 43 24 43 C15 43 7 38 8 25 Z; &cork; &heart"},
    {"strong_healing_potion",
     "glass M19 9 H29 V17 L42 38 C42 44 6 44 6 38 L19 17 Z; red M14 25 H34 L42 38 C42 44 6 44 6 38 "
     "Z; &gold_cork; &heart"},
    {"quick_healing_potion",
     "&vial; red M18 25 H30 L34 37 C34 43 14 43 14 37 Z; &cork; amber M27 17 L15 32 H23 L20 43 L34 "
     "27 H26 Z"},
    {"greater_healing_potion",
     "&bottle; red M10 22 H38 V39 C38 44 10 44 10 39 Z; &gold_cork; &heart"},
    {"mana_potion",
     "&flask; blue M8 26 H40 C41 38 33 43 24 43 C15 43 7 38 8 26 Z; &cork; white M24 27 C29 33 29 "
     "38 24 38 C19 38 19 33 24 27 Z"},
    {"greater_mana_potion",
     "&bottle; blue M10 22 H38 V39 C38 44 10 44 10 39 Z; &gold_cork; white M24 24 C31 32 30 39 24 "
     "39 C18 39 17 32 24 24 Z"},
    {"spirit_potion",
     "&flask; amber M8 26 H40 C41 38 33 43 24 43 C15 43 7 38 8 26 Z; &cork; white M24 27 L26 31 "
     "L31 33 L26 35 L24 40 L22 35 L17 33 L22 31 Z"},
    {"greater_spirit_potion",
     "&bottle; amber M10 22 H38 V39 C38 44 10 44 10 39 Z; &gold_cork; white M24 23 L27 29 L33 32 "
     "L27 35 L24 41 L21 35 L15 32 L21 29 Z"},
    {"strike_charge",
     "grade M24 3 L28 15 L40 9 L34 21 L45 25 L33 29 L38 41 L26 34 L20 45 L17 33 L4 36 L13 26 L4 16 "
     "L17 17 Z; white M24 16 L29 24 L24 32 L19 24 Z"},
    {"spell_charge",
     "~grade M24 6 A18 18 0 1 1 6 24 M24 13 A11 11 0 1 0 35 24; grade o24 24 6; white o24 24 2.6"},
    {"bright_spell_charge",
     "grade o24 24 9; ~grade M24 4 V10 M24 38 V44 M4 24 H10 M38 24 H44 M10 10 L14 14 M34 34 L38 38 "
     "M38 10 L34 14 M14 34 L10 38; white o24 24 4.5"},
    {"beast_strike_charge", "&strike_charge; &paw"},
    {"beast_spell_charge", "&spell_charge; &paw"},
    {"bright_beast_spell_charge", "&bright_spell_charge; &paw"},
    {"fishing_charge",
     "^plain; grade M24 6 L29 18 L42 24 L29 30 L24 42 L19 30 L6 24 L19 18 Z; ~steel M27 12 V27 C27 "
     "36 16 35 17 27"},
    {"scroll_of_the_sharp_edge",
     "&scroll; grade M24 12 L27 16 V27 H32 V30 H26 V36 H22 V30 H16 V27 H21 V16 Z"},
    {"scroll_of_the_firm_seam",
     "&scroll; grade M15 14 L24 11 L33 14 V24 C33 30 28 34 24 36 C20 34 15 30 15 24 Z"},
    {"scroll_of_the_way_home",
     "&scroll; red M13 24 L24 14 L35 24 Z; bone M16 24 H32 V34 H16 Z; dark M21 27 H27 V34 H21 Z"},
    {"gemstone",
     "grade M14 9 H34 L44 21 L24 43 L4 21 Z; -white M4 21 H44 M14 9 L18 21 L24 42 L30 21 L34 9 M18 "
     "21 L24 9 L30 21"},
    {"stem",
     "~green M12 43 C15 30 19 17 30 6 M22 43 C23 32 26 22 35 12; ~red M12 31 L27 34; green M30 6 "
     "C39 3 42 8 41 13 C35 13 31 11 30 6 Z"},
    {"flask_of_oil",
     "iron M12 17 H36 V42 H12 Z; iron M18 8 H30 V17 H18 Z; wood M20 3 H28 V9 H20 Z; amber M24 20 "
     "C30 28 30 37 24 37 C18 37 18 28 24 20 Z"},
    {"crabs_testimony",
     "paper M9 5 H39 V43 H9 Z; -leather M15 11 H33; -leather M15 16 H28; red M24 25 C31 25 33 29 "
     "33 32 C33 37 15 37 15 32 C15 29 17 25 24 25 Z; ~red M17 27 L12 21 M31 27 L36 21; dark o21 29 "
     "1.3; dark o27 29 1.3"},
    {"handful_of_dark",
     "violet M24 7 C34 7 39 14 35 20 C43 22 42 32 33 31 H15 C6 32 5 22 13 20 C9 14 14 7 24 7 Z; "
     "dark M24 12 C31 12 33 17 31 21 C36 23 34 29 29 28 H19 C14 29 12 23 17 21 C15 17 17 12 24 12 "
     "Z; skin M8 32 C14 36 34 36 40 32 C40 44 8 44 8 32 Z"},
    {"boglings_regret",
     "paper M9 5 H39 V43 H9 Z; -leather M15 11 H33; -leather M15 16 H31; -leather M15 21 H26; blue "
     "M24 25 C28 31 30 33 30 36 C30 42 18 42 18 36 C18 33 20 31 24 25 Z"},
    {"splinter_of_a_rune",
     "steel M16 5 L35 12 L31 27 L37 40 L19 44 L9 27 Z; ~glow M24 12 L21 36 M22 20 L30 16 M23 27 "
     "L15 25"},
    {"wolf_collar",
     "#leather M24 9 A16 14 0 1 0 24.1 9; steel M24 3 L27 10 H21 Z; steel M7 12 L13 14 L9 19 Z; "
     "steel M41 12 L35 14 L39 19 Z; gold o24 38 6; -ink M24 35 V41"},
    {"silverling",
     "steel M4 25 C12 12 28 13 35 23 L44 15 V35 L35 27 C28 37 12 38 4 25 Z; dark o13 22 2; -iron "
     "M20 18 V32; -white M10 29 C16 32 22 32 28 30"},
    {"speckled_perch",
     "green M4 26 C10 13 27 14 35 23 L44 14 V36 L35 28 C28 38 10 39 4 26 Z; red M15 17 L20 7 L28 "
     "10 L30 18 Z; dark o12 23 2; dark o21 23 1.7; dark o27 27 1.7; dark o20 30 1.7"},
    {"lantern_carp",
     "amber M4 28 C9 16 26 15 35 24 L44 16 V38 L35 31 C27 41 9 40 4 28 Z; ~iron M17 19 C15 9 8 8 6 "
     "14; glow o7 16 4.5; dark o13 26 2; -white M21 23 V34; -white M26 23 V34"},
    {"old_grumbler",
     "dark M3 26 C8 10 28 10 35 22 L44 13 V37 L35 29 C28 42 8 42 3 26 Z; bone o13 21 4; dark o13 "
     "22 2; ~red M5 31 C9 27 14 28 17 32; ~bone M9 34 C8 39 10 42 12 43"},
    {"dried_fish",
     "~wood M6 7 H42; wood M17 8 H31 L27 15 C33 22 33 32 24 43 C15 32 15 22 21 15 Z; -bone M24 17 "
     "V38; -bone M19 22 L29 22; -bone M19 27 L29 27; -bone M20 32 L28 32"},
    {"rye_seeds",
     "&sack; amber M24 20 C29 25 29 30 24 36 C19 30 19 25 24 20 Z; -leather M24 24 V33"},
    {"flax_seeds",
     "&sack; blue o24 23 3; blue o19 27 3; blue o29 27 3; blue o21 33 3; blue o27 33 3; amber o24 "
     "28 2.2"},
    {"beet_seeds",
     "&sack; red M24 40 C16 36 16 26 24 26 C32 26 32 36 24 40 Z; ~green M24 25 L20 19 M24 25 L28 "
     "19"},
    {"sheaf_of_rye",
     "~amber M24 44 V10 M16 44 L32 12 M32 44 L16 12; amber M24 3 C28 8 28 13 24 17 C20 13 20 8 24 "
     "3 Z; amber M12 5 C18 8 20 13 18 18 C13 16 11 11 12 5 Z; amber M36 5 C30 8 28 13 30 18 C35 16 "
     "37 11 36 5 Z; red M16 26 H32 V31 H16 Z"},
    {"bundle_of_flax",
     "~green M24 44 V12 M17 44 L31 14 M31 44 L17 14; blue o24 9 4.6; blue o13 13 4.6; blue o35 13 "
     "4.6; amber o24 9 1.6; amber o13 13 1.6; amber o35 13 1.6; bone M16 27 H32 V32 H16 Z"},
    {"sack_of_beets",
     "red o16 14 7; red o31 13 7.5; ~green M16 7 L13 2 M31 5 L35 1; bone M6 17 H42 C46 32 42 44 24 "
     "44 C6 44 2 32 6 17 Z; -leather M8 23 H40"},
    {"travellers_journal",
     "leather M10 5 H40 V43 H10 Z; leather M7 9 H13 V39 H7 Z; ~steel M33 5 V43; gold M25 15 L27 21 "
     "L33 23 L27 25 L25 31 L23 25 L17 23 L23 21 Z"},
    {"siege_charter",
     "paper M8 5 H40 V36 H8 Z; iron M15 30 V13 H19 V17 H22 V13 H26 V17 H29 V13 H33 V30 Z; dark M21 "
     "30 V24 H27 V30 Z; red M18 33 H30 V45 L24 41 L18 45 Z"},
    {"dye",
     "^plain; glass M9 18 H31 V41 H9 Z; grade M9 26 H31 V41 H9 Z; wood M8 12 H32 V18 H8 Z; ~wood "
     "M42 5 L29 22; grade M30 19 L26 32 L34 23 Z"},
    {"lure",
     "^plain; grade M5 24 C11 12 25 12 32 22 L39 15 V33 L32 26 C25 36 11 36 5 24 Z; white o13 22 "
     "2.6; ~steel M22 33 C22 44 36 43 34 34; ~steel M39 24 H44"},
    {"life_stone",
     "grade M24 4 L38 14 V33 L24 44 L10 33 V14 Z; white M24 14 L30 23 L24 34 L18 23 Z; -white M10 "
     "14 L18 23 M38 14 L30 23 M10 33 L18 23 M38 33 L30 23"},
    {"keepers_coin",
     "steel o24 24 19; snow M19 38 L21 17 H27 L29 38 Z; red M20.3 24 H27.7 L28.2 29 H19.8 Z; amber "
     "M19 10 H29 V17 H19 Z; -white M13 11 L17 13; -white M35 11 L31 13"},
    {"belt",
     "#leather M4 24 H44; gold M15 14 H33 V34 H15 Z; dark M20 19 H28 V29 H20 Z; ~gold M24 24 H36"},
    {"boglings_regret",
     "paper M8 6 L37 4 L40 37 L30 35 L25 41 L18 36 L10 39 Z; -leather M14 13 L31 11; -leather M14 "
     "19 L32 17; -leather M15 25 L26 24; teal M31 21 C36 28 39 32 38 36 C37 42 26 42 25 36 C24 32 "
     "28 28 31 21 Z"},
    {"splinter_of_a_rune",
     "iron M14 42 L8 25 L17 6 L29 4 L39 19 L32 29 L36 40 Z; ~teal M22 34 V12 M22 13 L31 20 L22 25"},
};

}  // namespace kv::sample
