#include "shared/stock/language/Formulas.h"

#include "platform/text/Text.h"
#include "shared/stock/language/Rewriting.h"
#include "shared/stock/language/Words.h"

namespace language {

namespace {

// Formulas that users type are few, but ScriptExists can make new ones from every price.
constexpr std::size_t mostKept = 20'000;

constexpr int lastPeriod = 32'767;

std::vector<expression::Member> wordsOf(const expression::Class& record)
{
    std::vector<expression::Member> words(record.members.begin(), record.members.end());
    for (const ChangedWord& changed : changedWords) {
        words.push_back(*record.find(changed.word));
        words.back().name = changed.rewritten;
    }
    return words;
}

template <class Map>
void makeRoom(Map& map)
{
    if (map.size() >= mostKept)
        map.clear();
}

const expression::Expression& expressionOf(const auto& compiled)
{
    if (const auto* error = std::get_if<expression::FormulaError>(&compiled))
        throw *error;
    return std::get<expression::Expression>(compiled);
}

}

Formulas::Formulas(const expression::Class& record)
    : m_words(wordsOf(record)), m_record{record.name, m_words}, m_rewriting(language::FormatScript)
{
}

void Formulas::rewriteWith(Rewriting rewriting)
{
    m_rewriting = rewriting;
    for (ByText<std::string>& rewritten : m_rewritten)
        rewritten.clear();
}

std::string Formulas::FormatScript(std::string_view formula, bool administrator)
{
    ByText<std::string>& rewritten = m_rewritten[administrator];
    if (auto found = rewritten.find(formula); found != rewritten.end())
        return found->second;
    makeRoom(rewritten);
    return rewritten.emplace(formula, m_rewriting(formula, administrator)).first->second;
}

std::shared_ptr<const Formulas::Compiled> Formulas::compiled(std::string_view formula)
{
    if (auto found = m_compiled.find(formula); found != m_compiled.end())
        return found->second;
    std::shared_ptr<const Compiled> result;
    const expression::Named scope[] = {{"S", &m_record}};
    try {
        result = std::make_shared<Compiled>(expression::Expression(formula, scope));
    } catch (const expression::FormulaError& error) {
        result = std::make_shared<Compiled>(error);
    }
    makeRoom(m_compiled);
    return m_compiled.emplace(formula, result).first->second;
}

bool Formulas::ExecuteSQL(const Script& record, std::string_view formula)
{
    const auto kept = compiled(formula); // also while an evaluation inside this one makes room for others
    return expressionOf(*kept).holds(record);
}

std::string Formulas::Eval(const Script& record, std::string_view formula)
{
    const auto kept = compiled(formula);
    return expressionOf(*kept).value(record).toText();
}

std::shared_ptr<const expression::Expression> Formulas::compile(std::string_view formula)
{
    const auto kept = compiled(formula);
    return {kept, &expressionOf(*kept)};
}

bool Formulas::ScriptExists(const Script& record, std::string_view formula, int first, int last, bool all)
{
    if (text::containsNoCase(formula, "ScriptExists"))
        throw Error(errors::invalidArgument, "ScriptExists can't be used inside itself");
    if (last > lastPeriod)
        throw Error(errors::overflow, "There is no period " + std::to_string(last));

    for (int period = first; period <= last; ++period) {
        const bool holds = ExecuteSQL(record, text::replace(formula, "???", std::to_string(period)));
        if (holds != all)
            return holds;
    }
    return all && first <= last;
}

}
