// What is left out of the figures, in words.
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import type { People } from '#shared/service/admin/analytics/window.ts';
import { fmtInt, plural, shortDay } from '../../sheet/numbers.ts';

type Hidden = TeammateUsage['hidden'];

/**
 * The mode changes the wording and not the counts. A visits.total of 0 returns early without
 * reasons, yet other things left out are still told through `also`. With 12 visits, of which team
 * 10 and bots 2, 'everyone' gives "Including 12 visits we would hide: our team 10, bots 2."
 */
export function hiddenLine(hidden: Omit<Hidden, 'markLink'>, mode: People): string {
  const { visits, accounts, downloads, updateChecks } = hidden;
  const isReal = mode === 'real';
  // A count of 0 leaves false in the list, and filter(Boolean) takes it out, so the join has no
  // empty parts.
  const reasons = [
    visits.team > 0 && `our team ${fmtInt(visits.team)}`,
    visits.test > 0 && `test runs ${fmtInt(visits.test)}`,
    visits.bot > 0 && `bots ${fmtInt(visits.bot)}`,
  ].filter(Boolean);
  const others = [
    accounts.total > 0 && plural(accounts.total, 'account', 'accounts'),
    downloads.total > 0 && plural(downloads.total, 'download click', 'download clicks'),
    updateChecks.total > 0 && plural(updateChecks.total, 'update check', 'update checks'),
  ].filter(Boolean);
  // Begins with a space because both returns put it straight after a full stop; it is empty when
  // there is nothing to add.
  const also = others.length > 0 ? ` Also ${isReal ? 'hiding' : 'including'} ${others.join(', ')}.` : '';
  if (visits.total === 0) return `No visits ${isReal ? 'hidden' : 'to hide'} in this range.${also}`;
  const all = plural(visits.total, 'visit', 'visits');
  return `${isReal ? `Hiding ${all}` : `Including ${all} we would hide`}: ${reasons.join(', ')}.${also}`;
}

export function addressLine({
  visits: { byAddress },
  sharedKept,
}: Pick<Hidden, 'visits' | 'sharedKept'>): string | null {
  const ours =
    byAddress > 0 &&
    (byAddress === 1
      ? '1 of these only shares an address with one of us that day, so it could be someone else.'
      : `${fmtInt(byAddress)} of these only share an address with one of us that day, so they could be someone else.`);
  const kept =
    sharedKept > 0 &&
    (sharedKept === 1
      ? '1 visit from a busy address we also used is kept in, so it could be us.'
      : `${fmtInt(sharedKept)} visits from a busy address we also used are kept in, so they could be us.`);
  // When both counts are 0 the join gives an empty string, which becomes null so that the caller
  // has no paragraph to draw.
  return [ours, kept].filter(Boolean).join(' ') || null;
}

export function unsortedLine({
  unsorted,
  sortedSince,
}: Pick<Hidden, 'unsorted' | 'sortedSince'>): string | null {
  if (unsorted === 0) return null;
  const visits = plural(unsorted, 'visit', 'visits');
  const are = unsorted === 1 ? 'is' : 'are';
  // Without a sortedSince there is no day to name, so the line says "not sorted yet" instead.
  const which = sortedSince
    ? `${visits} from before ${shortDay(sortedSince)} ${are} not sorted`
    : `${visits} ${are} not sorted yet`;
  return `${which}, so they may still include some of us.`;
}
