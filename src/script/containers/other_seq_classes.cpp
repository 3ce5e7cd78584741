/*
 * Registers the script framework's sequences of booleans and strings under their script names.
 */
#include "script/containers/seq_classes.h"

namespace rail {

void DescribeOtherSeqs(ClassRegistry& classes) {
    DescribeFrameworkSeq<bool>(classes, "as3R.Seq<Boolean>");
    DescribeFrameworkSeq<String>(classes, "as3R.Seq<String>");
}

}  // namespace rail
