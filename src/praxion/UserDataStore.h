#pragma once

#include <QStringList>

#include <memory>

class Account;
class Book;

/// One account's recent searches, newest first. A cheap handle. A repeated query moves to the
/// front, and a blank one is ignored.
class UserDataStore
{
public:
    explicit UserDataStore(std::shared_ptr<Account> account) : m_account(std::move(account)) {}

    void pushTocSearch(const QString& query) const;
    void pushBookSearch(const QString& query, const Book& book) const;
    void pushLibraryContentSearch(const QString& query) const;

    QStringList recentTocSearches(int max) const;
    QStringList recentBookSearches(int max, const Book& book) const;
    QStringList recentLibraryContentSearches(int max) const;

private:
    void push(const QString& list, const QString& query) const;
    QStringList recent(const QString& list, int max) const;

    std::shared_ptr<Account> m_account;
};
