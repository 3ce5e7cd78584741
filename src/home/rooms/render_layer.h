/*
 * Sets one layer number on each object that a walk through a subtree visits.
 */
#pragma once

#include "ui/support/extension.h"

namespace rail::home {

// Includes inactive descendants.
inline void SetLayerOfTree(engine::GameObject& root, int layer) {
    ui::ForEachInSubtree(root.GetTransform(), [&](engine::Transform& part) { part.Owner().layer = layer; });
}

}  // namespace rail::home
