// The pages beside the one that is written, as far as they are about the same.
import { oneLine } from '#shared/text/one-line.ts';
import { sharedWords, subjectWords } from './subject-words.ts';
import { tagged } from './writer-calls.ts';

export interface NearbyPages {
  /** "folder" for the page's own. */
  where: string;
  pages: { path: string; title: string; opening?: string; updatedAt: Date }[];
}

const FOLDER_OPENINGS = 2;
const MOST_OPENING = 400;

export function aroundBlock(
  nearby: NearbyPages | null | undefined,
  isNearlyEmpty: boolean,
  pageText = '',
  hasTitle = false,
): string {
  let pages = (nearby?.pages ?? []).map((page) => ({ ...page, shared: 0 }));
  if (!nearby || pages.length === 0) return '';
  if (pageText && (!isNearlyEmpty || hasTitle)) {
    const subject = subjectWords(pageText);
    pages = pages
      .map((page) => ({
        ...page,
        shared: sharedWords(subjectWords(`${page.title} ${page.opening ?? ''}`), subject),
      }))
      .filter(({ shared }) => shared > 0);
    if (pages.length === 0) return '';
  }
  const fileOf = (path: string) => path.split('/').at(-1) ?? '';
  const lines = pages.map(({ path, title, updatedAt }) => {
    const day = Number.isNaN(updatedAt.getTime()) ? '' : `, changed ${updatedAt.toISOString().slice(0, 10)}`;
    return `- ${fileOf(path)} — "${title.replaceAll('"', "'").slice(0, 120)}"${day}`;
  });
  const opened =
    nearby.where === 'folder'
      ? pages.toSorted((a, b) => b.shared - a.shared).slice(0, FOLDER_OPENINGS)
      : isNearlyEmpty
        ? pages.slice(0, 1)
        : [];
  const openings = opened.flatMap(({ path, opening }) => {
    const text = oneLine(opening ?? '').slice(0, MOST_OPENING);
    return text ? tagged('opening', text, { of: fileOf(path).replaceAll('"', "'") }) : [];
  });
  return tagged('around', [...lines, ...openings].join('\n'), { where: nearby.where });
}
