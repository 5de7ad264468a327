// What a row says about an item on the web: whether it is live, whether changes wait, and its answers.

import { byteSize, SHORT_SIZE } from '#shared/files/byte-size.ts';
import { toBcp47 } from '../../../core/words/locales.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { detectLocale } from '../../../core/words/translate.ts';
import type { DriveItem } from '../../model/drive-item.ts';

export interface StatusLine {
  /** "stale": published, and changed since; "live": published as it is; "quiet": answers only. */
  tone: 'stale' | 'live' | 'quiet';
  parts: { text: string; strong?: boolean }[];
  title: string;
}

type StatusFacts = Pick<DriveItem, 'isPublished' | 'dirty' | 'responseCount' | 'responsesThisWeek'>;

/** Null when there is nothing to say. */
export function statusLine(
  item: StatusFacts,
  t: Translate,
  num: (count: number) => string = String,
): StatusLine | null {
  const total = Math.max(0, Math.floor(item.responseCount ?? 0));
  const week = Math.min(total, Math.max(0, Math.floor(item.responsesThisWeek ?? 0)));
  const responses =
    total > 0 ? t(`drive.status.responses_${total === 1 ? 'one' : 'other'}`, { count: num(total) }) : '';
  const head = headOf(item, t);
  if (!head && !responses) return null;

  const parts: StatusLine['parts'] = head ? [{ text: head.text }] : [];
  if (responses) parts.push({ text: responses });
  if (week > 0) parts.push({ text: t('drive.status.new', { count: num(week) }), strong: true });
  const summary = [responses, week > 0 ? t('drive.status.lastWeek', { count: num(week) }) : ''];
  return {
    tone: head?.tone ?? 'quiet',
    parts,
    title: [head?.hint, summary.filter(Boolean).join(' · ')].filter(Boolean).join(' — '),
  };
}

function headOf(
  item: StatusFacts,
  t: Translate,
): { tone: 'stale' | 'live'; text: string; hint: string } | null {
  if (!item.isPublished) return null;
  return item.dirty
    ? { tone: 'stale', text: t('drive.status.notLiveYet'), hint: t('drive.status.notLiveYetHint') }
    : { tone: 'live', text: t('drive.live'), hint: t('drive.liveHint') };
}

/** "1.5 KB", "12 MB"; "—" for a size that nobody knows. */
export function shortBytes(bytes: number | null | undefined): string {
  return byteSize(bytes, SHORT_SIZE, toBcp47(detectLocale()));
}
