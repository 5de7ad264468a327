import { type MathMLNode, parseMathML } from '../math/mathml-tree.ts';
import { xmlEscape } from './xml-escape.ts';

/** The formula as other programs know it; null for what is none. */
export function plainMathML(mathml: string): MathMLNode | null {
  const math = parseMathML(mathml);
  return math && plain(math);
}

/** Browsers let a sign hold elements, as that of a named operator does, and take these for parts of the page around. */
function plain(node: MathMLNode): MathMLNode {
  const kids = node.kids.map(plain);
  if (node.tag === 'mo' && kids.some(({ tag }) => tag !== '#text'))
    return { ...node, tag: 'mrow', attrs: {}, kids };
  const { xmlns, ...attrs } = node.attrs;
  return { ...node, attrs: node.tag === 'math' ? node.attrs : attrs, kids };
}

/** A formula as markup again, after somebody has changed its tree. */
export function writtenMathML({ tag, attrs, kids, text }: MathMLNode): string {
  if (tag === '#text') return xmlEscape(text);
  const attributes = Object.entries(attrs).map(([name, value]) => ` ${name}="${xmlEscape(value)}"`);
  const opening = `<${tag}${attributes.join('')}`;
  return kids.length ? `${opening}>${kids.map(writtenMathML).join('')}</${tag}>` : `${opening}/>`;
}
