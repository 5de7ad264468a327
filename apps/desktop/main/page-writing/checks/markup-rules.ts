// Markup that hides or doubles what follows it.
import { pageRule } from './rule.ts';

/**
 * Whitespace must stand before the name, so `data-id="x"` is not counted, and neither are empty or
 * unquoted values. The value is the second group, and matchAll needs the g flag.
 */
const ID = /\s(id)\s*=\s*["']([^"']+)["']/gi;

/** How often each id is written, in the order of their first place. */
export function idCounts(content: string): Map<string, number> {
  const counts = new Map<string, number>();
  for (const [, , id] of content.matchAll(ID)) counts.set(id!, (counts.get(id!) ?? 0) + 1);
  return counts;
}

/**
 * A Map keeps insertion order, so findings follow the first place of each id. An id written three
 * times gives one finding with "3 times", not two or three.
 */
export const duplicateId = pageRule(
  'duplicate-id',
  'html',
  { description: 'Every id names one element.', forbid: 'An id on more than one element.' },
  (content) =>
    [...idCounts(content)]
      .filter(([, times]) => times > 1)
      .map(([id, times]) => ({
        message: `id "${id}" appears ${times} times — an id must be unique`,
        hint: 'rename the duplicates so each id is unique',
      })),
);

/** How often comments begin and end. */
export function commentMarks(content: string): { opens: number; closes: number } {
  return { opens: content.split('<!--').length - 1, closes: content.split('-->').length - 1 };
}

export const noUnterminatedComment = pageRule(
  'no-unterminated-comment',
  'html',
  { description: 'Every comment ends.', forbid: 'A comment that takes the rest of the page along.' },
  (content) => {
    const { opens, closes } = commentMarks(content);
    // Only a surplus of openings counts: two `<!--` with one `-->` is told, while a stray `-->`
    // passes.
    if (opens <= closes) return [];
    // An opening is sure to exist here, so lastIndexOf can't give -1. The count includes the mark
    // itself.
    const swallowed = content.length - content.lastIndexOf('<!--');
    return [
      {
        message: `an HTML comment is opened and never closed (${opens} \`<!--\` vs ${closes} \`-->\`); everything after it — about ${swallowed} characters — is swallowed and will not render`,
        hint: 'close it with --> at the end of the commented block, and remember a comment cannot contain --',
      },
    ];
  },
);
