// How far the reading of all shared folders has come, in one line.

import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { wordList } from '../../../../core/words/lists.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { countsOf } from './folder-rows.ts';

/**
 * The kind does double duty: `readingLine` picks it, and `readingWords` uses it as the last part
 * of the text's key. Renaming one here thus changes which text is looked up.
 */
export type ReadingSummary =
  | { kind: 'none' | 'failed' | 'empty' }
  | { kind: 'osAsking' | 'osDenied'; place: string }
  | { kind: 'reading'; done: number; total: number }
  /** `cappedIn`: the folders in which files were left out. */
  | { kind: 'ready'; count: number; leftOut?: number; cappedIn?: string[] };

/**
 * The order of the checks is the order of precedence. A system question still open wins over
 * indexing, and indexing over any result, so a first reading with nothing done yet is "reading"
 * and not "empty". With 240 of 240 read in one folder and 31 of 240 in another that is being
 * indexed, the answer is done 271, total 480.
 */
export function readingLine(rules: readonly FolderRule[]): ReadingSummary {
  const folders = rules.filter(({ mode }) => mode !== 'never').map((rule) => ({ rule, ...countsOf(rule) }));
  if (folders.length === 0) return { kind: 'none' };
  const done = sum(folders.map(({ read }) => read));
  const withAccess = (state: string) => folders.find(({ rule }) => rule.access?.state === state)?.rule;
  const asking = withAccess('asking');
  if (asking) return { kind: 'osAsking', place: placeOf(asking) };
  if (folders.some(({ rule }) => rule.indexing)) {
    return { kind: 'reading', done, total: sum(folders.map(({ total }) => total)) };
  }
  // A refusal or an error is told only while nothing at all has been read. One file read anywhere
  // is enough for "ready".
  if (done === 0) {
    const denied = withAccess('denied');
    if (denied) return { kind: 'osDenied', place: placeOf(denied) };
    return { kind: folders.some(({ rule }) => rule.error) ? 'failed' : 'empty' };
  }
  // Two rules may be for one folder.
  const byName = new Map<string, number>();
  // For equal names the larger figure counts, not the sum: 5 and 8 left out under one name make 8,
  // under two names 13.
  for (const { rule, leftOut } of folders) {
    if (leftOut > 0) byName.set(rule.name, Math.max(leftOut, byName.get(rule.name) ?? 0));
  }
  const leftOut = sum([...byName.values()]);
  // A folder without a name is dropped from `cappedIn`, but what it left out stays in the
  // `leftOut` figure.
  return {
    kind: 'ready',
    count: done,
    ...(leftOut > 0 && { leftOut, cappedIn: [...byName.keys()].filter(Boolean) }),
  };
}

/** Null where nothing is shared. */
export function readingWords(summary: ReadingSummary, t: Translate, locale: string): string | null {
  const say = (key: string, words?: Record<string, string>) => t(`teammate.folders.sum.${key}`, words);
  const shown = (count: number) => count.toLocaleString(locale);
  switch (summary.kind) {
    case 'none':
      return null;
    case 'osAsking':
    case 'osDenied':
      return say(summary.kind, { place: summary.place });
    case 'reading':
      return say('reading', { done: shown(summary.done), total: shown(summary.total) });
    case 'ready': {
      const { count, leftOut, cappedIn = [] } = summary;
      // The singular is chosen by the number itself, before `shown` turns it into text of the
      // locale.
      const ready = say(count === 1 ? 'ready_one' : 'ready', { count: shown(count) });
      if (!leftOut) return ready;
      return `${ready} ${say('leftOut', { count: shown(leftOut), folders: wordList(cappedIn, locale) })}`;
    }
    default:
      return say(summary.kind);
  }
}

function placeOf({ access, name }: FolderRule): string {
  // With `||` an empty name given by the access also falls through to the rule's own name.
  return access?.name || name || '';
}

const sum = (figures: readonly number[]) => figures.reduce((all, one) => all + one, 0);
