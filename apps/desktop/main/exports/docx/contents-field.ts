// The contents of a document stand in a field, by which an office program lists the headings anew when it is asked to.
import { BuilderElement, StringContainer, TextRun } from 'docx';

/** Stands before the first entry. */
export function contentsBegin(): TextRun {
  return new TextRun({
    children: [fieldSign('begin'), new StringContainer('w:instrText', INSTRUCTION), fieldSign('separate')],
  });
}

/** Stands behind the last entry. */
export function contentsEnd(): TextRun {
  return new TextRun({ children: [fieldSign('end')] });
}

/** Headings of all levels, as links. */
const INSTRUCTION = 'TOC \\o "1-6" \\h';

function fieldSign(type: 'begin' | 'separate' | 'end') {
  return new BuilderElement<{ type: string }>({
    name: 'w:fldChar',
    attributes: { type: { key: 'w:fldCharType', value: type } },
  });
}
