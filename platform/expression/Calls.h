#pragma once
// Reading an object's fields and calling its functions.

#include <string_view>
#include <vector>

#include "platform/expression/Node.h"

namespace expression {

/// Where a step finds its object: in the scope, or in the result of another step.
struct ObjectSource {
    const Class* type = nullptr; // nullptr when only the evaluation knows it
    std::size_t index = 0;       // in the scope
    NodePtr node = nullptr;

    ObjectRef get(Objects objects) const
    {
        return node ? node->value(objects).toObject() : ObjectRef{objects[index], type};
    }
};

/// The object itself, as a formula names it.
NodePtr makeObject(ObjectSource source, std::size_t place);

/// What a formula says about a member: its name, empty for the object's default item, and the arguments.
struct Request {
    std::string_view name;
    std::size_t place;
    bool called = false; // with arguments, be it ()
    std::vector<NodePtr> arguments = {};
};

/// An unknown member, or one that doesn't take these arguments, is an error here when the object's class is known, and
/// else when it is evaluated.
NodePtr makeMember(ObjectSource source, Request request);

}
