// What stands before the items of a Word file's lists. Such a list counts on behind the paragraphs that stand between its items.
import type { Element } from 'domhandler';
import { docPageLabel } from '../page-label.ts';
import { attr, childrenOf, type DocxArchive, first, isOn } from './archive.ts';

export interface ListMark {
  kind: 'ul' | 'ol';
  number: number;
  /** As in a style sheet; without one, in figures. */
  format?: string;
  /** Only where a box stands before the item. */
  checked?: boolean;
  /** As the file has it, with the numbers of the levels above: "2.1". */
  words: string;
  /** Those words say more than a list of a page can: what the text names the item by. Its value is what the level says of it. */
  spelt?: Element;
}

export interface ListMarks {
  /** For the next item of a list, on one of its levels. Null for a list that the file hasn't got. */
  markFor(list: string, level: number): ListMark | null;
}

const FORMATS: Record<string, string> = {
  decimalZero: 'decimal-leading-zero',
  lowerLetter: 'lower-alpha',
  upperLetter: 'upper-alpha',
  lowerRoman: 'lower-roman',
  upperRoman: 'upper-roman',
};

export function listMarks(archive: DocxArchive): ListMarks {
  const root = first(archive.main('numbering').xml, 'numbering');
  const models = new Map(childrenOf(root, 'abstractNum').map((model) => [attr(model, 'abstractNumId'), model]));
  const lists = new Map(childrenOf(root, 'num').map((list) => [attr(list, 'numId'), list]));
  /** A list may have its levels from a style, which has them from another model. */
  const modelOf = (list: Element | undefined) => {
    const model = models.get(attr(first(list, 'abstractNumId'), 'val'));
    const style = attr(first(model, 'numStyleLink'), 'val');
    const ofStyle = style && [...models.values()].find((one) => attr(first(one, 'styleLink'), 'val') === style);
    return ofStyle || model;
  };
  /** By the model: lists of one model are one list, until one of them says where it begins. */
  const counts = new Map<Element, (number | undefined)[]>();
  const begun = new Set<string>();

  return {
    markFor(id, level) {
      const list = lists.get(id);
      const model = modelOf(list);
      if (!model) return null;
      const override = childrenOf(list, 'lvlOverride').find((one) => attr(one, 'ilvl') === String(level));
      const own =
        first(override, 'lvl') ?? childrenOf(model, 'lvl').find((one) => attr(one, 'ilvl') === String(level));
      const format = attr(first(own, 'numFmt'), 'val') ?? 'decimal';
      const count = counts.get(model) ?? [];
      counts.set(model, count);
      if (format === 'bullet' || format === 'none') {
        count.length = level;
        // Text that stands as its list does, perhaps behind a word such as "Note:", has no bullet.
        if (format === 'none' && own)
          return { kind: 'ol', number: 1, words: attr(first(own, 'lvlText'), 'val') ?? '', spelt: own };
        return { kind: 'ul', number: 1, words: '', ...boxIn(own) };
      }

      const anew = begun.has(`${id} ${level}`) ? undefined : attr(first(override, 'startOverride'), 'val');
      begun.add(`${id} ${level}`);
      const last = anew === undefined ? count[level] : undefined;
      // Where nothing is said, lists begin with 0.
      const start = Number(anew ?? attr(first(own, 'start'), 'val') ?? 0);
      const number = last === undefined ? start : last + 1;
      count[level] = number;
      // What stands deeper begins again below the next item.
      count.length = level + 1;
      const words = (attr(first(own, 'lvlText'), 'val') ?? '').replace(/%([1-9])/g, (_, at: string) => {
        const above = childrenOf(model, 'lvl').find((one) => attr(one, 'ilvl') === String(Number(at) - 1));
        const letters = isOn(first(own, 'isLgl')) ? undefined : attr(first(above, 'numFmt'), 'val');
        return written(count[Number(at) - 1] ?? 1, letters);
      });
      const isSpelt = /%\d.*%\d|[\p{L}§]/u.test(attr(first(own, 'lvlText'), 'val') ?? '');
      return {
        kind: 'ol',
        number,
        words,
        ...(FORMATS[format] && { format: FORMATS[format] }),
        ...(isSpelt && own && { spelt: own }),
      };
    },
  };
}

/** A bullet that is an empty or a ticked box. */
function boxIn(level: Element | undefined): { checked?: boolean } {
  const bullet = attr(first(level, 'lvlText'), 'val') ?? '';
  const isWingdings = /^wingdings$/i.test(attr(first(level, 'rPr', 'rFonts'), 'ascii') ?? '');
  if (/^[☐□❏❑]$/u.test(bullet) || (isWingdings && /^[\uf06f\uf071\uf0a8]$/.test(bullet)))
    return { checked: false };
  return /^[☑☒]$/u.test(bullet) || (isWingdings && /^[\uf0fd\uf0fe]$/.test(bullet)) ? { checked: true } : {};
}

function written(number: number, format = 'decimal'): string {
  const [, size, kind] = /^(lower|upper)(Letter|Roman)$/.exec(format) ?? [];
  if (!kind) return String(number);
  const label = docPageLabel(number, kind === 'Roman' ? 'roman' : 'alpha');
  return size === 'upper' ? label.toUpperCase() : label.toLowerCase();
}
