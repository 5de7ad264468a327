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
): ParagraphChild[] {
  // Each tab counts anew.
  const restart = number === '1' ? ' \\r 1' : '';
  const runs = field(`SEQ ${kind === 'figure' ? 'Figure' : 'Table'} \\* ARABIC${restart}`, number, look);
  return place ? [new Bookmark({ id: place, children: runs })] : runs;
}

export function numberOfCaption(place: string, number: string, look: IRunOptions): TextRun[] {
  return field(`REF ${place} \\h`, number, look);
}

/**
 * It shows these words until the office program fills it anew. They are a run of their own, as everywhere in Word: viewers leave out
 * whatever stands in one run with a field's signs.
 */
function field(instruction: string, shown: string, look: IRunOptions): TextRun[] {
  const begin = [fieldSign('begin'), new StringContainer('w:instrText', instruction), fieldSign('separate')];
  return [begin, [shown], [fieldSign('end')]].map((children) => new TextRun({ ...look, children }));
}

/** Headings of all levels, as links. */
const INSTRUCTION = 'TOC \\o "1-6" \\h';

function fieldSign(type: 'begin' | 'separate' | 'end') {
  return new BuilderElement<{ type: string }>({
    name: 'w:fldChar',
    attributes: { type: { key: 'w:fldCharType', value: type } },
  });
}
