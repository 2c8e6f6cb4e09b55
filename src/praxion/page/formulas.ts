// Formulas in one line, such as "(a+b)/2", for copying and for screen readers. Two that mean different things never
// read the same, so brackets stand wherever a fraction, a root or a power would take in more or less than it does.

export type ScriptSign = "^" | "_";

/** How firmly a part of a formula holds together. */
enum Bond { Sum, Quotient, Product, Root, Power, Whole }

/**
 * What a sign does in its row. Beside a "tight" one, as beside no sign at all, stands a factor, and so it does before
 * an "operator".
 */
type Role = "open" | "close" | "bar" | "tight" | "operator" | "division" | "loose" | "gap";

interface Part {
    text: string;
    bond: Bond;
    /** Only signs have one. */
    role?: Role;
}

const ROLES: [RegExp, Role][] = [
    [/^[([{⟨〈⌈⌊]/, "open"],
    [/^[)\]}⟩〉⌉⌋]/, "close"],
    [/^[|‖∥]/, "bar"],
    [/^[·⋅×∗*!′″∂∇]/, "tight"],
    [/^([∏-∑∫-∳⋀-⋃⨀-⨆]|\p{L}{2})/u, "operator"],
    [/^[/∕÷]/, "division"],
    [/^ +$/, "gap"],
    [/^/, "loose"],
];

/** Only the real ones: voices spell out the numbers of the small letters that are made for phonetics. */
const SCRIPTS = {
    "^": pairs("0⁰1¹2²3³4⁴5⁵6⁶7⁷8⁸9⁹+⁺-⁻−⁻=⁼(⁽)⁾iⁱnⁿ′′″″°°∘°"),
    _: pairs("0₀1₁2₂3₃4₄5₅6₆7₇8₈9₉+₊-₋−₋=₌(₍)₎aₐeₑhₕkₖlₗmₘnₙoₒpₚsₛtₜxₓ"),
};
/** What stands above a letter, and the mark that puts it there in text. */
const ACCENTS = pairs(
    "¯\u0304ˉ\u0304‾\u0305^\u0302ˆ\u0302~\u0303˜\u0303˙\u0307¨\u0308˘\u0306ˇ\u030cˊ\u0301ˋ\u0300˚\u030a→\u20d7",
);
const ACCENTS_BELOW = pairs("‾\u0332_\u0332¯\u0332");
/** They say only how far a name reaches that stands beside them. */
const BRACES = /^[⎴⎵⏜⏝⏞⏟]$/;

const INVISIBLE_TIMES = "\u2062";
const INVISIBLE_SIGNS = /[\u2061-\u2064]/g;
const EMPTY: Part = { text: "", bond: Bond.Whole };

export function formulaText(element: Element): string {
    return written(element).text.trim();
}

/** A power or an index. What is not `isWhole` gets brackets, unless Unicode can raise or lower all of it. */
export function scriptText(sign: ScriptSign, text: string, isWhole: boolean): string {
    const letters = [...text].map((letter) => SCRIPTS[sign].get(letter));
    return letters.every(Boolean) ? letters.join("") : sign + (isWhole ? text : `(${text})`);
}

function pairs(text: string): Map<string, string> {
    return new Map([...text.matchAll(/(.)(.)/gu)].map(([, letter, other]) => [letter, other]));
}

function written(element?: Element): Part {
    return element ? inRow(partsOf(element)) : EMPTY;
}

/** The parts of rows within rows stand side by side on the page, and so they do here. */
function partsOf(element: Element): Part[] {
    const name = element.localName;
    const children = [...element.children];
    if (/^(annotation|annotation-xml|mphantom)$/.test(name)) return [];
    if (name === "mspace") return parseFloat(element.getAttribute("width") ?? "") > 0 ? [signOf(" ")] : [];
    if (/^(mi|mn|mo|ms|mtext)$/.test(name) || children.length === 0) return token(element);
    if (name === "mfrac") return [fraction(element)];
    if (name === "msqrt") return [root("√", children.flatMap(partsOf))];
    if (name === "mroot") return [root(rootSign(children[1]), partsOf(children[0]))];
    if (name === "mfenced") return fenced(element);
    if (name === "mtable") return [table(children)];
    if (/^(msub|msup|msubsup|munder|mover|munderover|mmultiscripts)$/.test(name)) return [scripted(element)];
    return children.flatMap(partsOf);
}

function signOf(text: string): Part {
    return { text, bond: Bond.Whole, role: ROLES.find(([signs]) => signs.test(text))![1] };
}

function token({ localName, textContent, nextElementSibling }: Element): Part[] {
    const text = textContent!.replace(/\s+/g, " ");
    // A number times a fraction must not look like their sum.
    if (text.trim() === INVISIBLE_TIMES && nextElementSibling?.localName === "mfrac") return [signOf("·")];
    const shown = (localName === "mtext" ? text : text.trim()).replace(INVISIBLE_SIGNS, "").replace(/∣/g, "|");
    if (!shown) return [];
    // TeX calls many a sign a letter.
    const isSign = localName === "mo" || shown === " " || /^[|∥/∂∇!]$/.test(shown);
    return [isSign ? signOf(shown) : { text: shown, bond: Bond.Whole }];
}

function grouped({ text, bond }: Part, least: Bond): string {
    return bond >= least ? text : `(${text})`;
}

function fraction(element: Element): Part {
    const [above, below] = [written(element.children[0]), written(element.children[1])];
    if (!/^0/.test(element.getAttribute("linethickness") ?? ""))
        return { text: `${grouped(above, Bond.Product)}/${grouped(below, Bond.Root)}`, bond: Bond.Quotient };
    const isChoice = element.previousElementSibling?.textContent!.trim() === "(";
    return { text: `${above.text}${isChoice ? " choose" : ";"} ${below.text}`, bond: Bond.Sum };
}

function rootSign(index?: Element): string {
    const { text, bond } = written(index);
    return { 3: "∛", 4: "∜" }[text] ?? `${scriptText("^", text, bond === Bond.Whole)}√`;
}

function root(sign: string, radicand: Part[]): Part {
    return { text: sign + grouped(inRow(radicand), Bond.Whole), bond: Bond.Root };
}

function fenced(element: Element): Part[] {
    const separators = (element.getAttribute("separators") ?? ",").replace(/\s/g, "");
    const parts = [...element.children].flatMap((child, index) => {
        const separator = separators[Math.min(index, separators.length) - 1];
        return separator ? [signOf(separator), ...partsOf(child)] : partsOf(child);
    });
    const [open, close] = [element.getAttribute("open") ?? "(", element.getAttribute("close") ?? ")"];
    return [{ text: open + inRow(parts).text + close, bond: Bond.Whole }];
}

function table(rows: Element[]): Part {
    const lines = rows.map((row) => [...row.children].map((cell) => written(cell).text.trim()).join(" ").trimEnd());
    // Equations that are aligned have their two sides in cells of their own.
    return { text: lines.join("; ").replace(/ (?=[=≠≈≡<>≤≥→⇒])/g, ""), bond: Bond.Sum };
}

function scripted(element: Element): Part {
    const name = element.localName;
    const [first, ...others] = [...element.children];
    const row = partsOf(first);
    const base = inRow(row);
    const mark = others[0]?.textContent!.trim() ?? "";
    if (BRACES.test(mark)) return { text: grouped(base, Bond.Whole), bond: Bond.Whole };
    const accent = base.role ? undefined : accentOf(name, mark);
    if (accent) return { text: ([...base.text].length > 1 ? `(${base.text})` : base.text) + accent, bond: Bond.Whole };

    const scripts = /^(msup|mover)$/.test(name) ? [undefined, ...others] : others;
    const middle = scripts.findIndex((script) => script?.localName === "mprescripts");
    const after = middle < 0 ? scripts : scripts.slice(0, middle);
    const before = middle < 0 ? [] : scripts.slice(middle + 1);
    // The page shows no brackets around letters side by side either, as in a chemical formula.
    const isPlain = base.bond > Bond.Sum && row.every(({ bond }) => bond === Bond.Whole);
    const body = isPlain ? base.text : grouped(base, Bond.Whole);
    // What follows nothing belongs to the next part, as in the number of a nucleus.
    return { text: scriptsOf(before, true) + body + scriptsOf(after, !base.text), bond: Bond.Power, role: base.role };
}

function accentOf(name: string, mark: string): string | undefined {
    if (name === "munder") return ACCENTS_BELOW.get(mark);
    return name === "mover" ? ACCENTS.get(mark) ?? mark.match(/^(\p{M})$/u)?.[1] : undefined;
}

/** Each index is followed by its power. */
function scriptsOf(elements: (Element | undefined)[], isLeading: boolean): string {
    const scripts = elements.map((element, index) => {
        const { text, bond } = written(element);
        return text && scriptText(index % 2 === 0 ? "_" : "^", text.trim(), bond === Bond.Whole);
    });
    return (isLeading ? scripts.reverse() : scripts).join("");
}

function inRow(row: Part[]): Part {
    const parts = joinedNumbers(enclosed(row));
    while (parts.at(-1)?.role === "gap") parts.pop();
    while (parts[0]?.role === "gap") parts.shift();
    if (parts.length < 2) return parts[0] ?? EMPTY;

    const isFactor = (part?: Part) => part !== undefined && (!part.role || /tight|division/.test(part.role));
    const texts = parts.map((part, index) => {
        const [previous, next] = [parts[index - 1], parts[index + 1]];
        if (part.role === "gap" && previous.text.endsWith(" ")) return "";
        const isBeforeFactor = isFactor(next) || next?.role === "operator";
        const least = next && !next.role ? Bond.Power : isFactor(previous) || isBeforeFactor ? Bond.Product : Bond.Sum;
        return (previous && needsGap(previous, part.text) ? " " : "") + grouped(part, least);
    });
    return { text: texts.join(""), bond: bondOf(parts) };
}

function bondOf(parts: Part[]): Bond {
    // "dx" is one thing to whoever divides by it.
    if (parts.length === 2 && /^[d∂δΔ]$/.test(parts[0].text)) return Bond.Root;
    const isLoose = ({ text, role }: Part, index: number) =>
        (role && role !== "tight") || (isWord(text) && parts[index + 1] && !parts[index + 1].text.startsWith("("));
    return parts.some(isLoose) ? Bond.Sum : Bond.Product;
}

function isWord(text: string): boolean {
    return /\p{Ll}{2}/u.test(text);
}

function needsGap({ text, bond, role }: Part, next: string): boolean {
    // These belong to what follows them, but for the stroke in "max_depth".
    if (/^([\^¹²³⁰-₟]|_.)/u.test(next)) return /[\p{L}\p{N}]$/u.test(text);
    const hasBounds = bond === Bond.Power && (role ? role !== "tight" : /^[a-z]{2}/.test(text));
    if (role === "operator" && hasBounds && next.startsWith("(")) return true;
    if (!/^[\p{L}\p{N}]/u.test(next)) return false;
    const wouldRunOn = (isWord(text) || isWord(next)) && /[\p{L}\p{N}]$/u.test(text);
    return hasBounds || wouldRunOn || /[\^_][^()]+$/.test(text);
}

/** Makes one part of all that stands in brackets or between bars. */
function enclosed(row: Part[]): Part[] {
    const levels: Part[][] = [[]];
    const isIn = (role: Part["role"]) => levels.length > 1 && levels.at(-1)![0].role === role;
    for (const part of row) {
        const endsBar = part.role === "bar" && isIn("bar");
        // A bar that nothing has ended by now only parts two things.
        while (part.role === "close" && isIn("bar")) levels.at(-2)!.push(...levels.pop()!);
        if (endsBar || (part.role === "close" && isIn("open"))) {
            const [open, ...inside] = levels.pop()!;
            levels.at(-1)!.push({ text: open.text + inRow(inside).text + part.text, bond: part.bond });
        } else if (part.role === "open" || part.role === "bar") levels.push([part]);
        else levels.at(-1)!.push(part);
    }
    return levels.flat();
}

/** A fraction right after a whole number is added to it. */
function joinedNumbers(parts: Part[]): Part[] {
    const joined: Part[] = [];
    for (const part of parts) {
        const isAdded = /^\d+$/.test(joined.at(-1)?.text ?? "") && /^\d+\/\d+$/.test(part.text);
        joined.push(isAdded ? { ...part, text: `${joined.pop()!.text} ${part.text}` } : part);
    }
    return joined;
}
