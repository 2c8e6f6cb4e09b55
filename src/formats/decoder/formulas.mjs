// Runs in the decoder's own JavaScript engine, without a page.

import katex from "katex/katex.mjs";

/** With these, a short formula can ask for any amount of text. */
const DEFINITION = /\\([egx]?def|(re|provide)?newcommand|providecommand|(future)?let|global|long)(?![a-z])/i;

/** What titles use besides, since the scripts that they bring know it. */
const MACROS = {
    "\\label": "\\@secondoftwo{#1}{}",
    "\\mbox": "\\text{#1}",
    "\\mspace": "\\mskip#1",
    "\\*": "",
    // Or an index after a space would be refused.
    "\\relax": "",
};

/** "lim" or "sin" would be no function any more to whoever sets or says it. */
const BASE_WITH_APPLICATION = /<mrow>(<mi[^>]*>[^<]*<\/mi>)<mo>\u2061<\/mo><\/mrow>/g;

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
        return markup
            .replace(/^<span[^>]*>|<annotation[^]*<\/annotation>|<\/span>$/g, "")
            .replace(BASE_WITH_APPLICATION, "$1");
    } catch (error) {
        return "";
    }
}
