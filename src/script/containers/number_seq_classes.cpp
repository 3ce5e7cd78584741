/*
 * Registers the script framework's sequences of 32-bit integers and doubles under their script
 * names.
 */
#include "script/containers/seq_classes.h"

namespace rail {

void DescribeNumberSeqs(ClassRegistry& classes) {
    DescribeFrameworkSeq<std::int32_t>(classes, "as3R.Seq<Int32>");
    DescribeFrameworkSeq<double>(classes, "as3R.Seq<Double>");
}

}  // namespace rail
