#pragma once

#include "data/framework/product.h"

namespace rail {

// A product that reads its record as what it is.
template <class Record, class Base = Product>
class RecordKeeper : public Base {
public:
    Record& ca() const { return static_cast<Record&>(Base::ca()); }
};

}  // namespace rail
