PRAGMA foreign_keys=OFF;
BEGIN TRANSACTION;
CREATE TABLE device (anonymous_guid TEXT NOT NULL);
INSERT INTO device VALUES('fc763443-afc2-4dae-8fc6-5a7261fa4ed0');
CREATE TABLE entities (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        parent INTEGER REFERENCES entities ON DELETE CASCADE,
        name TEXT NOT NULL,
        UNIQUE (parent, name));
INSERT INTO entities VALUES(1,NULL,'');
INSERT INTO entities VALUES(2,1,'fc763443-afc2-4dae-8fc6-5a7261fa4ed0');
INSERT INTO entities VALUES(3,2,'BookOpenHistoryEntity');
INSERT INTO entities VALUES(4,2,'BookRecentHistoryEntity');
INSERT INTO entities VALUES(5,2,'OpenedBooksEntity');
INSERT INTO entities VALUES(6,3,'BookOpenHistoryEntityfield-notes');
INSERT INTO entities VALUES(7,4,'BookRecentHistoryEntityfield-notes');
INSERT INTO entities VALUES(8,1,'5c89bc81-3931-4c53-a13d-bfafb98a96c1');
INSERT INTO entities VALUES(9,8,'VerticalSwipeIsOnUserDefaultKey');
INSERT INTO entities VALUES(10,8,'FastHighlightingEntity');
INSERT INTO entities VALUES(11,8,'FacingPagesEntity');
INSERT INTO entities VALUES(12,8,'ContinuousScrollingEntity');
INSERT INTO entities VALUES(13,8,'ContentTextSizeEntity');
INSERT INTO entities VALUES(14,2,'BookStateEntity_field-notes');
INSERT INTO entities VALUES(15,3,'BookOpenHistoryEntityliving-planet');
INSERT INTO entities VALUES(16,4,'BookRecentHistoryEntityliving-planet');
INSERT INTO entities VALUES(17,8,'ContentPaginatedEntity');
INSERT INTO entities VALUES(18,8,'ContentFontNameEntity');
INSERT INTO entities VALUES(19,8,'ContentLineHeightEntity');
INSERT INTO entities VALUES(20,8,'ContentMarginEntity');
INSERT INTO entities VALUES(21,8,'ContentModeEntity');
INSERT INTO entities VALUES(22,2,'BookStateEntity_living-planet');
INSERT INTO entities VALUES(23,2,'LastCheckForUpdatedBookKey');
CREATE TABLE attributes (
        entity INTEGER NOT NULL REFERENCES entities ON DELETE CASCADE,
        key TEXT NOT NULL,
        type INTEGER NOT NULL,
        value,
        PRIMARY KEY (entity, key)) WITHOUT ROWID;
INSERT INTO attributes VALUES(2,'UserHasSeen10_0Onboarding',0,1);
INSERT INTO attributes VALUES(2,'UserHasSeen11_0_FavoritesOnboarding',0,0);
INSERT INTO attributes VALUES(2,'UserHasSeen11_0_HomeOnboarding',0,0);
INSERT INTO attributes VALUES(2,'UserHasSeen11_0_LibraryOnboarding',0,0);
INSERT INTO attributes VALUES(2,'has_explore',0,1);
INSERT INTO attributes VALUES(3,'BookOpenHistoryEntity_focusedItemISBN',3,'living-planet');
INSERT INTO attributes VALUES(5,'HasUserOpenedBookKeyfield-notes',0,1);
INSERT INTO attributes VALUES(5,'HasUserOpenedBookKeyliving-planet',0,1);
INSERT INTO attributes VALUES(8,'BookOpenCountKeyfield-notes',1,1);
INSERT INTO attributes VALUES(8,'BookOpenCountKeyliving-planet',1,1);
INSERT INTO attributes VALUES(14,'ShowTOCOnOpen',0,1);
INSERT INTO attributes VALUES(14,'tocWidthKey',1,367);
INSERT INTO attributes VALUES(21,'BookContentModeliving-planet',1,1);
INSERT INTO attributes VALUES(22,'ShowTOCOnOpen',0,1);
INSERT INTO attributes VALUES(22,'followDisplayForBackgroundColor',0,0);
INSERT INTO attributes VALUES(22,'tocWidthKey',1,367);
INSERT INTO attributes VALUES(23,'LastCheckForUpdatedBookKeyfield-notes',2,1798315986.2049999237);
CREATE TABLE accounts (
        id INTEGER PRIMARY KEY,
        guid TEXT NOT NULL UNIQUE,
        record BLOB NOT NULL,
        signed_in_at_service TEXT,
        active_highlighter TEXT);
INSERT INTO accounts VALUES(1,'c1347887-19d4-4a94-b5e9-8f1dc3c640f7',CAST('{"acceptedTerms":false,"email":"ben@example.org","firstName":"Ada","guid":"c1347887-19d4-4a94-b5e9-8f1dc3c640f7","lastName":"Lovelace"}' AS BLOB),NULL,NULL);
INSERT INTO accounts VALUES(2,'5c89bc81-3931-4c53-a13d-bfafb98a96c1',CAST('{"acceptedTerms":false,"email":"ada@example.org","firstName":"Ada","guid":"5c89bc81-3931-4c53-a13d-bfafb98a96c1","lastName":"Lovelace"}' AS BLOB),'localhost',NULL);
CREATE TABLE titles (
        account INTEGER NOT NULL REFERENCES accounts,
        id TEXT NOT NULL,
        record BLOB NOT NULL,
        side_loaded INTEGER NOT NULL,
        added_rank INTEGER NOT NULL,
        PRIMARY KEY (account, id));
INSERT INTO titles VALUES(1,'living-planet',CAST('{"authors":["Maren Okafor","Tomas Lindqvist"],"codeType":"standard","copyLimit":-1,"cover":"/covers/living-planet?v=dd50ed77","edition":2,"expires":null,"format":"epub","hasPageLabels":true,"id":"living-planet","isbn":"","kind":"eBook","language":"en","printLimit":20,"publicationDate":"2026-01-12","publisher":"Pellora Press","sha256":"dd50ed77c3d88b14c5732e3c706c7b523e63ad1a0aa81715d43e04f10ea807d7","size":128530,"title":"The Living Planet","version":1}' AS BLOB),0,1);
INSERT INTO titles VALUES(2,'field-notes',CAST('{"authors":["Ines Calloway"],"codeType":"standard","copyLimit":-1,"cover":"/covers/field-notes?v=d5ba97a4","edition":0,"expires":null,"format":"pdf","hasPageLabels":true,"id":"field-notes","isbn":"","kind":"eBook","language":"","printLimit":-1,"publicationDate":"2025-04-14","publisher":"Pellora Press","sha256":"d5ba97a4bf339211a61b090b7fce083d28e5dd9e56d051e027d3231e206f42ca","size":117054,"title":"Field Notes","version":1}' AS BLOB),0,1);
INSERT INTO titles VALUES(2,'living-planet',CAST('{"authors":["Maren Okafor","Tomas Lindqvist"],"codeType":"standard","copyLimit":-1,"cover":"/covers/living-planet?v=dd50ed77","edition":2,"expires":null,"format":"epub","hasPageLabels":true,"id":"living-planet","isbn":"","kind":"eBook","language":"en","printLimit":20,"publicationDate":"2026-01-12","publisher":"Pellora Press","sha256":"dd50ed77c3d88b14c5732e3c706c7b523e63ad1a0aa81715d43e04f10ea807d7","size":128530,"title":"The Living Planet","version":1}' AS BLOB),0,1);
INSERT INTO titles VALUES(2,'logic-primer',CAST('{"authors":["Anselm Draycott"],"codeType":"standard","copyLimit":-1,"cover":"/covers/logic-primer?v=52d260bc","edition":0,"expires":null,"format":"epub","hasPageLabels":true,"id":"logic-primer","isbn":"","kind":"eBook","language":"en","printLimit":-1,"publicationDate":"2025-02-10","publisher":"Pellora Press","sha256":"52d260bc8432acc83e041cccf32463be2703cf1bae45292b109fb3ce5879b6a0","size":69334,"title":"A Primer of Logic","version":1}' AS BLOB),0,2);
CREATE TABLE title_use (
        account INTEGER NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        favorite INTEGER NOT NULL DEFAULT 0,
        opened_rank INTEGER NOT NULL DEFAULT 0,
        last_cfi TEXT,
        PRIMARY KEY (account, title)) WITHOUT ROWID;
INSERT INTO title_use VALUES(2,'field-notes',0,1,'epubcfi(/6/10)');
INSERT INTO title_use VALUES(2,'living-planet',1,2,'epubcfi(/6/8!/4/2/24)');
CREATE TABLE recent_searches (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account INTEGER NOT NULL REFERENCES accounts,
        list TEXT NOT NULL,
        query TEXT NOT NULL,
        UNIQUE (account, list, query));
INSERT INTO recent_searches VALUES(1,2,'library','carbon');
CREATE TABLE highlighters (
        position INTEGER PRIMARY KEY,
        guid TEXT NOT NULL UNIQUE,
        account INTEGER NOT NULL REFERENCES accounts,
        label TEXT NOT NULL,
        color INTEGER NOT NULL,
        shared INTEGER NOT NULL,
        published_by TEXT);
INSERT INTO highlighters VALUES(1,'25d47816-3139-429b-b165-45c724f7cd6f',1,'Groovy Green',2,0,NULL);
INSERT INTO highlighters VALUES(2,'e7411186-30ef-4225-8ec1-02fa8f342b4a',1,'Mellow Yellow',1,0,NULL);
INSERT INTO highlighters VALUES(3,'37e1ae40-4dbe-44d1-aa73-e5dc5c05b176',1,'Outrageous Orange',6,0,NULL);
INSERT INTO highlighters VALUES(4,'7a331d14-fdd0-4bdf-af02-1c40a9963279',1,'Peachy Pink',0,0,NULL);
INSERT INTO highlighters VALUES(5,'6f938260-b1b3-45b2-84cf-59add6962798',2,'Groovy Green',2,0,NULL);
INSERT INTO highlighters VALUES(6,'9b073e84-4a7d-448f-be6b-8f65efcc3a7a',2,'Mellow Yellow',1,0,NULL);
INSERT INTO highlighters VALUES(7,'cccee386-1856-4c2a-902b-d9f5614129c8',2,'Outrageous Orange',6,0,NULL);
INSERT INTO highlighters VALUES(8,'045bada7-7d9a-438d-8a20-c8243dcc0643',2,'Peachy Pink',0,0,NULL);
INSERT INTO highlighters VALUES(9,'90ba92b1-4aeb-4088-9067-5a1bd64277ff',2,'Exam',5,1,NULL);
CREATE TABLE highlights (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account INTEGER NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        highlighter TEXT NOT NULL REFERENCES highlighters (guid) ON DELETE CASCADE,
        start_cfi TEXT NOT NULL,
        end_cfi TEXT NOT NULL,
        selection TEXT NOT NULL,
        note TEXT NOT NULL DEFAULT '',
        modified_ms INTEGER NOT NULL);
INSERT INTO highlights VALUES(1,2,'field-notes','90ba92b1-4aeb-4088-9067-5a1bd64277ff','epubcfi(/6/10!/4/1:52)','epubcfi(/6/10!/4/1:57)','daisy','Try this on the lawn',1798315982648);
INSERT INTO highlights VALUES(2,2,'living-planet','6f938260-b1b3-45b2-84cf-59add6962798','epubcfi(/6/8!/4/2/30/1:168)','epubcfi(/6/8!/4/2/30/1:175)','rubisco','The commonest protein',1798315986584);
CREATE TABLE bookmarks (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account INTEGER NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        cfi TEXT NOT NULL,
        marked_ms INTEGER NOT NULL,
        UNIQUE (account, title, cfi));
INSERT INTO bookmarks VALUES(1,2,'field-notes','epubcfi(/6/10)',1798315982625);
INSERT INTO bookmarks VALUES(2,2,'living-planet','epubcfi(/6/8!/4/2/24)',1798315986280);
DELETE FROM sqlite_sequence;
INSERT INTO sqlite_sequence VALUES('entities',23);
INSERT INTO sqlite_sequence VALUES('bookmarks',2);
INSERT INTO sqlite_sequence VALUES('highlights',2);
INSERT INTO sqlite_sequence VALUES('recent_searches',1);
CREATE INDEX highlights_of_title ON highlights (account, title);
COMMIT;
PRAGMA user_version = 1;
