/*
 * Runs the file index, a table from file names to MD5 sums, against a real SQLite file. The tests
 * go through the controller and through the generic table helper, which work on the same table, so
 * rows written by one are read back by the other. They cover replacing and adding rows, batches
 * that succeed or fail as a whole, a damaged file, and the switch that turns the database off.
 */
#include "support/update_test.h"
#include "update/database/sqlite_controller.h"
#include "update/database/sqlite_table_helper.h"

using namespace Draxen;

namespace
{

class DatabaseTest : public UpdateTest
{
protected:
    // The switch is static and shared with other tests, so the destructor turns the database off
    // again.
    DatabaseTest() { SqliteUtils::disableSqlite = false; }
    ~DatabaseTest() override { SqliteUtils::disableSqlite = true; }

    using Db = SqliteController;
    const SqliteTableHelper table{Db::fileIndexDBTableName, SqliteUtils::commonDBName};
};

}

TEST_F(DatabaseTest, KeepsOneSumForEachPathWhateverItsLetters)
{
    // The quotes would end a literal if names were pasted into the SQL. As a bound value this is
    // just another name, and deleting it removes one row instead of all.
    const std::string hostile = "a' OR '1'='1";
    // With true the list replaces the whole table; with false, as below, it only adds or updates.
    EXPECT_TRUE(Db::FlushAllFileIndexToDB({{"a.nm", "1"}, {"A.nm", "2"}, {hostile, "3"}, {"b.nm", "4"}}, true));
    EXPECT_TRUE(Db::FlushAllFileIndexToDB({{"a.nm", "5"}}, false));
    EXPECT_EQ(Db::SearchFileIndexMD5ByFileName(hostile), "3");
    EXPECT_EQ(Db::DeleteFileIndexByFileName(hostile), 1);
    // A name without a row is no failure.
    EXPECT_TRUE(Db::FlushAllDeletedFileIndexToDB({"b.nm", "missing"}));

    const Db::FileIndex index = Db::ReadAllFileIndexFromDB();
    EXPECT_EQ(index.Count(), 2);
    // "a.nm" was updated to 5 and "A.nm" kept its 2, so names differ by case.
    EXPECT_EQ(index.Get("a.nm") + index.Get("A.nm"), "52");
    EXPECT_FALSE(Db::SearchFileIndexMD5ByFileName("b.nm"));

    // No row matches the condition, so this inserts one and the count rises from 2 to 3.
    EXPECT_EQ(table.InsertOrUpdateValueByCondition({{"md5", "6"}, {"fileName", "c.nm"}}, "fileName = @fileName"), 1);
    EXPECT_EQ(Db::GetFileIndexCount(), 3);
    Db::FlushAllFileIndexToDB({}, true);
    EXPECT_TRUE(Db::FileIndexTableExists());
    EXPECT_EQ(Db::GetFileIndexCount(), 0);
    EXPECT_EQ(log.Count(LogType::Error), 0);
}

TEST_F(DatabaseTest, ListsOfRowsGoInTogether)
{
    table.CreateTableIfNotExists({{"md5", SqliteUtils::paramType::TEXT}, {"fileName", SqliteUtils::paramType::TEXT, "UNIQUE"}});
    table.InsertValueList({{{"fileName", "a"}, {"md5", "1"}}, {{"fileName", "b"}, {"md5", "2"}}});
    table.InsertValueList({{{"fileName", "c"}, {"md5", "3"}}, {{"fileName", "b"}, {"md5", "9"}}});  // takes back both
    // The row b exists and changes from 2 to 4; d is new.
    table.InsertOrUpdateValueListByUniqueKey({{{"fileName", "b"}, {"md5", "4"}}, {{"fileName", "d"}, {"md5", "5"}}});
    table.UpdateValueList({{{"fileName", "a"}, {"md5", "6"}}, {{"fileName", "d"}, {"md5", "7"}}}, "fileName = @fileName");
    // The second statement is broken, and the DELETE before it is taken back too, which is why b
    // is still there below.
    table.CustomExcuteMultiSql({"DELETE FROM file_index WHERE fileName = 'b'", "no statement"}, false);
    table.Vacuum();
    std::string rows;
    for (const auto& [path, md5] : Db::ReadAllFileIndexFromDB()) rows += path + md5 + " ";
    EXPECT_EQ(rows, "a6 b4 d7 ");
}

TEST_F(DatabaseTest, AFailedBatchLeavesNothingAndADamagedFileThrowsNothing)
{
    // The CHECK makes the second of three rows fail, so both a row before it and one after it
    // could have been left behind.
    table.CustomExcuteSql("CREATE TABLE file_index (md5 TEXT CHECK (md5 != 'bad'), fileName TEXT UNIQUE)");
    EXPECT_FALSE(Db::FlushAllFileIndexToDB({{"a", "1"}, {"b", "bad"}, {"c", "3"}}, false));
    EXPECT_EQ(Db::GetFileIndexCount(), 0);
    EXPECT_EQ(log.Count(LogType::Error, "sql命令执行错误"), 1);

    // These bytes are no database, so opening or reading has to fail. The calls then give an empty
    // result or false, and dropping the table gets rid of the file itself.
    Write(Db::FileIndexDBPath(), std::string(4096, 'x'));
    EXPECT_TRUE(Db::ReadAllFileIndexFromDB().IsEmpty());
    EXPECT_FALSE(Db::FileIndexTableExists() || Db::FlushAllFileIndexToDB({{"a", "1"}}, true));
    Db::DropFileIndexTable();
    EXPECT_FALSE(Db::CheckFileIndexDBFileExist());
}

TEST_F(DatabaseTest, SwitchedOffOnlyItsFileCanBeTouched)
{
    Db::FlushAllFileIndexToDB({{"a", "1"}}, true);
    EXPECT_TRUE(SqliteUtils::CheckIsSqliteDevMode());
    SqliteUtils::disableSqlite = true;
    EXPECT_FALSE(SqliteUtils::CheckIsSqliteDevMode() || Db::FileIndexTableExists() || Db::SearchFileIndexMD5ByFileName("a"));
    // Dropping needs SQL and does nothing while switched off. Deleting the file needs none and
    // still works.
    Db::DropFileIndexTable();
    EXPECT_TRUE(Db::CheckFileIndexDBFileExist());
    Db::DeleteFileIndexDBFile();
    EXPECT_FALSE(Db::CheckFileIndexDBFileExist());
}
