#pragma once

namespace rail::train {

template <auto member>
struct MemberObject;

template <class Owner, class Member, Member Owner::*member>
struct MemberObject<member> {
    static Member* Get(const Owner& owner) { return const_cast<Member*>(&(owner.*member)); }
};

// The getter of a property through which scripts reach an object that is a data member of another.
template <auto member>
constexpr auto memberObject = &MemberObject<member>::Get;

}  // namespace rail::train
