import type { MathMLNode } from '../math/mathml-tree.ts';
import { xmlEscape } from './xml-escape.ts';

/** A formula as markup again, after somebody has changed its tree. */
export function writtenMathML({ tag, attrs, kids, text }: MathMLNode): string {
  if (tag === '#text') return xmlEscape(text);
  const attributes = Object.entries(attrs).map(([name, value]) => ` ${name}="${xmlEscape(value)}"`);
  const opening = `<${tag}${attributes.join('')}`;
  return kids.length ? `${opening}>${kids.map(writtenMathML).join('')}</${tag}>` : `${opening}/>`;
}
