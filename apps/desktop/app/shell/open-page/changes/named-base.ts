// A file that another program has made may lack the ids of its elements. Each window that opens it gives them the same ones, and writes
// them into the file with its first change. Compared with the file as it was, all that both have would then count as new in both.
import { idsIn } from '#shared/page/dom/id-marks.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { construct, type SourceDocument } from '../../../page-copy/source-document.ts';
import { textWithTagIds } from '../../../page-copy/write-page.ts';

/** `base` with the ids that `theirs` has got since; null when there are none such. */
export function namedBase(base: string, theirs: string): SourceDocument | null {
  const idsOf = (text: string) => new Set(text.matchAll(ID_IN_TAG).map(([, id]) => id!));
  const since = idsOf(theirs).difference(idsOf(base));
  if (since.size === 0) return null;
  const copy = construct(base);
  return copy.healedCount > 0 && !since.isDisjointFrom(idsIn(copy.doc)) ? copy : null;
}

/** The same as a text, and `base` itself where there are none. */
export function namedText(base: string, theirs: string): string {
  const named = namedBase(base, theirs);
  return named ? textWithTagIds(named) : base;
}
