/** What the converter's classes mean, for what browsers don't draw by themselves. Books hold it, too: their checkers know no `:is`. */
export const MATH_CSS = `math .tml-left { text-align: -webkit-left; }
math .tml-right { text-align: -webkit-right; }
math .tml-jot > mtr > mtd { padding-block: 0.7ex; }
math .tml-small mtd { padding-block: 0.35ex; }
math .tml-sml-pad { padding-left: 0.05em; }
math .tml-med-pad { padding-left: 0.1em; }
math .tml-lrg-pad { padding-left: 0.15em; }
math .chr-sml-vec, math .chr-med-vec, math .chr-lrg-vec { scale: 0.75; }
math .chr-sml, math .chr-sml-vec { translate: 0.07em; }
math .chr-med, math .chr-med-vec { translate: 0.14em; }
math .chr-lrg, math .chr-lrg-vec { translate: 0.21em; }
math .tml-hat-1, math .tml-tilde-2 { scale: 2 1; }
math .tml-hat-2, math .tml-tilde-3, math .tml-tilde-4 { scale: 3.5 1; }
math .tml-hat-3, math .tml-hat-4 { scale: 6 1; }
math .tml-overline { padding-top: 0.1em; border-top: 0.065em solid; }
math .tml-underline { padding-bottom: 0.1em; border-bottom: 0.065em solid; }
math .tml-fbox { padding: 3pt; border: 1px solid; }
math menclose, math .menclose { position: relative; }
math .tml-cancel { position: absolute; inset: -0.15em; width: calc(100% + 0.3em); height: calc(100% + 0.3em); --stroke: transparent calc(50% - 0.04em), currentColor 50%, transparent calc(50% + 0.04em); background: linear-gradient(to top left, var(--stroke)); print-color-adjust: exact; }
math .tml-cancel.downstrike { background: linear-gradient(to top right, var(--stroke)); }
math .tml-cancel.sout { background: linear-gradient(var(--stroke)); }
math .tml-xcancel { background: linear-gradient(to top left, var(--stroke)), linear-gradient(to top right, var(--stroke)); }
`;

/** Their signs grow with what they stand around. */
export const MATH_FACES =
  '"Cambria Math", "STIX Two Math", "Latin Modern Math", "Noto Sans Math", "DejaVu Math TeX Gyre", math';

/**
 * How equations look in a page. The stylesheets of documents and decks end with these rules; any other page gets them
 * when it has an equation.
 */
export const EQUATION_PAGE_CSS = `
:where(body) { counter-reset: lx-equation; }
:where([data-lx-equation="block"]) { display: block; position: relative; margin: 12pt 0; overflow: auto hidden; text-align: center; text-indent: 0; break-inside: avoid; }
:where([data-lx-equation="block"] > math) { padding-block: 0.25em; }
:where([data-lx-equation-number]:not(:has(.tml-tag))) { display: grid; grid-template-columns: 1fr auto 1fr; gap: 1em; align-items: center; counter-increment: lx-equation; }
:where([data-lx-equation-number]:not(:has(.tml-tag)))::before { content: ""; }
:where([data-lx-equation-number]:not(:has(.tml-tag)))::after { content: "(" counter(lx-equation) ")"; justify-self: end; }
:where([data-lx-equation] math) { font-family: ${MATH_FACES}; font-size: 1.08em; }
${MATH_CSS}`;
