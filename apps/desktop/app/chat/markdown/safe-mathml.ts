// A formula from somebody else's text as MathML that can be put into a page. What isn't plain mathematics gives nothing. The
// converter is large: load this file when there is a formula.
import { texToMathML } from '#shared/math/tex-to-mathml.ts';

const MAX_TEX = 4000;
const MATHML_NS = 'http://www.w3.org/1998/Math/MathML';

/** These hold text alone: a page would read an element inside of them as HTML. */
const TEXTS = new Set(['mi', 'mn', 'mo', 'ms', 'mtext', 'annotation']);
const ELEMENTS = new Set([
  ...TEXTS,
  ...['math', 'semantics', 'mrow', 'mstyle', 'merror', 'mpadded', 'mphantom', 'menclose', 'mspace'],
  ...['mfrac', 'msqrt', 'mroot', 'msub', 'msup', 'msubsup', 'munder', 'mover', 'munderover'],
  ...['mmultiscripts', 'mprescripts', 'none', 'mtable', 'mtr', 'mlabeledtr', 'mtd'],
]);
const ATTRS = new Set([
  ...['xmlns', 'display', 'class', 'style', 'encoding', 'dir', 'mathvariant', 'mathcolor', 'mathbackground'],
  ...['mathsize', 'displaystyle', 'scriptlevel', 'fence', 'form', 'separator', 'stretchy', 'symmetric'],
  ...['largeop', 'movablelimits', 'accent', 'accentunder', 'lspace', 'rspace', 'minsize', 'maxsize'],
  ...['width', 'height', 'depth', 'voffset', 'linethickness', 'linebreak', 'notation'],
  ...['columnalign', 'rowalign', 'columnspacing', 'rowspacing', 'columnlines', 'rowlines', 'frame'],
  ...['columnspan', 'rowspan'],
]);

const LENGTHS = '(?:padding|margin|border)(?:-(?:top|right|bottom|left))?|width|height|left';
const DECLARATION = String.raw`\s*(?:${LENGTHS}|color|background-color|display|math-depth|text-align|font-weight)\s*:[\w\s#.%+-]+`;
const SAFE_STYLE = new RegExp(`^(?:${DECLARATION};)*(?:${DECLARATION})?$`);
const CLASS = String.raw`(?:(?:tml|wbk|chr|ff|longdiv|phasor)-[\w-]+|menclose|mathcal|mathscr|upstrike|downstrike|sout|circle-pad|textcircle|actuarial)`;
const SAFE_CLASS = new RegExp(`^${CLASS}(?: ${CLASS})*$`);

export function safeMathML(tex: string, display: boolean): string | undefined {
  if (!tex || tex.length > MAX_TEX) return undefined;
  let markup: string;
  try {
    markup = texToMathML(tex, { display });
  } catch {
    return undefined;
  }
  return checkedMathML(markup);
}

/** The markup again if it is one formula and nothing else. */
export function checkedMathML(markup: string): string | undefined {
  const read = new DOMParser().parseFromString(markup, 'application/xml');
  if (read.getElementsByTagName('parsererror').length > 0) return undefined;
  const root = read.documentElement;
  if (root?.localName !== 'math' || root.namespaceURI !== MATHML_NS) return undefined;
  // The converter leaves hollow places for the numbers of equations, and names for references to them.
  for (const hollow of root.querySelectorAll('span:empty')) hollow.remove();
  for (const named of root.querySelectorAll('[id]')) named.removeAttribute('id');
  for (const element of [root, ...root.querySelectorAll('*')]) if (!isSafe(element)) return undefined;
  return new XMLSerializer().serializeToString(root);
}

function isSafe({ namespaceURI, localName, attributes, childElementCount }: Element): boolean {
  if (namespaceURI !== MATHML_NS || !ELEMENTS.has(localName)) return false;
  if (TEXTS.has(localName) && childElementCount > 0) return false;
  return [...attributes].every(({ localName: name, value }) => {
    if (!ATTRS.has(name) || /[<>]|javascript:|url\(/i.test(value)) return false;
    if (name === 'style') return SAFE_STYLE.test(value);
    return name !== 'class' || SAFE_CLASS.test(value);
  });
}
