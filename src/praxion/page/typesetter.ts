// Runs beside MathJax in a frame of its own: MathML in, SVG out, one picture for each source and
// an empty one for a source that could not be set.

export {};

declare const MathJax: {
    Hub: {
        processSectionDelay: number;
        Config(options: object): void;
        Queue(...steps: unknown[]): void;
        Register: {
            MessageHook(type: string, hear: (message: [string, string, string, Element]) => void): void;
            StartupHook(event: string, act: () => void): void;
        };
    };
    ElementJax: { mml: { mrow: { prototype: Row }; TEXCLASS: { ORD: number } } };
};

interface Row {
    open?: string;
    close?: string;
    texClass?: number;
    setTeXclass(previous: object | null): object;
}

/** In the units of the pictures. */
const EM = 1000;

/** Instead of these, a message would be set. */
const faulty = new WeakSet<Element>();

/** A row in brackets is set as TeX sets \left( \right), with spaces around it. The f(x) of a book has none. */
function closeUpBrackets(): void {
    const { mrow, TEXCLASS } = MathJax.ElementJax.mml;
    const setTeXclass = mrow.prototype.setTeXclass;
    mrow.prototype.setTeXclass = function (this: Row, previous) {
        if (this.open || this.close) this.texClass = TEXCLASS.ORD;
        return setTeXclass.call(this, previous);
    };
}

function configure(): void {
    MathJax.Hub.Register.StartupHook("mml Jax Ready", closeUpBrackets);
    MathJax.Hub.Register.MessageHook("MathML Jax - parse error", ([, , , script]) => faulty.add(script));
    MathJax.Hub.processSectionDelay = 0;
    MathJax.Hub.Config({
        jax: ["input/MathML", "output/SVG"],
        skipStartupTypeset: true,
        showMathMenu: false,
        messageStyle: "none",
        SVG: { useFontCache: false, EqnChunk: 1000, EqnChunkDelay: 0, blacker: 0 },
    });
}

function pictureIn(holder: Element): string {
    const picture = holder.querySelector<SVGSVGElement>(".MathJax_SVG svg");
    if (!picture || faulty.has(holder.querySelector("script")!)) return "";
    // To change it in its place would lay out the whole batch again.
    const copy = picture.cloneNode(true) as SVGSVGElement;
    cropEnd(copy, picture.getBBox());
    return new XMLSerializer().serializeToString(copy);
}

/** Some sources end in blank columns, for which a formula that fits would have to scroll. */
function cropEnd(picture: SVGSVGElement, ink: DOMRect): void {
    const { x, y, width, height } = picture.viewBox.baseVal;
    const shown = ink.x + ink.width - x;
    if (ink.width === 0 || width - shown < EM) return;
    picture.setAttribute("viewBox", `${x} ${y} ${shown} ${height}`);
    picture.setAttribute("width", `${(parseFloat(picture.getAttribute("width")!) * shown) / width}ex`);
}

addEventListener("message", ({ source, origin, data }) => {
    if (source !== parent) return;
    const batch = document.body.appendChild(document.createElement("div"));
    for (const text of data.sources as string[]) {
        const script = Object.assign(document.createElement("script"), { type: "math/mml", text });
        batch.appendChild(document.createElement("div")).append(script);
    }
    MathJax.Hub.Queue(["Process", MathJax.Hub, batch], () => {
        parent.postMessage({ id: data.id, pictures: [...batch.children].map(pictureIn) }, origin);
        batch.remove();
    });
});

Object.assign(window, { MathJax: { AuthorInit: configure } });
