#pragma once

#include <QByteArray>
#include <QIODevice>

namespace formats {

/// A PDF with one more page at its end, which names the fonts of the others but has no letters.
///
/// Qt Pdf loads a page's fonts anew for each text that is asked of it, which takes longer than the text
/// itself. But it leaves open a page in which it finds no text. Once it has read this one, it finds the fonts
/// of all others loaded. Should it ever close it, the others are merely read as slowly as without.
class FontPage : public QIODevice
{
public:
    /// `file` must outlive this.
    explicit FontPage(QByteArrayView file);

    /// Not if the file is encrypted, or too damaged to be added to.
    bool isAdded() const { return !m_addition.isEmpty(); }

    qint64 size() const override { return m_file.size() + m_addition.size(); }

protected:
    qint64 readData(char* bytes, qint64 most) override;
    qint64 writeData(const char*, qint64) override { return -1; }

private:
    const QByteArrayView m_file;
    const QByteArray m_addition;
};

} // namespace formats
