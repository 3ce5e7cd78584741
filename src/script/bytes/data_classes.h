/*
 * Holds the one list of stream methods that scripts see, so that stream classes offer the same
 * names. DescribeData is a template that binds members of T by name, so T needs each of them, but
 * no common base class is demanded here. A class's own describing function calls it on its builder
 * and then adds what is special to that class.
 */
#pragma once

#include "base/registry/class_builder.h"
#include "script/bytes/byte_array.h"

namespace rail::as3r {

// Registers the typed read and write methods that all data streams have.
template <class T>
void DescribeData(ClassBuilder<T>& described) {
    // The byte order can be reached as a property and through its get and set methods alike. Casts
    // pick one overload where a class may have several: writeBytes from another array, and
    // writeFloat with a float. The pairs of zeros are defaults for offset and length, where a
    // length of 0 means all that is left.
    described.Property("endian", &T::getEndian, &T::setEndian)
        .Property("bytesAvailable", &T::getBytesAvailable)
        .Method("getEndian", &T::getEndian)
        .Method("setEndian", &T::setEndian)
        .Method("getBytesAvailable", &T::getBytesAvailable)
        .Method("readBoolean", &T::readBoolean)
        .Method("readByte", &T::readByte)
        .Method("readBytes", &T::readBytes, {0u, 0u})
        .Method("readUnsignedByte", &T::readUnsignedByte)
        .Method("readShort", &T::readShort)
        .Method("readUnsignedShort", &T::readUnsignedShort)
        .Method("readInt", &T::readInt)
        .Method("readUnsignedInt", &T::readUnsignedInt)
        .Method("readDouble", &T::readDouble)
        .Method("readFloat", &T::readFloat)
        .Method("readUTF", &T::readUTF)
        .Method("readUTFBytes", &T::readUTFBytes)
        .Method("readMultiByte", &T::readMultiByte)
        .Method("readObject", &T::readObject)

        .Method("getObjectEncoding", &T::getObjectEncoding)
        .Method("setObjectEncoding", &T::setObjectEncoding)
        .Method("writeBoolean", &T::writeBoolean)
        .Method("writeByte", &T::writeByte)
        .Method("writeBytes", static_cast<void (T::*)(ByteArray&, std::uint32_t, std::uint32_t)>(&T::writeBytes),
                {0u, 0u})
        .Method("writeShort", &T::writeShort)
        .Method("writeInt", &T::writeInt)
        .Method("writeUnsignedInt", &T::writeUnsignedInt)
        .Method("writeDouble", &T::writeDouble)
        .Method("writeFloat", static_cast<void (T::*)(float)>(&T::writeFloat))
        .Method("writeUTF", &T::writeUTF)
        .Method("writeUTFBytes", &T::writeUTFBytes)
        .Method("writeMultiByte", &T::writeMultiByte)
        .Method("writeObject", &T::writeObject);
}

}  // namespace rail::as3r
