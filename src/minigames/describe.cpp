/*
 * Registers the minigame classes in a ClassRegistry, after the data classes that they build on.
 */
#include "minigames/describe.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "data/framework/record_methods.h"
#include "minigames/monopoly_manager.h"
#include "minigames/volleyball.h"
#include "records/volley_serve_pos_fvo.h"
#include "records/volleyball_config_ca.h"

namespace rail {

void DescribeMinigames(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.Add<MonopolyManager, ManagerBase>("MonopolyManager");
    // GetRandomServePos is a free function that takes the config by reference, registered here as
    // a method of that record.
    RecordMethods<VolleyballConfigCA>().Method("GetRandomServePos", GetRandomServePos);
}

}  // namespace rail
