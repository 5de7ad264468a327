// Brings an edited page together with what people have written in the page since the edit began.
import { loadSheetMerging, mergePages } from '#shared/page/merging/merge-pages.ts';
import { restoreLineEnds, toLineFeeds } from './line-ends.ts';

/** `page` is what the edit was made from, `now` what the file holds. Null when people have changed the same words. */
export async function besideWriters(page: string, edited: string, now: string): Promise<string | null> {
  if (now === page) return edited;
  await loadSheetMerging(now);
  const merged = mergePages(toLineFeeds(page), toLineFeeds(now), toLineFeeds(edited));
  return merged && restoreLineEnds(now, merged);
}
