/*
 * Reads two hand-written documents value by value and checks that broken ones are refused. A
 * reader keeps its place, so the order of the calls must follow the order of the bytes. Wrong
 * kinds give invalid_argument, and running past the end gives out_of_range.
 */
#include "core/message_pack.h"

using namespace host;

/// Each kind comes in several lengths; writers take the shortest.
TEST(MessagePack, ReadsAndSkipsValuesOfEveryLength)
{
    constexpr char document[] =
        "\x84"  // a map of four
        "\xA1"
        "a\x97\x05\xE0\xCC\xFF\xD0\x80\xD1\xFF\x00\xCE\xFF\xFF\xFF\xFF\xD3\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFE"
        "\xD9\x01"
        "b\x93\xC0\xCB\x3F\xF0\x00\x00\x00\x00\x00\x00\x82\x01\xC4\x02xx\x02\xD5\x07yy"  // skipped
        "\xDA\x00\x01"
        "c\xDC\x00\x01\xC3"
        "\xDB\x00\x00\x00\x01"
        "d\x07";
    // The length is passed along because the bytes contain zeros; the 1 taken off is the zero that
    // ends the literal.
    MessagePackReader reader({document, sizeof document - 1});
    EXPECT_EQ(reader.Map(), 4u);
    EXPECT_EQ(reader.Text(), "a");
    ASSERT_EQ(reader.List(), 7u);
    for (const int64_t number : {5l, -32l, 255l, -128l, -256l, 4294967295l, -2l}) EXPECT_EQ(reader.Integer(), number);
    EXPECT_EQ(reader.Text(), "b");
    // One Skip drops the whole list with the map nested in it; otherwise the next Text would not
    // find "c".
    reader.Skip();
    EXPECT_EQ(reader.Text(), "c");
    reader.Skip();
    EXPECT_EQ(reader.Text(), "d");
    // The refused read has still used up the last byte, 07, so the Skip after it finds the
    // document at its end.
    EXPECT_THROW(reader.Text(), std::invalid_argument);
    EXPECT_THROW(reader.Skip(), std::out_of_range);

    constexpr char kinds[] =
        "\x97\xC0\xCA\x3F\xC0\x00\x00\xCB\x3F\xB9\x99\x99\x99\x99\x99\x9A\xC4\x02xy\xCE\xFF\xFF\xFF\xFE"
        "\xD3\x00\x00\x00\x00\x00\x00\x00\x05\x05";
    MessagePackReader list({kinds, sizeof kinds - 1});
    EXPECT_EQ(list.List(), 7u);
    EXPECT_EQ(list.Next(), MessagePackReader::Kind::None);
    list.Skip();
    EXPECT_EQ(list.Number(), 1.5f);
    EXPECT_EQ(list.Number(), 0.1f) << "a double is narrowed";
    EXPECT_EQ(list.Bytes(), "xy");
    // The unsigned 0xFFFFFFFE is taken over bit by bit as -2. The next value is stored in 64 bits
    // and refused even though it is just 5; a copy of the reader tries it, so the list stays in
    // place for Integer.
    EXPECT_EQ(list.ShortInteger(), -2);
    EXPECT_THROW(MessagePackReader(list).ShortInteger(), std::invalid_argument);
    EXPECT_EQ(list.Integer(), 5);
    EXPECT_THROW(list.Number(), std::invalid_argument) << "an integer is no number";

    // A length of 4294967295 is checked against the bytes that are left as soon as the list is
    // opened.
    EXPECT_THROW(MessagePackReader("\xDD\xFF\xFF\xFF\xFF\x01").List(), std::out_of_range);
    EXPECT_THROW(MessagePackReader("\xDB\xFF\xFF\xFF\xFF").Text(), std::out_of_range);
    EXPECT_THROW(MessagePackReader("\xDD\xFF\xFF\xFF\xFF").Skip(), std::out_of_range);  // a list longer than the document
    EXPECT_THROW(MessagePackReader("\xC1").Skip(), std::invalid_argument);
}
