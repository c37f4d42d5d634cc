// Requests for Windows::open() that open windows of the shop. kit/open_windows.h declares those that the home base
// opens, too.
#pragma once

namespace shop {

struct OpenPromoCodes {};    // a page of the settings; its middle is at the parent's origin
struct OpenFreeCoins {};     // coins for installing other games; registered when the server has adverts
struct RestorePurchases {};  // asks the app store for earlier purchases; open() always returns null
struct OpenMedalsShop {};    // packs of medals, and a building that comes with more land
struct OpenPacksShop {};     // packs of resources and packs of units
struct OpenFreePremium {};

}
