// Which of the suggested folders stand ticked from the start, and what is said of folders that were dropped.
import type { FolderSuggestion } from '#shared/teammate/records/folder-rule.ts';
import type { DropResult } from '../../../hosts/browser-folders.ts';

/** Where people keep what colleagues ask for, the likeliest first. */
export const WORK_PLACES: readonly string[] = [
  'contracts',
  'invoices',
  'projects',
  'clients',
  'shared',
  'work',
  'documents',
];

const MOST_PICKED = 4;

/** Their paths. */
export function prePick(suggestions: readonly FolderSuggestion[]): string[] {
  const rank = ({ place = '' }: FolderSuggestion) => WORK_PLACES.indexOf(place);
  const work = suggestions.filter((one) => rank(one) >= 0).sort((a, b) => rank(a) - rank(b));
  const picked = work.length > 0 ? work : suggestions.filter(({ place }) => place === 'desktop').slice(0, 1);
  return picked.slice(0, MOST_PICKED).map(({ path }) => path);
}

export interface DropSummary {
  shared: number;
  blocked: number;
  notFolders: number;
  failed: number;
  /** What to say of it. */
  explain: 'blocked-root' | 'not-a-folder' | 'failed' | null;
}

export function summarizeDrop(results: readonly (Pick<DropResult, 'ok'> & { code?: string })[]): DropSummary {
  const codes = results.flatMap(({ ok, code = '' }) => (ok || code === 'CANCELLED' ? [] : [code]));
  const blocked = codes.filter((code) => code === 'BLOCKED_FOLDER').length;
  const notFolders = codes.filter((code) => code === 'NOT_A_FOLDER').length;
  const failed = codes.length - blocked - notFolders;
  const explain = blocked ? 'blocked-root' : notFolders ? 'not-a-folder' : failed ? 'failed' : null;
  return { shared: results.filter(({ ok }) => ok).length, blocked, notFolders, failed, explain };
}
