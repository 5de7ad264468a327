// A line of the sheet: what goes without asking, and to whom.

import { formatNumber } from '../../../core/words/figures.ts';
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { RuleGrant } from '../client/types.ts';
import { grantWhat } from '../remember/families.ts';
import type { GrantNames } from './groups.ts';

export interface SendsLine {
  what: string;
  to: SendsTo;
  note?: string;
}

export type SendsTo =
  { kind: 'one'; label: string; personId?: string } | { kind: 'list'; label: string; names: string[] };

/** Two people are named side by side; more of them, and several teams, are counted and unfolded. */
export function sendsTo(
  t: Translate,
  locale: string,
  given: readonly string[],
  unit: 'teams' | 'people' | 'firms',
  everyone = false,
): SendsTo {
  const names = [...new Set(given.map((name) => name.trim()).filter(Boolean))];
  const [first, ...more] = names;
  if (everyone) {
    const label = t('teammate.remember.row.everyone');
    return first ? { kind: 'list', label, names } : { kind: 'one', label };
  }
  if (!first) {
    const key = unit === 'teams' ? 'teammate.remember.row.everyone' : 'teammate.remember.someone';
    return { kind: 'one', label: t(key) };
  }
  if (more.length === 0) {
    const label = unit === 'teams' ? t('teammate.remember.row.teamAll', { team: first }) : first;
    return { kind: 'one', label };
  }
  if (more.length === 1 && unit !== 'teams') return { kind: 'one', label: wordList(names, locale) };
  const label = t(`teammate.remember.row.${unit}`, { count: formatNumber(names.length, locale) });
  return { kind: 'list', label, names };
}

export function grantLine(t: Translate, locale: string, grant: RuleGrant, names: GrantNames): SendsLine {
  const { to, toName } = grant;
  const what = grantWhat(t, locale, grant);
  if (to.kind === 'team') {
    const team = names.team(to.workspaceId) || t('teammate.remember.yourTeam');
    const label = t('teammate.remember.row.teamAll', { team });
    return { what, to: { kind: 'one', label }, note: t('teammate.remember.row.askedTeam') };
  }
  const label = names.person(to.userId) || toName || t('teammate.remember.someone');
  return { what, to: { kind: 'one', label, personId: to.userId } };
}
