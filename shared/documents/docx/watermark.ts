// What stands behind every page of a Word file. It is written as a shape in the headers; a document has its words as a setting.
import type { Element } from 'domhandler';
import { oneLine } from '../../text/one-line.ts';
import { attr, type DocxArchive, first, isSet, within } from './archive.ts';

export interface DocxWatermark {
  words: string;
  /** A picture stands there. A page has no place for it. */
  isPicture: boolean;
}

export function watermarkOf(archive: DocxArchive): DocxWatermark {
  const heads = [...archive.main().links.values()].filter(
    ({ kind, isOutside }) => kind === 'header' && !isOutside,
  );
  const inHeads = (name: string) =>
    heads.flatMap(({ target }) => {
      const { xml } = archive.part(target);
      return xml ? [...within(xml, name)] : [];
    });
  const marks = inHeads('shape').filter(isWatermark);
  return {
    words: marks.map(lettersOf).find(Boolean) ?? '',
    isPicture: marks.some((mark) => first(mark, 'imagedata')) || inHeads('drawing').some(isStationery),
  };
}

/** A picture of a header that fills most of the sheet, behind the text: paper with a letterhead on it. */
export function isStationery(drawing: Element): boolean {
  const anchor = first(drawing, 'anchor');
  const extent = first(anchor, 'extent');
  const isLarge = Number(attr(extent, 'cx')) > 4.5 * INCH && Number(attr(extent, 'cy')) > 6 * INCH;
  return isSet(anchor, 'behindDoc') && isLarge && !within(drawing, 'blip').next().done;
}

const INCH = 914_400;

/** Word finds its own by this name, and other programs write it for that. */
export function isWatermark(shape: Element): boolean {
  return /watermark/i.test(attr(shape, 'id') ?? '');
}

/** The words of a drawing that are drawn as shapes, as older programs do in titles. */
export function wordArtIn(drawing: Element): string {
  const shapes = [...within(drawing, 'shape', ['txbxContent'])].filter((shape) => !isWatermark(shape));
  return shapes.map(lettersOf).filter(Boolean).join(' ');
}

function lettersOf(shape: Element): string {
  return oneLine(attr(first(shape, 'textpath'), 'string') ?? '');
}
