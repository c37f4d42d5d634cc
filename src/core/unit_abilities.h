// What units can do beyond their numbers: the words of the columns `roles`, `munition` and `raid` in the
// dictionary table `units`.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace core {

template <class Value>
struct Named {
  std::string_view name;
  Value value;
};

// Returns null if the list doesn't contain this name.
template <class Value, std::size_t N>
constexpr const Value* find(const Named<Value> (&list)[N], std::string_view name) {
  for (const auto& [known, value] : list)
    if (known == name) return &value;
  return nullptr;
}

enum class Role : std::uint8_t {
  antiAir,
  longRange,
  rocketLauncher,
  selfPropelled,
  towable,
  machineGunner,
  mortar,
  ranger,
  keepsFacing,
  tow,
  miner,
  medic,
  neverDigsIn,
  flamethrower,
  gunOnlyAtVehicles,
  twoTurrets,
  fighter,
  noTakeoff,
  unbuildable,
  exported,
};

// A unit can have any number of roles, with a space between two of them.
constexpr Named<Role> ROLES[] = {
    // Guns. Without one of the first four roles, a gun is a field gun.
    {"anti_air", Role::antiAir},                // fires at planes, too; battles count it as a vehicle
    {"long_range", Role::longRange},            // fires at places, not at units
    {"rocket_launcher", Role::rocketLauncher},  // fires salvos at places
    {"self_propelled", Role::selfPropelled},    // long-range gun on tracks: fires without deploying
    {"towable", Role::towable},                 // a tractor can move it; needs `towing_distance`
    // Soldiers.
    {"machine_gunner", Role::machineGunner},  // can't be ordered into houses, and can't lie down
    {"mortar", Role::mortar},                 // the same, with a mortar
    {"ranger", Role::ranger},                 // enemies notice it only after it has fired, or in a house
    {"keeps_facing", Role::keepsFacing},      // doesn't look around while it is idle
    // Vehicles.
    {"tow", Role::tow},      // tows guns
    {"miner", Role::miner},  // lays mines
    {"medic", Role::medic},  // `heals` soldiers instead of vehicles
    {"never_digs_in", Role::neverDigsIn},
    {"two_turrets", Role::twoTurrets},  // `machine_gun_rotation_angles` contains the place of the second one
    // Soldiers and vehicles.
    {"flamethrower", Role::flamethrower},
    {"gun_only_at_vehicles", Role::gunOnlyAtVehicles},  // fires the machine gun at all others
    // Planes.
    {"fighter", Role::fighter},       // shoots down other planes while it patrols
    {"no_takeoff", Role::noTakeoff},  // the base doesn't show it when it leaves the airfield
    // Factories.
    {"unbuildable", Role::unbuildable},
    {"exported", Role::exported},  // allies can build it, too; they can always build tanks
};

enum class Munition : std::uint8_t {
  none,
  shell,        // of most guns; hits at once
  autocannon,   // hits at once, too, but doesn't hurt soldiers near the target
  bullets,      // of rifles and machine guns
  flame,        // also burns units in front of the target and behind it
  flak,         // hits planes at once; bursts on or beside a target on the ground
  aimedBullet,  // anti-tank rifle
  grenade,      // with a rocket; vehicles can fire it, too
  mortarBomb,
  charge,        // thrown grenade; vehicles can fire it, too
  heavyRocket,   // of the assault mortar tank
  salvoRocket,   // five at a time from a launcher
  barrageShell,  // of long-range guns
  bomb,          // of planes
  planeGun,
  mine,
};

// What a unit's main gun fires. An empty cell means: what is usual for its roles, else `charge` for soldiers
// and `shell` for all others.
constexpr Named<Munition> MUNITIONS[] = {
    {"shell", Munition::shell},
    {"autocannon", Munition::autocannon},
    {"aimed_bullet", Munition::aimedBullet},
    {"grenade", Munition::grenade},
    {"charge", Munition::charge},
    {"heavy_rocket", Munition::heavyRocket},
};

enum class RaidKind : std::uint8_t {
  bomb,
  bombs,
  carpet,
  heavyCarpet,
  strafe,
  huntWithGuns,
  huntWithBombs,
  patrol,
};

// What a plane does. Planes with `passengers` drop them instead.
constexpr Named<RaidKind> RAIDS[] = {
    {"bomb", RaidKind::bomb},                 // drops one bomb on the target
    {"bombs", RaidKind::bombs},               // a row of five bombs
    {"carpet", RaidKind::carpet},             // two rows of 13 bombs
    {"heavy_carpet", RaidKind::heavyCarpet},  // two rows of ten bombs, and one more in the middle
    {"strafe", RaidKind::strafe},             // fires its guns along eleven cells
    {"hunt_guns", RaidKind::huntWithGuns},    // chooses its target itself, and fires along seven cells
    {"hunt_bombs",
     RaidKind::huntWithBombs},     // chooses its target itself, and drops three rows of three bombs
    {"patrol", RaidKind::patrol},  // crosses the map again and again
};

}
