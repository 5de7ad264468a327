// Equations that can be edited. The writer of documents doesn't know them: it writes a token for each, and the equations
// take the tokens' places in the written file.
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import type { DocxBlock, DocxCell, DocxParagraph } from '#shared/exports/docx-model.ts';
import { mathToken, replaceMathTokens, TOKEN_START } from '../math/math-tokens.ts';
import { mathmlToOmml } from '../math/mathml-to-omml.ts';
import { changeRuns } from './each-run.ts';

export interface PreparedMath {
  blocks: DocxBlock[];
  /** The equations' markup, in the order of their tokens. */
  maths: string[];
}

export function prepareMath(blocks: readonly DocxBlock[]): PreparedMath {
  const maths: string[] = [];
  const token = (mathml: string, display: boolean) => mathToken(maths.push(mathmlToOmml(mathml, display)) - 1);
  const prepared = changeRuns(
    blocks,
    (run) =>
      run.math
        ? { text: token(run.math.mathml, false), ...(run.sizeHalfPt && { sizeHalfPt: run.sizeHalfPt }) }
        : run,
    (paragraph) => {
      const { equation, list, pageBreakBefore, anchors } = paragraph;
      if (!equation) return paragraph;
      const shown: DocxParagraph = {
        kind: 'paragraph',
        // An item begins with its mark.
        ...(list ? { list } : { align: 'center' }),
        runs: [{ text: token(equation.mathml, true) }],
        ...(pageBreakBefore && { pageBreakBefore }),
        ...(anchors && { anchors }),
      };
      return equation.number ? numbered(shown, equation.number) : shown;
    },
  );
  return { blocks: prepared, maths };
}

function numbered(equation: DocxParagraph, number: string): DocxBlock {
  const cell = (widthPct: number, blocks?: DocxBlock[]): DocxCell => ({
    runs: [],
    colSpan: 1,
    widthPct,
    ...(blocks ? { blocks } : { spacer: true }),
  });
  const shown: DocxParagraph = { kind: 'paragraph', align: 'right', runs: [{ text: `(${number})` }] };
  return {
    kind: 'table',
    layout: 'cards',
    rows: [{ cells: [cell(12), cell(76, [equation]), cell(12, [shown])] }],
  };
}

const DOCUMENT = 'word/document.xml';
/** Notes and running heads can have equations, too. */
const PARTS = /^word\/(?:document|footnotes|header\d*|footer\d*)\.xml$/;

/** Fails when an equation is missing in the end. */
export async function writeMath(docx: Uint8Array, maths: readonly string[]): Promise<Uint8Array> {
  if (!maths.length) return docx;
  const entries = unzipSync(docx);
  if (!entries[DOCUMENT]) return docx;
  for (const [name, bytes] of Object.entries(entries)) {
    if (!PARTS.test(name)) continue;
    const xml = strFromU8(bytes);
    if (!xml.includes(TOKEN_START)) continue;
    const written = replaceMathTokens(xml, maths, 'w:r', 'w:t');
    if (written.includes(TOKEN_START)) throw new Error('[docx-math] a placeholder was not replaced');
    entries[name] = strToU8(written.includes('xmlns:m=') ? written : declareMath(written));
  }
  return zipSync(entries);
}

function declareMath(xml: string): string {
  const namespace = 'http://schemas.openxmlformats.org/officeDocument/2006/math';
  return xml.replace(/<w:(?:document|footnotes|hdr|ftr)(?=[\s>])/, `$& xmlns:m="${namespace}"`);
}
