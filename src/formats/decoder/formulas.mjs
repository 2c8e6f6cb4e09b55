// Runs in the decoder's own JavaScript engine, without a page.

import katex from "katex/katex.mjs";

/** With these, a short formula can ask for any amount of text. */
const DEFINITION = /\\([egx]?def|(re)?newcommand|providecommand|(future)?let|global|long)(?![A-Za-z])/;

/** What titles use besides, since the scripts that they bring know it. */
const MACROS = {
    "\\label": "\\@secondoftwo{#1}{}",
    "\\mbox": "\\text{#1}",
    "\\mspace": "\\mskip#1",
    "\\*": "",
    // KaTeX leaves out the number of a line.
    "\\tag@paren": "\\qquad\\text{(#1)}",
    "\\tag@literal": "\\qquad\\text{#1}",
    // Or an index after a space would be refused.
    "\\relax": "",
};

/** What KaTeX's markup has for its own page, or else would be read as another formula. */
const REPAIRS = [
    [/^<span[^>]*>|<annotation[^]*<\/annotation>|<\/span>$/g, ""],
    // Columns that only centre an equation.
    [/<mtd class ="(mtr-glue|mml-eqn-num)"><\/mtd>/g, ""],
    // What keeps the space before "=" where its left side stands in another column.
    [/<mrow><\/mrow>/g, "<mi></mi>"],
    // The hat of a letter is no wider than it.
    [/<mo>([^<])<\/mo><\/mover>/g, '<mo stretchy="false">$1</mo></mover>'],
];

const SETTINGS = {
    output: "mathml",
    strict: false,
    // Links and pictures go where those of the title's own MathML go.
    trust: true,
    maxExpand: 1000,
    maxSize: 50,
    macros: MACROS,
};

/** Scripts take an underscore within words as it is. */
function withPlainWords(tex) {
    return tex.replace(/\\(text|mbox)\{[^{}$]*\}/g, (words) => words.replace(/\\?_/g, "\\_"));
}

/** The MathML of a formula in TeX, or nothing if it has an error or an unknown command. */
export function read(tex) {
    if (DEFINITION.test(tex)) return "";
    const displayMode = /^\s*(\$\$|\\\[)/.test(tex);
    const formula = tex.replace(/^\s*(\$\$?|\\[([])|(\$\$?|\\[)\]])\s*$/g, "");
    try {
        const markup = katex.renderToString(withPlainWords(formula), { ...SETTINGS, displayMode });
        return REPAIRS.reduce((repaired, [fault, mend]) => repaired.replace(fault, mend), markup);
    } catch (error) {
        return "";
    }
}
