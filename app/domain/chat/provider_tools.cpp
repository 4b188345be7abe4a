#include "app/domain/chat/provider_tools.h"

QString offeredDescription(const ChatToolDef &tool)
{
    return tool.name == u"search_words" ? u"Search the user's vocab by term/reading/meaning (<=100 matches)."_s
                                        : tool.description;
}

bool isOffered(const ChatToolDef &tool, std::string_view property)
{
    return tool.name != u"add_word" || property != "jlptLevel";
}

bool offersLongLists(const ChatToolDef &tool)
{
    static const QStringList names{u"list_wordbooks"_s, u"list_words"_s, u"list_wordbook_words"_s,
                                   u"list_quiz_mistakes"_s, u"search_words"_s};
    return names.contains(tool.name);
}
