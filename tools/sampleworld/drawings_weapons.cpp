/*
 * Holds the named pictures of things carried in the hand, from blades and bows to rods and
 * shields, as strings of semicolon-parted steps. Single pictures spell out their shapes, while the
 * pairs are built from other rows: twin_blades names blade twice, once after < and once after &,
 * and ebb_and_flow joins great_blade with cutlass. Renaming or redrawing such a row therefore
 * changes the pairs as well. Coordinates go below 0 or above 48 only in rows that open with @,
 * such as spear, which runs from -9 to 52; the other rows stay inside that square.
 */
#include "sampleworld/drawings.h"

namespace kv::sample {

// The vector is filled at start-up, and C++ fixes no order between source files, so a global in
// another file must not read it while being built itself. Some numbers depend on each other and
// have to move together. In round_shield the circle at 24 24 with radius 19 reaches 24 - 19 = 5
// and 24 + 19 = 43, which is where the red quarters start and end. In oar the blade's left edge
// runs from 18 -4 to 19 16, so at height 0 it is at 18 + 4 / 20 = 18.2, where the blue band
// begins.
const std::vector<Drawing> WEAPON_DRAWINGS{
    {"sword", "@steel M24 -7 L28.5 1 V33 H19.5 V1 Z; -white M24 1 V31; &hilt"},
    {"blade",
     "@steel M24 -7 C34 6 29 16 28 33 H20 C19 16 14 6 24 -7 Z; -iron M24 0 V31; blue M15 33 L24 37 "
     "L33 33 V37 L24 41 L15 37 Z; leather M21.5 39 H26.5 V49 H21.5 Z"},
    {"broadsword",
     "@steel M24 -6 L33 3 V32 H15 V3 Z; -iron M24 2 V32; -iron M20 6 V32; -iron M28 6 V32; &hilt"},
    {"cutlass",
     "@steel M19 34 C16 18 18 6 31 -4 C36 10 34 24 29 34 Z; -white M22 30 C20 18 22 8 29 1; ~gold "
     "M15 35 H31 C38 37 36 48 26 49; leather M21.5 37 H26.5 V48 H21.5 Z"},
    {"sabre",
     "@steel M21 34 C21 18 25 4 38 -4 C37 10 31 24 28 34 Z; red M16 33 H32 V37 H16 Z; leather "
     "M21.5 37 H26.5 V46 C30 48 30 51 25 51 C22 51 21.5 49 21.5 46 Z"},
    {"slicer",
     "@iron M17 34 V0 L31 -5 V12 L27 16 L31 20 V34 Z; -white M28 -1 V11; leather M20.5 34 H27.5 "
     "V50 H20.5 Z"},
    {"dirk",
     "@steel M24 4 L30 14 V31 H18 V14 Z; -iron M24 12 V30; green M13 31 H35 L31 36 H17 Z; wood M21 "
     "36 H27 V46 H21 Z; gold M18 46 H30 V50 H18 Z"},
    {"rapier",
     "@steel M24 -8 L26 0 V32 H22 V0 Z; gold M13 36 C13 25 35 25 35 36 Z; leather M22 36 H26 V47 "
     "H22 Z; gold o24 48.5 2.8"},
    {"greatsword",
     "@steel M24 -7 L31 2 V29 H17 V2 Z; -white M24 0 V28; gold M9 28 L13 32 H35 L39 28 V34 H9 Z; "
     "leather M21 34 H27 V48 H21 Z; red o24 50 3.4"},
    {"cleaver",
     "@iron M14 27 V-1 H28 L35 6 V27 Z; -white M31 7 V25; dark o20 5 2.4; wood M20.5 27 H27.5 V51 "
     "H20.5 Z"},
    {"longblade",
     "@steel M24 -8 L27.5 -2 V27 H20.5 V-2 Z; steel M20 22 L13 17 L17 27 Z; steel M28 22 L35 17 "
     "L31 27 Z; blue M12 28 H36 V32 H12 Z; dark M21.5 32 H26.5 V49 H21.5 Z; blue o24 50 3"},
    {"reaper",
     "@steel M28 30 C33 14 27 3 12 -1 C28 -7 42 6 35 30 Z; -white M33 24 C36 10 32 3 24 -1; dark "
     "M26 30 H36 V34 H26 Z; ~wood M31 35 L26 50"},
    {"waveblade",
     "@steel M24 -8 C32 -1 24 3 30 8 C34 13 25 16 30 21 C33 25 29 27 29 30 H19 C19 27 23 25 20 21 "
     "C15 16 24 13 20 8 C16 3 25 -1 24 -8 Z; gold M11 30 H37 V34 H11 Z; red M21 34 H27 V48 H21 Z; "
     "gold o24 50 3"},
    {"great_blade",
     "@blue M24 -7 L33 4 L29 10 V29 H19 V10 L15 4 Z; -white M24 -2 V28; gold M11 34 C11 27 37 27 "
     "37 34 Z; dark M21 34 H27 V48 H21 Z; blue o24 31 2.6"},
    {"crowbar", "@#iron M30 -3 C21 -7 17 -1 20 6 L25 44; iron M21 42 H29 L31 52 H22 Z"},
    {"verdict",
     "@dark M16 -3 H32 V28 H16 Z; -red M24 1 V25; bone M11 28 H37 V33 H11 Z; red M21 33 H27 V47 "
     "H21 Z; bone o24 49 3.6"},
    {"mace",
     "@~wood M24 18 V48; iron o24 8 10.5; iron M24 -7 L27 0 H21 Z; iron M39 8 L32 5 V11 Z; iron M9 "
     "8 L16 5 V11 Z; -white M18 4 C20 1 22 0 25 0"},
    {"club",
     "@wood M18 -3 C24 -7 30 -5 31 0 C32 14 28 34 27 50 H21 C20 34 15 14 18 -3 Z; steel o20 3 1.6; "
     "steel o28 7 1.6; steel o21 12 1.6"},
    {"hammer", "@~wood M24 12 V50; iron M11 -2 H33 L38 3 V9 L33 13 H11 Z; -white M14 2 H33"},
    {"cudgel",
     "@#wood M24 -2 V48; gold M19 -4 H29 V3 H19 Z; gold M19 10 H29 V14 H19 Z; leather M20 36 H28 "
     "V47 H20 Z"},
    {"flail",
     "#wood M9 42 L22 29; ~steel M23 28 C22 20 24 16 30 15; iron o33 15 7.5; iron M33 3 L35.5 8 "
     "H30.5 Z; iron M45 15 L40 12.5 V17.5 Z; iron M33 27 L35.5 22 H30.5 Z"},
    {"mallet", "@~leather M24 12 V50; wood M12 -3 H36 V13 H12 Z; -ink M17 -2 V12; -ink M31 -2 V12"},
    {"flanged_mace",
     "@~iron M24 10 V48; gold M24 -8 L30 -2 V14 L24 18 L18 14 V-2 Z; iron M18 -2 L11 3 V10 L18 14 "
     "Z; iron M30 -2 L37 3 V10 L30 14 Z; leather M21 36 H27 V48 H21 Z"},
    {"sledge",
     "@~wood M24 14 V51; dark M11 0 L15 -4 H33 L37 0 V14 H11 Z; gold M20 -4 H28 V14 H20 Z"},
    {"staff",
     "@~wood M24 12 V51; gold M17 12 L19 2 L24 8 L29 2 L31 12 Z; blue M24 -9 L30 -2 L24 6 L18 -2 "
     "Z"},
    {"wand",
     "@~dark M24 8 V46; bone M21.5 38 H26.5 V46 H21.5 Z; amber M24 -8 L27 0 L35 1 L29 6 L31 14 L24 "
     "10 L17 14 L19 6 L13 1 L21 0 Z"},
    {"crook",
     "@#wood M24 50 V10 C24 -2 38 -2 36 7 C35 12 29 11 30 7; green M24 22 C14 22 13 16 13 13 C20 "
     "13 24 16 24 22 Z"},
    {"sceptre",
     "@~gold M24 10 V49; red o24 2 8.5; ~gold M15.5 2 H32.5; gold M22 -10 H26 V-7 H22 Z; gold o24 "
     "49 3"},
    {"bough",
     "@~wood M24 49 V4 M24 26 L33 16 M24 18 L15 8; green M24 6 C17 0 19 -6 24 -9 C29 -6 31 0 24 6 "
     "Z; green M33 18 C31 9 36 7 40 8 C41 13 39 17 33 18 Z; green M15 10 C7 11 6 5 8 2 C13 1 16 4 "
     "15 10 Z"},
    {"pole",
     "@#bone M24 -5 V50; red M20 -7 H28 V2 H20 Z; red M20 18 H28 V26 H20 Z; red M20 43 H28 V51 H20 "
     "Z"},
    {"lantern_staff",
     "@~wood M24 50 V-6; ~iron M24 -5 H33 V0; glow M27 0 H39 V14 H27 Z; iron M26 -1 L33 -5 L40 -1 "
     "Z; iron M26 14 H40 V17 H26 Z"},
    {"oar",
     "@~wood M24 12 V51; wood M18 -4 C22 -7 26 -7 30 -4 L29 16 L25 20 H23 L19 16 Z; -ink M24 -3 "
     "V14; blue M18.2 0 H29.8 V5 H18.4 Z"},
    {"dagger",
     "@steel M24 0 L29 10 V28 H19 V10 Z; -white M24 7 V27; gold M14 28 H34 V32 H14 Z; red M21.5 32 "
     "H26.5 V41 H21.5 Z; gold o24 43 3"},
    {"knife",
     "@steel M20 28 V8 C21 3 25 0 29 -1 V28 Z; -white M26 4 V26; wood M19 28 H29.5 L28 47 H21 Z; "
     "-ink M24 32 V43"},
    {"stiletto",
     "@steel M24 -5 L26.5 26 H21.5 Z; dark M15 26 H33 V30 H15 Z; dark M22 30 H26 V42 H22 Z; violet "
     "o24 44 3.2"},
    {"thorn",
     "@green M24 -3 C29 10 28 20 31 30 H17 C20 20 19 10 24 -3 Z; -white M24 6 V26; wood M19 30 H29 "
     "L27 46 H21 Z; green M27 35 C35 33 37 37 37 40 C32 41 28 39 27 35 Z"},
    {"claw",
     "@bone M17 28 C13 12 19 0 36 -3 C27 6 28 16 30 28 Z; -white M20 23 C19 12 23 5 29 1; leather "
     "M16 28 H31 V34 H16 Z; leather M20 34 H27 V47 H20 Z"},
    {"sting",
     "@amber M24 -4 C26 10 33 14 31 24 C29 31 19 31 17 24 C15 14 22 10 24 -4 Z; dark M16 20 H32 "
     "V24 H16 Z; dark M18 27 H30 V30 H18 Z; dark M21.5 32 H26.5 V45 H21.5 Z"},
    {"shiv",
     "@iron M22 26 L19 6 L27 -1 L29 26 Z; -white M25 4 V24; bone M19 25 H30 V46 H19 Z; -red M19 30 "
     "L30 34; -red M19 36 L30 40"},
    {"boot_knife",
     "@steel M24 6 L29 13 V24 H19 V13 Z; leather M16 20 H32 L30 44 L24 49 L18 44 Z; gold M16 20 "
     "H32 V25 H16 Z; -white M20 29 L21 42"},
    {"spear",
     "@~wood M24 12 V52; steel M24 -9 L31 4 L24 15 L17 4 Z; -white M24 -4 V11; red M19 15 H29 L27 "
     "22 L24 18 L21 22 Z"},
    {"halberd",
     "@~wood M24 2 V52; steel M24 -9 L27 2 H21 Z; steel M25 2 C34 -3 38 0 38 9 C38 18 34 20 25 15 "
     "Z; steel M22 5 L11 3 L15 9 L22 13 Z"},
    {"boar_spear",
     "@~wood M24 14 V52; steel M24 -9 L34 6 L29 17 H19 L14 6 Z; gold M9 18 H39 V23 H9 Z; -white "
     "M24 -3 V13"},
    {"pike", "@~wood M24 6 V52; steel M24 -9 L27.5 10 H20.5 Z; blue M26 12 L40 15 L26 22 Z"},
    {"harpoon",
     "@~wood M24 12 V44; steel M24 -9 L33 7 L26 4 V15 H22 V4 L15 7 Z; ~bone M24 44 C34 50 34 38 27 "
     "38"},
    {"glaive",
     "@~dark M24 14 V52; steel M19 16 C16 4 20 -6 32 -9 C33 2 31 10 28 16 Z; -white M22 13 C20 5 "
     "23 -1 28 -4; gold M18 16 H30 V20 H18 Z"},
    {"boathook",
     "@~wood M24 8 V52; ~iron M24 8 C24 2 38 4 35 12; iron M24 -9 L28 6 H20 Z; iron M20 8 H28 V17 "
     "H20 Z"},
    {"trident",
     "@~green M24 12 V52; ~gold M15 -1 V7 C15 14 33 14 33 7 V-1 M24 12 V0; gold M24 -9 L28 1 H20 "
     "Z; gold M15 -6 L19 2 H11 Z; gold M33 -6 L37 2 H29 Z"},
    {"knuckles",
     "iron M6 19 C6 13 42 13 42 19 V27 C42 31 36 37 24 37 C12 37 6 31 6 27 Z; ground o12.5 22 3.4; "
     "ground o20.2 21 3.4; ground o27.8 21 3.4; ground o35.5 22 3.4; iron M10 14 L12.5 7 L15 14 Z; "
     "iron M18 12 L20.2 6 L22.5 12 Z; iron M25.5 12 L27.8 6 L30 12 Z; iron M33 14 L35.5 7 L38 14 "
     "Z"},
    {"claws",
     "steel M12 25 C9 14 12 7 17 4 C16 12 18 18 19 25 Z; steel M21 25 C19 13 22 6 27 3 C26 11 27 "
     "18 28 25 Z; steel M30 25 C29 15 32 9 38 6 C36 13 37 19 37 25 Z; leather M10 24 H38 V34 C38 "
     "38 10 38 10 34 Z; gold M10 27 H38 V31 H10 Z"},
    {"brawlers_mitts",
     "leather M10 22 C10 8 32 6 35 16 C41 16 42 26 34 28 V34 H12 Z; red M11 34 H35 V42 H11 Z; -ink "
     "M16 26 C22 29 28 28 33 26"},
    {"wraps",
     "skin M13 18 C13 8 33 8 34 17 C37 24 34 28 33 32 V42 H15 V32 Z; -white M13 20 L34 15; bone "
     "M13 24 L35 18 V23 L14 29 Z; bone M15 32 L34 26 V31 L15 37 Z; bone M15 40 L33 34 V39 L20 43 "
     "Z"},
    {"fists",
     "skin M9 19 C9 13 14 12 16 14 C17 10 23 10 24 13 C26 10 31 10 32 14 C36 12 39 15 39 19 V29 "
     "C39 36 33 39 24 39 C14 39 9 35 9 27 Z; -ink M16.5 15 V23; -ink M24 14 V23; -ink M32 15 V23; "
     "-ink M12 27 C22 24 26 28 24 33"},
    {"spiked_gloves",
     "dark M12 20 C12 10 34 10 36 18 V36 H12 Z; steel M13 15 L15 5 L19 12 Z; steel M21 12 L24 3 "
     "L27 12 Z; steel M29 12 L34 5 L35 15 Z; iron M11 35 H37 V42 H11 Z; steel o17 24 2; steel o24 "
     "23 2; steel o31 24 2"},
    {"pincers",
     "red M20 41 C8 34 6 16 16 6 C16 13 18 17 21 19 C22 23 21 26 24 30 Z; red M26 42 C40 38 44 20 "
     "35 8 C34 14 31 18 28 20 C26 24 27 27 24 31 Z; -white M12 24 C11 18 12 14 14 11"},
    {"bear_paws",
     "fur M8 27 C8 14 40 14 40 27 C40 41 31 43 24 43 C17 43 8 41 8 27 Z; bone M9 21 L8 8 L15 16 Z; "
     "bone M18 16 L19 4 L24 14 Z; bone M26 14 L31 4 L32 17 Z; bone M34 17 L41 9 L40 22 Z; dark o24 "
     "31 6"},
    {"bow", "~wood M13 5 C33 6 42 18 43 35; -bone M13 5 L43 35; ~leather M29 11 L36 19"},
    {"longbow", "#wood M8 5 C28 3 45 20 43 40; -bone M8 5 L43 40; ~red M30 14 L35 19"},
    {"hunting_bow",
     "~green M13 6 C30 6 42 18 42 35; -bone M13 6 L42 35; ~wood M10 38 L34 14; steel M39 9 L36 17 "
     "L31 12 Z; red M6 42 L9 35 L13 39 Z"},
    {"composite_bow",
     "~dark M9 12 C12 4 18 6 22 9 C30 12 36 18 39 26 C42 30 44 36 36 39; -bone M9 12 L36 39; ~gold "
     "M27 12 L36 21"},
    {"shortbow", "~wood M16 11 C29 10 38 19 37 32; -bone M16 11 L37 32; ~blue M29 13 L35 19"},
    {"arc", "~steel M9 8 C35 6 42 13 40 39; -white M9 8 L40 39; ~gold M30 11 L37 18"},
    {"singer",
     "~gold M9 6 C30 5 43 18 42 39; -white M9 6 L42 39; -white M17 6 L42 31; -white M25 8 L40 23; "
     "red o36 12 3.5"},
    {"war_bow",
     "#dark M9 6 C29 5 43 19 42 39; -red M9 6 L42 39; steel M6 3 L14 4 L10 10 Z; steel M45 42 L38 "
     "38 L44 34 Z; ~red M30 13 L36 19"},
    {"orb",
     "violet o24 20 14; -white M15 19 C15 14 18 11 22 10; gold M12 35 C18 31 30 31 36 35 L38 42 "
     "H10 Z"},
    {"book",
     "red M8 9 H36 L40 13 V41 H12 L8 37 Z; bone M12 37 H40 V41 H12 Z; gold M19 15 L24 12 L29 15 "
     "V24 L24 29 L19 24 Z"},
    {"handbell",
     "gold M15 32 C15 18 17 11 24 11 C31 11 33 18 33 32 L37 37 H11 Z; wood M21 3 H27 V12 H21 Z; "
     "gold o24 40 3.5; -white M20 18 C18 23 18 27 18 30"},
    {"lantern",
     "~iron M16 13 C16 4 32 4 32 13; iron M13 12 H35 V17 H13 Z; glow M15 17 H33 V35 H15 Z; iron "
     "M12 35 H36 V41 H12 Z; ~iron M24 17 V35"},
    {"mirror",
     "@gold M24 31 H24.1 M21 28 H27 V50 H21 Z; gold o24 13 16; glass o24 13 11.5; -white M17 13 "
     "C17 9 20 7 23 6"},
    {"conch",
     "bone M8 26 C8 12 24 6 34 13 C43 19 41 34 30 38 C24 41 16 40 10 42 C12 37 8 33 8 26 Z; pink "
     "M22 24 C29 17 39 22 37 30 C34 35 26 35 22 32 Z; -leather M11 25 C13 17 19 13 25 14; -leather "
     "M16 28 C17 22 21 19 26 19"},
    {"grimoire",
     "dark M9 7 H37 V41 H9 Z; violet M13 7 H17 V41 H13 Z; bone M20 16 C20 11 34 11 34 16 C34 22 32 "
     "22 32 27 H22 C22 22 20 22 20 16 Z; dark o24.3 17.5 1.6; dark o29.7 17.5 1.6"},
    {"skull",
     "bone M10 20 C10 4 38 4 38 20 C38 27 35 28 33 30 V39 H15 V30 C13 28 10 27 10 20 Z; dark o18 "
     "21 4.4; dark o30 21 4.4; dark M24 25 L26 30 H22 Z; -ink M21 33 V39; -ink M27 33 V39"},
    {"twin_blades", "<blade; &blade"},
    {"twin_sabres", "<sabre; &sabre"},
    {"twins", "<dirk; &dirk"},
    {"two_sisters", "<rapier; &rapier"},
    {"shears",
     "~red M17 34 C9 33 8 42 14 42 C19 42 19 36 23 29 M31 34 C39 33 40 42 34 42 C29 42 29 36 25 "
     "29; steel M21 31 L30 4 C33 9 32 14 26 29 Z; steel M27 31 L18 4 C15 9 16 14 22 29 Z; gold o24 "
     "26 2.4"},
    {"ebb_and_flow", "<great_blade; &cutlass"},
    {"twin_swords", "<sword; &sword"},
    {"quarrellers", "<slicer; &waveblade"},
    {"fishing_rod", "~wood M8 41 L36 8; -white M36 8 V30; red o36 32 3.4; ~leather M8 41 L15 33"},
    {"rod",
     "~leather M7 40 L39 10; ~dark M7 40 L17 31; gold M29 14 L33 19; -white M39 10 C41 20 37 27 30 "
     "34; ~steel M30 34 C30 41 37 41 37 36"},
    {"casting_rod",
     "~dark M8 41 L38 7; steel o19 33 6.5; red o19 33 2.6; -white M38 7 L40 36; ~gold M40 36 V40"},
    {"old_rod",
     "~wood M8 40 L20 29 L24 27 L36 12; ~bone M19 30 L25 26; -white M36 12 C30 20 38 24 33 32; "
     "green M29 33 L38 32 L34 42 Z"},
    {"tackle",
     "~steel M28 6 V27 C28 42 10 40 12 27; steel M12 21 L8 31 L17 29 Z; red o28 9 5; bone M23.5 8 "
     "H32.5 V11 H23.5 Z"},
    {"withy",
     "~green M9 42 C12 24 20 14 38 9; green M18 27 C10 25 10 19 12 16 C17 18 20 21 18 27 Z; green "
     "M27 15 C24 8 28 5 32 4 C34 9 32 13 27 15 Z; -white M38 9 V30; amber o38 32 3.2"},
    {"bamboo",
     "#amber M8 41 L36 9; -ink M13 31 L18 36; -ink M21 22 L26 27; -ink M29 13 L33 18; -white M37 9 "
     "V31; steel M33 31 H41 L37 40 Z"},
    {"patience",
     "~wood M8 36 L36 7; -white M36 7 V22; wood M7 39 H31 V43 H7 Z; green M16 39 C11 39 14 32 20 "
     "33 L34 36 L37 31 L40 32 L37 39 Z; amber o22 31 6.5; -ink M22 31 C25 31 25 28 22 28 C18 28 18 "
     "34 22 34"},
    {"shield",
     "blue M24 5 L40 10 V23 C40 34 32 40 24 44 C16 40 8 34 8 23 V10 Z; gold M21 8 H27 V40 L24 42 "
     "L21 40 Z; gold M9 18 H39 V24 H9 Z"},
    {"bulwark",
     "iron M10 5 H38 V39 L24 44 L10 39 Z; steel M15 11 H33 V35 L24 38 L15 35 Z; red M24 14 L30 23 "
     "L24 33 L18 23 Z"},
    {"round_shield",
     "wood o24 24 19; red M24 5 A19 19 0 0 1 43 24 H24 Z; red M24 43 A19 19 0 0 1 5 24 H24 Z; "
     "steel o24 24 6"},
    {"shutter",
     "wood M9 6 H39 V42 H9 Z; -ink M19 7 V41; -ink M29 7 V41; iron M8 12 H40 V17 H8 Z; iron M8 31 "
     "H40 V36 H8 Z"},
    {"buckler", "steel o24 24 16; iron o24 24 10.5; gold o24 24 5"},
    {"door",
     "wood M11 44 V16 C11 2 37 2 37 16 V44 Z; -ink M20 6 V43; -ink M28 6 V43; iron M11 19 H27 V23 "
     "H11 Z; iron M11 34 H27 V38 H11 Z; gold o32 28 2.8"},
    {"pavise",
     "green M12 4 H36 L39 9 V44 H9 V9 Z; bone M20 4 H28 V44 H20 Z; gold M24 14 L29 22 L24 30 L19 "
     "22 Z"},
    {"lid",
     "steel o24 26 17; iron o24 26 12; dark M18 20 C18 14 30 14 30 20 V25 H26 V21 H22 V25 H18 Z; "
     "-white M11 28 C10 22 13 16 18 14"},
};

}  // namespace kv::sample
