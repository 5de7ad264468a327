// What opens when a result of a search is chosen. A page that was found by its words is shown at these.
import { snippetContext } from '../browser/top-bar/content-hit.ts';
import type { RankedItem } from './fuzzy-score.ts';

/** `words` are those of the page, as they stand there; not given for a page that was found by its name. */
export type OpenFound = (path: string, words?: string) => void;

export function openResult(
  { type, path, snippet }: Pick<RankedItem, 'type' | 'path' | 'snippet'>,
  { onOpenFile, onSelectFolder }: { onOpenFile: OpenFound; onSelectFolder?(path: string): void },
): void {
  const words = snippetContext(snippet)?.match;
  if (type === 'folder') onSelectFolder?.(path);
  else if (words) onOpenFile(path, words);
  else onOpenFile(path);
}
