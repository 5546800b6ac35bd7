/*
 * Holds the pictures of what is worn, from head to foot, then of backs, necks, ears and fingers,
 * as text in the small language described in the header. Nothing is drawn or checked here: the
 * compiler sees only strings, so a slip in a material or a path does not stop the build. The
 * header has to be included, because its extern declaration is what makes this const table visible
 * to other files. The views point at string literals, which last as long as the program. The
 * vector itself is filled at start-up, so initialisers of globals elsewhere must not count on it.
 */
#include "sampleworld/drawings.h"

namespace kv::sample {

// Later layers cover earlier ones: the ring's hoop starts at y 20 and its stone, drawn after it,
// reaches y 21 and hides the join. An arc cannot end where it starts, or it would vanish, so
// closed hoops stop 0.1 short: M24 20 A11 11 0 1 0 24.1 20 runs from the top almost all round a
// centre near 24 31. Strings broken over lines are joined with nothing between, so the space
// before a break matters; without it the helmet's "15 " and "18" would become 1518. Each picture
// is complete in itself, with no & or < layers.
const std::vector<Drawing> CLOTHES_DRAWINGS{
    {"helmet",
     "steel M9 28 C9 3 39 3 39 28 V41 H31 V29 H27 V35 H21 V29 H17 V41 H9 Z; -white M14 26 C14 15 "
     "18 10 23 9; gold M22 5 H26 V29 H22 Z"},
    {"hood",
     "green M24 4 C38 8 43 26 41 43 H7 C5 26 10 8 24 4 Z; dark M24 14 C33 16 35 30 31 39 H17 C13 "
     "30 15 16 24 14 Z"},
    {"cap",
     "red M8 27 C8 11 38 9 38 27 Z; leather M7 26 H33 C41 26 45 30 44 35 C36 31 22 32 7 32 Z; gold "
     "o23 12 2.6"},
    {"circlet",
     "~gold M8 20 C10 34 38 34 40 20; blue M24 17 L30 26 L24 35 L18 26 Z; gold o9 19 2.6; gold o39 "
     "19 2.6"},
    {"kettle_hat",
     "iron M13 26 C13 5 35 5 35 26 Z; steel M4 30 C10 22 38 22 44 30 C36 36 12 36 4 30 Z; -white "
     "M17 20 C18 15 20 12 23 12; ~leather M14 34 C16 42 32 42 34 34"},
    {"crown",
     "gold M8 38 L5 15 L15 25 L24 9 L33 25 L43 15 L40 38 Z; red o24 31 3.4; blue o14 32 2.4; blue "
     "o34 32 2.4; gold o24 8 2.4"},
    {"mask",
     "bone M8 12 C18 7 30 7 40 12 C41 28 34 40 24 43 C14 40 7 28 8 12 Z; dark M13 20 C17 17 21 19 "
     "21 23 C17 25 14 24 13 20 Z; dark M35 20 C31 17 27 19 27 23 C31 25 34 24 35 20 Z; -red M24 25 "
     "V30; -red M18 33 C22 36 26 36 30 33"},
    {"fur_hat",
     "leather M11 21 C11 6 37 6 37 21 Z; fur M7 20 H41 V30 H7 Z; fur M7 29 H15 V43 C10 43 7 39 7 "
     "34 Z; fur M41 29 H33 V43 C38 43 41 39 41 34 Z; gold o24 25 2.6"},
    {"gloves",
     "leather M14 43 V29 L7 21 L11 17 L16 21 V10 H20 V7 H25 V8 H30 V11 H34 V43 Z; -ink M20 11 V21; "
     "-ink M25 10 V21; -ink M30 12 V21; gold M14 37 H34 V42 H14 Z"},
    {"gauntlets",
     "steel M15 31 L7 22 L11 18 L16 21 V9 H34 V31 Z; -iron M22 9 V20; -iron M28 9 V20; steel M11 "
     "30 H37 L41 44 H8 Z; -iron M11 36 H38"},
    {"bracers",
     "leather M12 7 H36 L33 41 H15 Z; ~gold M14 15 H34 M15 24 H33 M16 33 H32; steel o24 15 2.6; "
     "steel o24 24 2.6; steel o24 33 2.6"},
    {"mittens",
     "red M15 33 V26 L8 19 C10 14 14 15 17 19 C17 4 35 4 35 18 V33 Z; bone M13 33 H37 V43 H13 Z; "
     "-white M21 16 L30 24; -white M30 16 L21 24"},
    {"long_gloves",
     "dark M17 44 V24 L10 16 L14 12 L18 16 V7 C18 4 33 4 33 8 V44 Z; -violet M23 7 V16; -violet "
     "M28 7 V16; violet M17 38 H33 V44 H17 Z; violet M17 28 H33 V31 H17 Z"},
    {"vambraces",
     "iron M13 6 C18 9 30 9 35 6 L33 42 C28 39 20 39 15 42 Z; steel M24 11 L30 22 L24 35 L18 22 Z; "
     "gold o24 22 3"},
    {"half_gloves",
     "green M13 43 V30 L8 24 L12 20 L15 23 V18 H35 V43 Z; skin M16 18 V9 H21 V18 Z; skin M21 18 V6 "
     "H26 V18 Z; skin M26 18 V7 H31 V18 Z; skin M31 18 V11 H35 V18 Z; skin M8 24 L5 20 L8 17 L12 "
     "20 Z"},
    {"sleeves",
     "blue M11 6 H26 L22 42 H7 Z; blue M25 8 H41 L41 43 H27 Z; gold M7.5 36 H22.5 L22 42 H7 Z; "
     "gold M27 37 H41 V43 H27 Z"},
    {"cuirass",
     "steel M12 7 L19 6 C21 13 27 13 29 6 L36 7 L40 20 L36 23 V40 C30 44 18 44 12 40 V23 L8 20 Z; "
     "-iron M24 13 V41; -iron M14 30 C20 33 28 33 34 30; -white M15 12 V24"},
    {"mail_shirt",
     "iron M13 7 L19 6 C21 11 27 11 29 6 L35 7 L44 20 L37 25 V42 H11 V25 L4 20 Z; -white M14 17 "
     "L18 20 L22 17 L26 20 L30 17 L34 20; -white M14 25 L18 28 L22 25 L26 28 L30 25 L34 28; -white "
     "M14 33 L18 36 L22 33 L26 36 L30 33 L34 36"},
    {"jacket",
     "leather M13 7 L20 6 L24 15 L28 6 L35 7 L44 31 L37 33 L34 25 V42 H14 V25 L11 33 L4 31 Z; -ink "
     "M24 15 V42; gold o27 21 1.5; gold o27 28 1.5; gold o27 35 1.5"},
    {"robe",
     "violet M16 5 C20 10 28 10 32 5 L43 28 L36 31 L33 24 L38 44 H10 L15 24 L12 31 L5 28 Z; gold "
     "M21.5 9 H26.5 V44 H21.5 Z; amber M15 23 H33 V27 H15 Z"},
    {"breastplate",
     "gold M10 8 L20 10 H28 L38 8 L37 27 L24 42 L11 27 Z; -ink M24 11 V40; red M24 16 L29 22 L24 "
     "29 L19 22 Z; -white M14 13 V25"},
    {"doublet",
     "red M13 7 L20 6 L24 10 L28 6 L35 7 L42 24 L36 26 L33 21 V33 L36 41 H12 L15 33 V21 L12 26 L6 "
     "24 Z; dark M14 31 H34 V35 H14 Z; -white M24 11 V30; -white M19 12 V30; -white M29 12 V30"},
    {"brigandine",
     "green M12 7 L19 6 C21 12 27 12 29 6 L36 7 L39 21 L35 23 V41 H13 V23 L9 21 Z; gold o18 18 "
     "1.7; gold o24 18 1.7; gold o30 18 1.7; gold o18 26 1.7; gold o24 26 1.7; gold o30 26 1.7; "
     "gold o18 34 1.7; gold o24 34 1.7; gold o30 34 1.7"},
    {"tunic",
     "bone M13 7 L19 6 L24 12 L29 6 L35 7 L43 18 L37 23 L34 19 L36 42 H12 L14 19 L11 23 L5 18 Z; "
     "leather M13.5 28 H34.5 V32 H13.5 Z; -leather M24 12 V20; -red M13 39 H35"},
    {"greaves",
     "steel M9 5 H22 L20 26 L21 43 H10 L11 26 Z; steel M26 5 H39 L37 26 L38 43 H27 L28 26 Z; gold "
     "o15.5 13 3.6; gold o32.5 13 3.6; -white M15.5 22 V40; -white M32.5 22 V40"},
    {"trousers",
     "wood M11 6 H37 L40 43 H28 L24 20 L20 43 H8 Z; leather M11 6 H37 V11 H11 Z; gold M21 5.5 H27 "
     "V11.5 H21 Z"},
    {"cuisses",
     "iron M11 5 H37 L38 13 H10 Z; steel M10 13 H22 L21 31 L15 34 L9 31 Z; steel M26 13 H38 L39 31 "
     "L33 34 L27 31 Z; leather M10 33 H21 V43 H10 Z; leather M27 33 H38 V43 H27 Z"},
    {"war_skirt",
     "leather M11 7 H37 V14 H11 Z; red M11 14 H17.5 L15 42 L6 39 Z; steel M17.5 14 H24 V43 L15 42 "
     "Z; steel M24 14 H30.5 L33 42 L24 43 Z; red M30.5 14 H37 L42 39 L33 42 Z; gold o24 10.5 2.4"},
    {"hose",
     "green M12 6 H24 V20 L21 36 L26 42 H11 Z; red M24 6 H36 L38 42 H28 L25 36 L24 20 Z; gold M12 "
     "6 H36 V10 H12 Z"},
    {"loose_trousers",
     "violet M13 6 H35 C45 20 44 33 37 38 H28 C24 32 25 26 24 20 C23 26 24 32 20 38 H11 C4 33 3 20 "
     "13 6 Z; gold M12 5 H36 V11 H12 Z; gold M11 38 H20 V42 H11 Z; gold M28 38 H37 V42 H28 Z"},
    {"mail_leggings",
     "iron M11 6 H37 L39 42 H28 L24 20 L20 42 H9 Z; leather M11 6 H37 V11 H11 Z; -white M12 18 L15 "
     "21 L18 18 L21 21; -white M11 27 L14 30 L17 27 L20 30; -white M27 21 L30 18 L33 21 L36 18; "
     "-white M28 30 L31 27 L34 30 L37 27; -white M11 35 L14 38 L17 35; -white M31 35 L34 38 L37 "
     "35"},
    {"breeches",
     "blue M11 7 H37 L39 31 H28 L24 20 L20 31 H9 Z; gold M11 7 H37 V12 H11 Z; bone M11 31 H19 L18 "
     "43 H12 Z; bone M29 31 H37 L36 43 H30 Z"},
    {"boots",
     "leather M12 6 H26 V27 L39 33 V41 H12 Z; dark M11 39 H40 V43 H11 Z; gold M12 11 H26 V15 H12 "
     "Z"},
    {"shoes",
     "wood M7 22 H20 C24 28 34 27 41 32 V38 H7 Z; dark M6 37 H42 V41 H6 Z; gold M19 23 L25 26 L21 "
     "31 L16 28 Z"},
    {"sandals",
     "bone M6 34 C14 31 34 31 42 34 V39 H6 Z; ~leather M11 33 C12 17 22 15 24 33 M24 33 C28 24 34 "
     "25 35 33; ~leather M12 22 H20"},
    {"clogs",
     "amber M6 23 C10 19 18 20 21 24 C30 22 37 25 43 22 C44 32 38 39 28 39 H8 Z; dark M9 24 C12 21 "
     "17 22 19 25 C17 28 11 28 9 24 Z; -white M26 28 C32 29 37 28 40 25"},
    {"thigh_boots",
     "dark M15 3 H30 V29 L41 34 V41 H15 Z; red M14 3 H31 L29 13 H16 Z; gold M14 39 H42 V43 H14 Z"},
    {"felt_boots",
     "iron M13 6 C18 4 24 4 28 6 V27 C37 27 42 31 41 41 H13 Z; bone M12 5 H29 V12 H12 Z; -white "
     "M18 20 L23 25; -white M23 20 L18 25"},
    {"footwraps",
     "bone M15 8 H27 V27 L39 34 V41 H13 Z; -leather M15 14 L27 11; -leather M15 21 L27 18; "
     "-leather M15 28 L27 25; -leather M14 35 L30 29; -leather M22 41 L36 33"},
    {"bast_shoes",
     "amber M6 27 L20 24 L27 29 L42 33 V40 H6 Z; -leather M11 27 L23 40; -leather M18 25 L33 40; "
     "-leather M14 40 L24 27; -leather M24 40 L32 31; ~leather M14 26 C11 17 20 12 22 7 M14 26 C26 "
     "22 14 14 24 12"},
    {"cloak",
     "red M16 6 H32 L42 43 C32 38 16 38 6 43 Z; gold M15 5 H33 V11 H15 Z; -ink M18 13 L13 38; -ink "
     "M30 13 L35 38"},
    {"cape",
     "violet M14 8 H34 L40 31 L33 29 L28 34 L24 30 L20 34 L15 29 L8 31 Z; gold o18 10 3; gold o30 "
     "10 3; ~gold M18 10 C21 14 27 14 30 10"},
    {"mantle",
     "blue M16 9 L9 43 H39 L32 9 Z; bone M11 7 C18 17 30 17 37 7 L42 18 C30 29 18 29 6 18 Z; dark "
     "o16 17 1.3; dark o24 21 1.3; dark o32 17 1.3"},
    {"felt_coat",
     "dark M17 6 H31 L44 17 L42 43 H6 L4 17 Z; -iron M24 8 V42; fur M15 4 H33 V11 H15 Z"},
    {"sail",
     "wood M21 4 H26 V44 H21 Z; bone M24 7 C40 12 42 28 40 36 C32 34 18 34 10 38 C14 27 14 16 24 7 "
     "Z; -red M15 19 C24 17 33 19 39 21; -red M14 28 C24 26 33 27 41 29"},
    {"shawl",
     "pink M6 11 C18 18 30 18 42 11 L24 39 Z; -white M12 17 C20 22 28 22 36 17; -white M17 24 C22 "
     "27 26 27 31 24; ~pink M21 39 V43 M27 39 V43 M14 29 V33 M34 29 V33"},
    {"shroud",
     "snow M24 4 C36 7 38 22 40 43 L34 39 L29 44 L24 39 L19 44 L14 39 L8 43 C10 22 12 7 24 4 Z; "
     "dark o19 19 2.6; dark o29 19 2.6"},
    {"rain_cape",
     "green M24 4 L31 12 C40 20 42 32 41 41 H7 C6 32 8 20 17 12 Z; -white M13 33 V37; -white M20 "
     "26 V30; -white M28 29 V33; -white M35 32 V36; gold o24 15 2.4"},
    {"necklace",
     "~gold M9 8 C11 27 37 27 39 8; blue M24 21 L31 30 L24 42 L17 30 Z; -white M21 30 L24 25"},
    {"amulet",
     "~leather M12 6 L24 22 L36 6; gold o24 30 11; violet o24 30 6; -white M21 29 C21 27 22 26 24 "
     "26"},
    {"beads",
     "red o9 12 4.2; red o11 21 4.2; red o17 29 4.2; red o31 29 4.2; red o37 21 4.2; red o39 12 "
     "4.2; amber o24 34 6"},
    {"torc",
     "#gold M18 39 C2 34 2 8 24 8 C46 8 46 34 30 39; gold o18 39 4.6; gold o30 39 4.6; -ink M11 15 "
     "L14 18; -ink M37 15 L34 18; -ink M24 6 V10"},
    {"locket",
     "~steel M10 6 C14 18 20 18 24 20 C28 18 34 18 38 6; gold M24 43 C10 34 11 22 18 21 C22 21 24 "
     "24 24 26 C24 24 26 21 30 21 C37 22 38 34 24 43 Z; -ink M24 27 V40"},
    {"charm",
     "~leather M11 6 C14 15 20 18 24 21 C28 18 34 15 37 6; bone M22 19 C34 20 35 34 20 43 C25 34 "
     "24 28 18 24 Z; red M17 18 H30 V23 H17 Z"},
    {"chain",
     "~steel M9 7 A5 5 0 1 0 9.1 7 M15 18 A5 5 0 1 0 15.1 18 M24 26 A5 5 0 1 0 24.1 26 M33 18 A5 5 "
     "0 1 0 33.1 18 M39 7 A5 5 0 1 0 39.1 7"},
    {"pouch_charm",
     "~leather M13 5 C16 12 21 15 24 18 C27 15 32 12 35 5; green M17 20 H31 C40 32 36 42 24 42 C12 "
     "42 8 32 17 20 Z; ~gold M17 21 H31; -white M24 27 V37; -white M19 32 H29"},
    {"earring",
     "~gold M24 20 C14 18 16 5 25 6 C32 7 32 14 30 17; gold o24 21 3.2; blue M24 25 C33 33 31 43 "
     "24 43 C17 43 15 33 24 25 Z; -white M21 36 C20 33 22 31 23 30"},
    {"pendant",
     "~steel M24 14 C18 13 18 5 24 5 C30 5 29 11 28 12; steel M18 15 H30 L34 20 H14 Z; red M16 22 "
     "H32 L24 43 Z"},
    {"ear_hoop",
     "#gold M27 10 A15 15 0 1 1 21 10; gold o27 10 2.6; steel o21 10 2.6; -white M12 26 C13 32 17 "
     "36 21 37"},
    {"drop",
     "~gold M24 16 C17 14 18 5 25 6 C30 7 30 12 28 14; teal M24 15 C35 28 35 43 24 43 C13 43 13 28 "
     "24 15 Z; -white M19 34 C18 30 20 26 22 24"},
    {"ear_cuff",
     "#steel M31 9 C15 4 8 18 13 30 C17 40 29 41 34 34; ~violet M13 21 H20; violet o30 9 3.6; "
     "violet o34 34 3.6"},
    {"stud",
     "~steel M30 30 L40 40; gold o22 22 14; red o22 22 9; -white M17 20 C18 17 20 16 23 16"},
    {"little_fish",
     "~gold M30 9 C30 4 38 4 38 11; blue M6 26 C13 12 27 12 34 23 L43 15 V37 L34 29 C27 40 13 40 6 "
     "26 Z; dark o15 24 2.2; -white M21 19 V33"},
    {"little_bell",
     "~gold M24 12 C18 11 19 4 25 5 C30 6 29 10 27 11; steel M11 34 C14 28 13 14 24 14 C35 14 34 "
     "28 37 34 Z; ~steel M10 35 H38; gold o24 40 3.6; -white M18 29 C18 23 19 20 22 18"},
    {"ring",
     "#gold M24 20 A11 11 0 1 0 24.1 20; red M24 3 L33 11 L24 21 L15 11 Z; -white M19 11 L24 7"},
    {"signet",
     "#steel M24 21 A10.5 10.5 0 1 0 24.1 21; steel M13 5 H35 V20 H13 Z; -ink M24 8 V17; -ink M18 "
     "12.5 H30"},
    {"seal_ring",
     "#gold M24 21 A10.5 10.5 0 1 0 24.1 21; gold o24 13 10; red o24 13 6.5; -white M21 13 H27; "
     "-white M24 10 V16"},
    {"band", "#iron M24 8 A16 16 0 1 0 24.1 8; -white M11 22 C12 15 17 11 22 11"},
    {"coil",
     "#green M35 14 C26 5 10 10 10 25 C10 41 36 42 37 27 C38 16 19 15 19 26 C19 32 27 33 29 29; "
     "green M31 10 L43 8 L39 20 Z; red o37 13 1.6"},
    {"wedding_ring",
     "~gold M17 13 A12 12 0 1 0 17.1 13 M31 13 A12 12 0 1 0 31.1 13; snow M31 5 L36 10 L31 16 L26 "
     "10 Z"},
    {"beetle_ring",
     "#gold M24 23 A9.5 9.5 0 1 0 24.1 23; ~dark M12 8 L36 20 M36 8 L12 20; teal M24 4 C33 4 35 13 "
     "33 18 C31 24 17 24 15 18 C13 13 15 4 24 4 Z; -ink M24 9 V22; dark M17 9 C19 3 29 3 31 9 Z"},
    {"little_ring", "~gold M24 20 A9 9 0 1 0 24.1 20; pink o24 15 5.6; -white M22 14 L24 12"},
};

}  // namespace kv::sample
