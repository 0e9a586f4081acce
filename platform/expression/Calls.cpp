#include "platform/expression/Calls.h"

#include <algorithm>
#include <array>

#include "platform/text/Text.h"

namespace expression {

namespace {

constexpr int wrongNumberOfArguments = 450;
constexpr int unknownMember = 438;

class Object final : public Node
{
public:
    Object(ObjectSource source, std::size_t place) : Node(Type::object, place), m_source(std::move(source))
    {
        objectClass = m_source.type;
    }
    Value value(Objects objects) const override { return m_source.get(objects); }

private:
    ObjectSource m_source;
};

class StoredNumber final : public NumberNode
{
public:
    StoredNumber(Field field, std::size_t place) : NumberNode(place), m_field(field) {}
    double number(Objects objects) const override { return m_field(objects); }
    const Field* field() const override { return &m_field; }

private:
    Field m_field;
};

class NumberMember final : public NumberNode
{
public:
    NumberMember(ObjectSource source, const Member& member, std::size_t place)
        : NumberNode(place), m_source(std::move(source)), m_read(member.number)
    {
    }
    double number(Objects objects) const override
    {
        const void* object = m_source.get(objects).object;
        return located(place, [&] { return m_read(object); });
    }

private:
    ObjectSource m_source;
    double (*m_read)(const void* object);
};

class BooleanMember final : public BooleanNode
{
public:
    BooleanMember(ObjectSource source, const Member& member, std::size_t place)
        : BooleanNode(place), m_source(std::move(source)), m_read(member.number)
    {
    }
    bool truth(Objects objects) const override
    {
        const void* object = m_source.get(objects).object;
        return located(place, [&] { return m_read(object) != 0; });
    }

private:
    ObjectSource m_source;
    double (*m_read)(const void* object);
};

const Member& find(const Class& type, std::string_view name)
{
    const bool isDefault = name.empty();
    if (const Member* member = type.find(isDefault ? type.defaultItem : name))
        return *member;
    throw Error(unknownMember,
                std::string(type.name) + (isDefault ? " takes no arguments" : " has no member " + quoted(name)));
}

void check(const Member& member, bool called, std::size_t arguments)
{
    if (called && !member.isFunction)
        throw Error(wrongNumberOfArguments, quoted(member.name) + " takes no arguments");
    if (arguments < member.required)
        throw Error(wrongNumberOfArguments, quoted(member.name) + " needs more arguments");
    if (arguments > member.accepted && member.accepted != Member::anyNumber)
        throw Error(wrongNumberOfArguments, quoted(member.name) + " takes fewer arguments");
}

class Call final : public Node
{
public:
    Call(ObjectSource source, const Member* member, Request request)
        : Node(member ? member->type : Type::any, request.place), m_source(std::move(source)), m_member(member),
          m_name(request.name), m_called(request.called), m_arguments(std::move(request.arguments))
    {
        if (std::all_of(m_arguments.begin(), m_arguments.end(), [](const NodePtr& node) { return node->constant(); })) {
            for (const NodePtr& argument : m_arguments)
                m_constants.push_back(*argument->constant());
        }
    }

    Value value(Objects objects) const override
    {
        if (m_constants.size() == m_arguments.size())
            return call(objects, m_constants);
        // Room on the stack: a formula that runs on every stock at every tick allocates nothing for its numbers.
        if (m_arguments.size() <= 4)
            return evaluate(objects, std::array<Value, 4>());
        if (m_arguments.size() <= 32)
            return evaluate(objects, std::array<Value, 32>());
        return evaluate(objects, std::vector<Value>(m_arguments.size()));
    }

private:
    template <class Room>
    Value evaluate(Objects objects, Room room) const
    {
        for (std::size_t i = 0; i < m_arguments.size(); ++i)
            room[i] = m_arguments[i]->value(objects);
        return call(objects, Arguments(room.data(), m_arguments.size()));
    }

    Value call(Objects objects, Arguments arguments) const
    {
        const ObjectRef object = m_source.get(objects);
        return located(place, [&] {
            if (m_member)
                return m_member->call(object.object, arguments);
            const Member& member = find(*object.type, m_name);
            check(member, m_called, arguments.size());
            return member.call(object.object, arguments);
        });
    }

    ObjectSource m_source;
    const Member* m_member; // nullptr: found when it is evaluated
    std::string m_name;
    bool m_called;
    std::vector<NodePtr> m_arguments;
    std::vector<Value> m_constants; // the arguments' values, when they never change
};

}

const Member* Class::find(std::string_view member) const
{
    const auto found = std::find_if(members.begin(), members.end(),
                                    [&](const Member& candidate) { return text::equalNoCase(candidate.name, member); });
    return found == members.end() ? nullptr : &*found;
}

NodePtr makeObject(ObjectSource source, std::size_t place)
{
    return std::make_unique<Object>(std::move(source), place);
}

NodePtr makeMember(ObjectSource source, Request request)
{
    const Class* type = source.type;
    if (!type)
        return std::make_unique<Call>(std::move(source), nullptr, std::move(request));

    const Member& member = located(request.place, [&]() -> const Member& { return find(*type, request.name); });
    located(request.place, [&] { check(member, request.called, request.arguments.size()); });
    if (member.offset && !source.node)
        return std::make_unique<StoredNumber>(Field{source.index, member.offset()}, request.place);
    if (member.number && member.type == Type::number)
        return std::make_unique<NumberMember>(std::move(source), member, request.place);
    if (member.number && member.type == Type::boolean)
        return std::make_unique<BooleanMember>(std::move(source), member, request.place);

    NodePtr node = std::make_unique<Call>(std::move(source), &member, std::move(request));
    if (text::equalNoCase(member.name, type->defaultItem))
        node->objectClass = type->itemClass;
    return node;
}

}
