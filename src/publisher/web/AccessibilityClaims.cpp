/*
 * Builds a piece of HTML from a title's accessibility claims: the summary, then a section each for
 * ways of reading, features, hazards and conformance, and a closing note. Known terms are
 * exchanged for translated sentences and unknown ones pass through. Parts without claims are left
 * out altogether, and the note depends on whether anything was written before it.
 */
#include "publisher/web/AccessibilityClaims.h"

#include "formats/Metadata.h"
#include "publisher/Refusal.h"

#include <QHash>

namespace publisher {
namespace {

using Wording = QHash<QString, QString>;

Wording modeWording()
{
    // The keys here and in the tables below must match the metadata exactly, including case:
    // "MathML" is found, "mathml" is not and would be shown as it is.
    return {{"textual", tr("Has text")}, {"visual", tr("Has pictures")}, {"auditory", tr("Has sound")}};
}

Wording featureWording()
{
    return {
        {"alternativeText", tr("Images have text alternatives")},
        {"captions", tr("Videos have captions")},
        {"displayTransformability", tr("Font, size, spacing and colours can be changed")},
        {"index", tr("Has an index")},
        {"longDescription", tr("Complex images have full descriptions")},
        {"MathML", tr("Mathematics is marked up, not pictured")},
        {"pageBreakMarkers", tr("Page breaks are marked in the text")},
        {"pageNavigation", tr("Has a list of its pages")},
        {"printPageNumbers", tr("Has the page numbers of the printed book")},
        {"readingOrder", tr("The content is in a logical reading order")},
        {"structuralNavigation", tr("Headings mark the structure")},
        {"synchronizedAudioText", tr("Recorded narration follows the text")},
        {"tableOfContents", tr("Has a table of contents")},
        {"transcript", tr("Recordings have transcripts")},
    };
}

Wording hazardWording()
{
    // "none" and "unknown" are claims in their own right. A title that says nothing of hazards
    // gets neither sentence, as the section is then left out.
    return {
        {"none", tr("No hazards")},
        {"unknown", tr("Not checked for hazards")},
        {"flashing", tr("Has flashing content")},
        {"noFlashingHazard", tr("No flashing content")},
        {"motionSimulation", tr("Has simulated motion")},
        {"noMotionSimulationHazard", tr("No simulated motion")},
        {"sound", tr("Has sounds that may disturb")},
        {"noSoundHazard", tr("No disturbing sounds")},
    };
}

/// A term that we have no words for is shown as the publisher wrote it.
QStringList inWords(QStringList terms, const Wording& wording)
{
    // The list is a copy, so the claims stay as they were. The order of the terms is kept.
    for (QString& term : terms)
        term = wording.value(term, term);
    return terms;
}

Html section(const QString& heading, const QStringList& statements)
{
    Html items;
    for (const QString& statement : statements)
        items += Html::fill("<li>{{text}}</li>", {{"text", statement}});
    // No statements give no heading either. describeAccessibility relies on this to tell whether
    // there were any claims.
    return items.isEmpty() ? items
                           : Html::fill("<h2>{{heading}}</h2><ul>{{items}}</ul>",
                                        {{"heading", heading}, {"items", items}});
}

} // namespace

Html describeAccessibility(const formats::Accessibility& claims)
{
    QStringList ways = inWords(claims.modes, modeWording());
    // Stronger than "Has text", which may be true of a book whose pictures carry part of the
    // content, so it goes first. A title with the modes textual and visual that is sufficient as
    // text gets three statements.
    if (claims.sufficientModes.contains("textual"))
        ways.prepend(tr("All of it can be read as text, aloud or in braille"));
    QStringList conformance = claims.conformsTo;
    // A certifier alone is enough for a conformance section, even if the title names no standard.
    if (!claims.certifiedBy.isEmpty())
        conformance.append(tr("Certified by %1").arg(claims.certifiedBy));

    Html html =
        claims.summary.isEmpty() ? Html() : Html::fill("<p>{{summary}}</p>", {{"summary", claims.summary}});
    html += section(tr("Ways of reading"), ways);
    html += section(tr("Features"), inWords(claims.features, featureWording()));
    html += section(tr("Hazards"), inWords(claims.hazards, hazardWording()));
    html += section(tr("Conformance"), conformance);
    // Must come last: the note is chosen by whether `html` is still empty. It is added in either
    // case, so the result is never empty.
    html += Html::fill(
        R"(<p class="quiet">{{note}}</p>)",
        {{"note", html.isEmpty() ? tr("The publisher makes no accessibility claims for this title.")
                                 : tr("These are the publisher's own claims, taken from the title.")}});
    return html;
}

} // namespace publisher
