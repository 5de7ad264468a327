// Makes changes in a text. Whoever sorts a long sheet makes thousands, and a copy of the whole text for each would take seconds.
import type { TextSplice } from './text-merge.ts';

/** The splices are made one after the other: those that come from the end of the text to its start all at once. */
export function withSplices(text: string, splices: readonly TextSplice[]): string {
  const parts: string[] = [];
  let end = text.length;
  for (const [at, { index, deleteCount, insert }] of splices.entries()) {
    // It changes what one before it has put in, or what stands behind that.
    if (at && index + deleteCount > end) return withSplices(joined(), splices.slice(at));
    parts.push(text.slice(index + deleteCount, end), insert);
    end = index;
  }
  return joined();

  function joined(): string {
    return text.slice(0, end) + parts.reverse().join('');
  }
}
