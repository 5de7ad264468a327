// The lists of a document. Bullets are shared; every numbered list counts by itself, from its own start.
import { AlignmentType, type ILevelsOptions, LevelFormat, type NumberingDefinition } from 'docx';
import { type DocxListPosition, LIST_STEP } from '#shared/exports/docx-model.ts';

/**
 * Hands out numbering references for the list positions of paragraphs and collects the definitions
 * that those references need. `referenceFor` turns a position into a mark, builds a key from it
 * and stores a definition of nine levels the first time the key comes up. `definitions` copies out
 * what the shared map holds at that moment, so it must be asked after the last paragraph has got
 * its reference.
 */
export interface Lists {
  /** The name by which a paragraph belongs to its list; undefined for one without a mark. */
  referenceFor(list: DocxListPosition): string | undefined;
  definitions(): NumberingDefinition[];
}

export function listsOf(): Lists {
  const lists = new Map<string, NumberingDefinition>();
  return {
    referenceFor(list) {
      const mark = markOf(list);
      if (!mark) return undefined;
      // A disc on level 0 gives `marks-2022-0`; the second level of list 7 gives `numbers-7-1`,
      // apart from `numbers-7-0`.
      const reference = mark.text
        ? `marks-${[...mark.text].map((sign) => sign.codePointAt(0)!.toString(16)).join('-')}-${list.level}`
        : `numbers-${list.id ?? 0}-${list.level}`;
      // The first paragraph with a reference settles its format and start; what later ones say is
      // ignored.
      if (!lists.has(reference)) lists.set(reference, { reference, levels: levelsOf(list, mark) });
      return reference;
    },
    definitions: () => [...lists.values()],
  };
}

interface Mark {
  format: ILevelsOptions['format'];
  /** None for numbers. */
  text?: string;
}

const BULLETS: Readonly<Record<string, string>> = { disc: '•', circle: '◦', square: '▪' };
const BULLET_OF_LEVEL = ['•', '◦', '▪'];

const NUMBERS: Readonly<Record<string, ILevelsOptions['format']>> = {
  'decimal-leading-zero': LevelFormat.DECIMAL_ZERO,
  'lower-alpha': LevelFormat.LOWER_LETTER,
  'lower-latin': LevelFormat.LOWER_LETTER,
  'upper-alpha': LevelFormat.UPPER_LETTER,
  'upper-latin': LevelFormat.UPPER_LETTER,
  'lower-roman': LevelFormat.LOWER_ROMAN,
  'upper-roman': LevelFormat.UPPER_ROMAN,
};

function markOf({ ordered, checked, format = ordered ? 'decimal' : 'disc' }: DocxListPosition): Mark | null {
  // A false `checked` still makes a box; undefined means an ordinary item.
  if (checked !== undefined) return { format: LevelFormat.BULLET, text: checked ? '☑' : '☐' };
  if (format === 'none') return null;
  const written = /^["'](.*)["']$/.exec(format)?.[1]?.trim();
  if (written) return { format: LevelFormat.BULLET, text: written.slice(0, 4) };
  const bullet = BULLETS[format];
  // A format that neither table knows counts in decimals.
  return bullet
    ? { format: LevelFormat.BULLET, text: bullet }
    : { format: NUMBERS[format] ?? LevelFormat.DECIMAL };
}

/** All levels, so that whoever goes on writing can indent further. */
function levelsOf(list: DocxListPosition, mark: Mark): ILevelsOptions[] {
  return Array.from({ length: 9 }, (_, level) => {
    const isOwn = level === list.level;
    // Other levels cycle through the three bullets: level 4 takes 4 % 3 = 1, the circle.
    const bullet = isOwn ? mark.text : BULLET_OF_LEVEL[level % BULLET_OF_LEVEL.length]!;
    return {
      level,
      format: isOwn || mark.text ? mark.format! : LevelFormat.DECIMAL,
      text: mark.text ? bullet! : `%${level + 1}.`,
      start: isOwn ? (list.start ?? 1) : 1,
      alignment: AlignmentType.LEFT,
      style: { paragraph: { indent: { left: LIST_STEP * (level + 1), hanging: LIST_STEP } } },
    };
  });
}
