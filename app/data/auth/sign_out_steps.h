#pragma once
#include "platform/state/provider.h"

#include <functional>

// Clears what a store keeps of a user on this device. `userId` is empty when it isn't known who was signed
// in; then only what belongs to no particular user can go.
using SignOutStep = std::function<Task<>(QString userId)>;

// What a sign-out clears, in this order. Every store that keeps something of a user adds its step in the
// source; a step holds what it clears, never `ref`. It may be repeated, also while another user is signed in: what the
// end of the program cuts off, the next start does.
extern const Provider<QList<SignOutStep>> signOutStepsProvider;
// What goes with a deleted account besides: settings and keys that wait here while their user is signed out.
extern const Provider<QList<SignOutStep>> accountDeletionStepsProvider;
