/*
 * Describes the behaviour tree classes to a class registry, which then knows them by the text
 * names given here. Each description ties such a name to a C++ member, accessor or small adapter
 * function. The names are separate from the C++ ones: renaming a member needs a change only to the
 * pointer, whereas changing a text breaks whoever looks it up.
 */
#include "home/behaviour/behaviour_classes.h"

#include "base/registry/class_builder.h"
#include "core/describe.h"
#include "home/behaviour/behavior_tree.h"
#include "home/behaviour/behavior_tree_mgr.h"
#include "home/behaviour/behavior_tree_mgr_cfg.h"

namespace rail::home {

void DescribeBehaviourTrees(ClassRegistry& classes) {
    classes.Include(DescribeCore);
    using ai::enReset;
    // The values come from the enumerators themselves, so renumbering the enum needs no change
    // here.
    classes.AddEnumeration<enReset>("Simple.BehaviorTree.enReset", {{"none", enReset::none},
                                                                    {"clearOnDisable", enReset::clearOnDisable},
                                                                    {"resetOnEnable", enReset::resetOnEnable}});
    // The name is read-only because ValueMgr finds its variables by it: after a renaming, the old
    // name would no longer find this variable. ShareVal goes through Get and Set, so this one
    // description of the base does without the value's own type.
    classes.Add<ai::ShareValueBase>("Simple.BehaviorTree.ShareValueBase")
        .ReadOnlyField("name", &ai::ShareValueBase::name)
        .Property("ShareVal", &ai::ShareValueBase::Get, &ai::ShareValueBase::Set)
        .Method("Reset", &ai::ShareValueBase::Reset);
    using Tree = ai::BehaviorTree;
    // The casts pick one overload each, as the address of an overloaded method is ambiguous by
    // itself. Both are registered as "Play" and differ in the number of arguments. The plus sign
    // before the GetValue lambda turns it into an ordinary function pointer.
    classes.Add<Tree, engine::Behaviour>("Simple.BehaviorTree.BehaviorTree")
        .Field("m_playFile", &Tree::m_playFile)
        .Field("m_playBehavior", &Tree::m_playBehavior)
        .Field("m_playOnEnable", &Tree::m_playOnEnable)
        .Field("m_resetType", &Tree::m_resetType)
        .Field("m_intervalSecond", &Tree::m_intervalSecond)
        .Field("m_runtimeUpdateCancel", &Tree::m_runtimeUpdateCancel)
        .Field("onCanUpdateTree", &Tree::onCanUpdateTree)
        .Property("BehaviorName", &Tree::BehaviorName)
        .Property("IsPlaying", &Tree::IsPlaying)
        .Property("IsTreeAcitve", &Tree::IsTreeAcitve)
        .Property("isUpdating", &Tree::isUpdating)
        .Property("RunCounter", &Tree::RunCounter)
        .Method("Play", static_cast<void (Tree::*)(std::string_view)>(&Tree::Play))
        .Method("Play", static_cast<void (Tree::*)(std::string_view, std::string_view)>(&Tree::Play))
        .Method("PlayAuto", &Tree::PlayAuto)
        .Method("RePlay", &Tree::RePlay)
        .Method("Pause", &Tree::Pause)
        .Method("Stop", &Tree::Stop)
        .Method("ReCreate", &Tree::ReCreate)
        .Method("CallUpdate", &Tree::CallUpdate)
        .Method(
            "GetValue", +[](Tree& tree, const String& name) { return tree.Variables().GetValue(name); })
        .Method("SetOwner", &Tree::SetOwner)
        .Method("ClearOwner", &Tree::ClearOwner);
    using Registry = ai::BehaviorTreeMgr;
    // GetValue asks for no particular type, so it returns a variable of whatever kind was
    // declared, or null if there is none. Its first use may load the manifest. Callers must pair
    // Lock with Unlock, or StopAll and PauseAll stay refused.
    classes.Add<Registry, engine::Behaviour>("Simple.BehaviorTree.BehaviorTreeMgr")
        .StaticProperty("instance", &Registry::instance)
        .Method("StopAll", &Registry::StopAll)
        .Method("PauseAll", &Registry::PauseAll)
        .Method("PlayAll", &Registry::PlayAll)
        .Method(
            "GetValue", +[](Registry& registry, const String& name) { return registry.Variables().GetValue(name); })
        .Method("Clear", &Registry::Clear)
        .Method("Lock", &Registry::Lock)
        .Method("Unlock", &Registry::Unlock);
    classes.Add<ai::BehaviorTreeMgrCfg, Object>("Simple.BehaviorTree.BehaviorTreeMgrCfg")
        .Static("PreLoad", &ai::BehaviorTreeMgrCfg::PreLoad);
}

}  // namespace rail::home
