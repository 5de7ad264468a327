// Fields, by which an office program lists the headings of a document anew, or counts its captions, when it is asked to.
import {
  Bookmark,
  BuilderElement,
  type IRunOptions,
  type ParagraphChild,
  StringContainer,
  TextRun,
} from 'docx';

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

/** The number of a caption among those of its kind. The text refers to it by its place. */
export function captionNumber(
  kind: 'figure' | 'table',
  number: string,
  place: string,
  look: IRunOptions,
): ParagraphChild {
  // Each tab counts anew.
  const restart = number === '1' ? ' \\r 1' : '';
  const run = fieldRun(`SEQ ${kind === 'figure' ? 'Figure' : 'Table'} \\* ARABIC${restart}`, number, look);
  return place ? new Bookmark({ id: place, children: [run] }) : run;
}

export function numberOfCaption(place: string, number: string, look: IRunOptions): TextRun {
  return fieldRun(`REF ${place} \\h`, number, look);
}

/** What it shows until the office program fills it anew. */
function fieldRun(instruction: string, shown: string, look: IRunOptions): TextRun {
  return new TextRun({
    ...look,
    children: [
      fieldSign('begin'),
      new StringContainer('w:instrText', instruction),
      fieldSign('separate'),
      shown,
      fieldSign('end'),
    ],
  });
}

/** Headings of all levels, as links. */
const INSTRUCTION = 'TOC \\o "1-6" \\h';

function fieldSign(type: 'begin' | 'separate' | 'end') {
  return new BuilderElement<{ type: string }>({
    name: 'w:fldChar',
    attributes: { type: { key: 'w:fldCharType', value: type } },
  });
}
