// Runs in the decoder's own JavaScript engine, without a page.

import katex from "katex";
import "mhchem"; // for "\ce", the formulas of chemistry

/** With these, a short formula can ask for any amount of text. */
const DEFINITION = /\\([egx]?def|(re)?newcommand|providecommand|(future)?let|global|long)(?![A-Za-z])/;

/** What scripts take as it is, and KaTeX only so. */
const SPELLINGS = [
    [/^\s*(\$\$?|\\[([])|(\$\$?|\\[)\]])\s*$/g, ""],
    [/\\(text\w*|mbox)\{[^{}$]*\}/g, (words) => words.replace(/\\?_/g, "\\_")],
    [/\\begin\{eqnarray\*?\}/g, "\\begin{darray}{rcl}"],
    [/\\end\{eqnarray\*?\}/g, "\\end{darray}"],
    [/\{multline\*?\}/g, "{gather}"],
];

/** What titles use besides, since the scripts that they bring know it. */
const MACROS = {
    "\\label": "\\@secondoftwo{#1}{}",
    "\\mbox": "\\text{#1}",
    "\\mspace": "\\mskip#1",
    "\\*": "",
    "\\qedhere": "",
    // KaTeX leaves out the number of a line.
    "\\tag@paren": "\\qquad\\text{(#1)}",
    "\\tag@literal": "\\qquad\\text{#1}",
    // Or an index after a space would be refused.
    "\\relax": "",
};

const SETTINGS = {
    output: "mathml",
    strict: false,
    // Links and pictures go where those of the title's own MathML go.
    trust: true,
    maxExpand: 1000,
    maxSize: 50,
    macros: MACROS,
};

/** What KaTeX's markup has for its own page, or else would be read as another formula. */
const REPAIRS = [
    [/^<span[^>]*>|<annotation[^]*<\/annotation>|<\/span>$/g, ""],
    // Columns that only centre an equation.
    [/<mtd class ="(mtr-glue|mml-eqn-num)"><\/mtd>/g, ""],
    // What keeps the space before "=" where its left side stands in another column.
    [/<mrow><\/mrow>/g, "<mi></mi>"],
    // An index without a height would leave no room between it and the charge above it.
    [/<mpadded height="0px">(<mn>[^<]*<\/mn>)<\/mpadded>/g, "$1"],
    // The hidden letter that a nucleus has for its height may be wider than what ends the formula.
    [/<mphantom><mi>X</g, "<mphantom><mi>l<"],
    // A gas or what falls out has an arrow that is no taller than its letters.
    [/<mo>([↑↓])</g, '<mo stretchy="false">$1<'],
    // The hat of a letter is no wider than it.
    [/<mo>([^<])<\/mo><\/mover>/g, '<mo stretchy="false">$1</mo></mover>'],
];

const ON_LINE_OF_ITS_OWN = /^\s*(\$\$|\\\[)|\\begin\{(align|gather|equation|multline|CD)/;

function replaceAll(text, replacements) {
    return replacements.reduce((replaced, [from, to]) => replaced.replace(from, to), text);
}

/** The MathML of a formula in TeX, or nothing if it has an error or an unknown command. */
export function read(tex) {
    if (DEFINITION.test(tex)) return "";
    const displayMode = ON_LINE_OF_ITS_OWN.test(tex);
    try {
        const markup = katex.renderToString(replaceAll(tex, SPELLINGS), { ...SETTINGS, displayMode });
        return replaceAll(markup, REPAIRS);
    } catch (error) {
        return "";
    }
}
