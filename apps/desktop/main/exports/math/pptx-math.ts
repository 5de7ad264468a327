// Equations on slides. A program that doesn't know them there shows the words of the fallback.
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { xmlEscape } from '#shared/exports/xml-escape.ts';
import { replaceMathTokens, TOKEN_START } from './math-tokens.ts';
import { mathmlToOmml } from './mathml-to-omml.ts';

/** What stands in place of an equation's run. `colour` counts when it is six hexadecimal digits, `sizePt` above 0. */
export function pptxEquationXml(
  mathml: string,
  display: boolean,
  sizePt: number,
  fallback: string,
  colour = '',
): string {
  const size = sizePt > 0 ? ` sz="${Math.round(sizePt * 100)}"` : '';
  const fill = /^[\da-f]{6}$/i.test(colour)
    ? `<a:solidFill><a:srgbClr val="${colour.toUpperCase()}"/></a:solidFill>`
    : '';
  const runProps =
    `<a:rPr lang="en-US" i="0"${size}>${fill}` +
    '<a:latin typeface="Cambria Math" panose="02040503050406030204" pitchFamily="18" charset="0"/></a:rPr>';
  const omml = mathmlToOmml(mathml, display, { runProps }).replace(/^<m:\w+/, `$& xmlns:m="${MATH}"`);
  return (
    `<mc:AlternateContent xmlns:mc="${COMPATIBILITY}">` +
    `<mc:Choice xmlns:a14="${DRAWING_2010}" Requires="a14"><a14:m>${omml}</a14:m></mc:Choice>` +
    `<mc:Fallback><a:r><a:rPr lang="en-US"${size}>${fill}</a:rPr><a:t>${xmlEscape(fallback)}</a:t></a:r></mc:Fallback>` +
    '</mc:AlternateContent>'
  );
}

const MATH = 'http://schemas.openxmlformats.org/officeDocument/2006/math';
const COMPATIBILITY = 'http://schemas.openxmlformats.org/markup-compatibility/2006';
const DRAWING_2010 = 'http://schemas.microsoft.com/office/drawing/2010/main';

/** The written presentation with the equations of `xml` in place of the runs that hold their tokens. */
export function writePptxMath(pptx: Uint8Array, { xml }: { xml: readonly string[] }): Uint8Array {
  if (!xml.length) return pptx;
  const stored = new Set<string>();
  const entries = unzipSync(pptx, {
    filter({ name, compression }) {
      if (!compression) stored.add(name);
      return true;
    },
  });
  for (const [name, bytes] of Object.entries(entries)) {
    if (!/^ppt\/slides\/slide\d+\.xml$/.test(name)) continue;
    const slide = strFromU8(bytes);
    if (slide.includes(TOKEN_START)) entries[name] = strToU8(replaceMathTokens(slide, xml, 'a:r', 'a:t'));
  }
  // Pictures that the writer stored as they are would take long to pack, and be no smaller.
  return zipSync(
    Object.fromEntries(
      Object.entries(entries).map(([name, bytes]) => [name, [bytes, { level: stored.has(name) ? 0 : 6 }]]),
    ),
  );
}
