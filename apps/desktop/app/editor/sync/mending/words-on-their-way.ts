// Somebody has moved a paragraph. What another person was just writing in it stands bare in the old place, until its author takes it
// along. Who joins the paragraphs around such words would put them in anew behind both, and they would stand there twice.
import type { TextSplice } from '#shared/text/text-merge.ts';

/** The splices, from the end of the text to its start, without that: the words stay where they are. Null when there are none. */
export function passingWords(
  text: string,
  splices: readonly TextSplice[],
  areOnTheirWay: (words: string) => boolean,
): TextSplice[] | null {
  for (const [place, { index, deleteCount, insert }] of splices.entries()) {
    const bare = BARE.exec(text.slice(index, index + deleteCount));
    const words = bare?.[0].trim() ?? '';
    const again = words ? splices.findIndex((other, at) => at !== place && other.insert.includes(words)) : -1;
    if (!bare || again < 0 || !areOnTheirWay(words)) continue;
    // With the space that was typed before them.
    const start = index + bare.index + bare[0].search(/\s?\S/);
    const end = index + bare.index + bare[0].trimEnd().length;
    return splices.flatMap((splice, at) => {
      if (at === again) return [{ ...splice, insert: splice.insert.replace(words, '') }];
      if (at !== place) return [splice];
      return [
        { index: end, deleteCount: index + deleteCount - end, insert: '' },
        { index, deleteCount: start - index, insert },
      ];
    });
  }
  return null;
}

/** Words between two paragraphs. */
const BARE = /(?<=<\/(?:p|h[1-6])>)[^<]*[^<\s][^<]*(?=<(?:p|h[1-6])[\s>])/i;
