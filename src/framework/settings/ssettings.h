#pragma once

#include <string>

#include "base/error/exception.h"
#include "base/object/shared.h"
#include "base/registry/class.h"
#include "core/util/one_instance.h"
#include "framework/settings/sasset.h"
#include "framework/settings/utils_sassets.h"

namespace rail {

class SAssetException : public Exception {
public:
    SAssetException(std::string_view iAssetName, std::string_view iMessage)
        : Exception(std::string(iAssetName) + ":" + std::string(iMessage)) {}
    std::string_view TypeName() const override { return "SAssetException"; }
};

// A settings asset with its values. `TAsset` is the derived class; the game uses its one packaged instance.
template <class TAsset, class TBody>
class SValuesAsset : public SAsset {
public:
    JsonData& Values() override { return body; }

    TBody body;

protected:
    SValuesAsset() : SAsset(false, 0) {}

    // Logs an error and returns null if it isn't packaged. The miss isn't cached.
    static TAsset* FindInstance() {
        Shared<TAsset>& instance = OneInstance<Shared<TAsset>>::Get();
        if (!instance)
            instance = Shared<TAsset>(static_cast<TAsset*>(UtilsSAssets::LoadAssetSync(ClassIn(slotOf<TAsset>))));
        return instance.Get();
    }
};

// Settings that consist of one record.
template <class TAsset, class TData>
class SSettings : public SValuesAsset<TAsset, TData> {
public:
    static TAsset& GetInstance() {
        TAsset* instance = SSettings::FindInstance();
        if (instance == nullptr) throw SAssetException(ClassIn(slotOf<TAsset>).ShortName(), "Instance Failed!");
        return *instance;
    }
};

// Settings that consist of a list of keyed records.
template <class TAsset, class TBody>
class SListSettings : public SValuesAsset<TAsset, TBody> {
public:
    static TAsset* GetInstance() { return SListSettings::FindInstance(); }

protected:
    bool LogsClearing() const override { return false; }
};

}  // namespace rail
