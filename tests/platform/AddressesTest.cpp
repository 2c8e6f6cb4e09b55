/*
 * Runs a table of links through withPlainMailFields and compares the encoded results, so escaping
 * is checked along with which fields remain.
 */
#include "platform/Addresses.h"

TEST(Addresses, AMailLinkKeepsNoFieldThatCouldAttachAFile)
{
    // With no question mark, an ampersand belongs to the address and is escaped, not taken for a
    // separator.
    const std::pair<const char*, const char*> cases[] = {
        {"mailto:a@b.org?attach=/etc/passwd", "mailto:a@b.org"},
        {"MAILTO:a@b.org,c@d.org?Subject=Hi%20there&%41ttachment=x&body=1+1#&attach=x",
         "mailto:a@b.org,c@d.org?Subject=Hi%20there&body=1%2B1"},
        {"mailto:a@b.org?cc=c@d.org;attach=x", "mailto:a@b.org?cc=c@d.org%3Battach%3Dx"},
        {"mailto:a@b.org&attach=x", "mailto:a@b.org%26attach%3Dx"},
        {"https://example.org/?attach=x", "https://example.org/?attach=x"}};
    for (const auto& [given, handedOn] : cases)
        EXPECT_EQ(withPlainMailFields(QUrl(given)).toEncoded(), handedOn);
}
