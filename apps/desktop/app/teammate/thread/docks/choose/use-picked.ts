// What is picked in the choose dock at this moment. It belongs to the rows that are shown: there is no moment at which it is
// another offer's.
import { useMemo, useState } from 'react';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { noteTake } from '../../transfers/self-take.ts';
import { dockRows } from '../../view-model/verdict.ts';
import type { DockProps, LookAgain } from '../pieces/dock-props.ts';
import { keepPicks, keptPicks } from './kept-picks.ts';
import { NO_PICKS, type PickRules, picksFor, rowId, withPick } from './picks.ts';

export interface ChooseInputs extends DockProps {
  offer: OfferPlaintext;
  shape: PickRules['shape'];
  again: LookAgain;
  startPick?: string | null;
  startMulti?: boolean;
}

export type Picked = ReturnType<typeof usePicked>;

export function usePicked({ r, offer, shape, again, startPick, startMulti }: ChooseInputs) {
  const rows = dockRows(offer);
  // Whoever comes with a file of their own, or to tick several, begins anew.
  const [kept] = useState(() => (startPick || startMulti ? null : keptPicks(r.target.id)));
  /** What was picked before this list was there is to be read first, as anything new. */
  const [isRead, setRead] = useState(!kept);
  const [isMulti, setMulti] = useState(Boolean(startMulti ?? kept?.isMulti));
  const groups = useMemo(() => (shape === 'set' ? groupsOf(rows) : null), [shape, rows]);
  const severalGo = isMulti || groups !== null;

  const rules: PickRules = {
    startMulti,
    shape,
    isMulti,
    ask: r.parsed,
    target: r.target,
    since: again.since,
  };
  // The file that the person has brought along is one of this offer. In another one they haven't chosen any.
  const [held, setHeld] = useState(() => ({
    offer,
    picks: picksFor(kept?.picks ?? NO_PICKS, offer, rows, { ...rules, startPick }),
  }));
  const now = held.offer === offer ? held : { offer, picks: picksFor(held.picks, offer, rows, rules) };
  if (now !== held) setHeld(now);
  const { picks } = now;
  const setPicks = (next: typeof picks, several = isMulti): void => {
    setHeld({ offer, picks: next });
    setRead(true);
    keepPicks(r.target.id, { picks: next, isMulti: several });
  };

  const idOf = (row: OfferCandidate): string => rowId(row, offer);
  const isPicked = (row: OfferCandidate): boolean =>
    severalGo ? picks.ticks.includes(idOf(row)) : picks.choice === idOf(row);
  const picked = rows.filter(isPicked);
  // All that was counted goes only as long as nobody has picked among it.
  const isWhole = shape === 'set' && offer.rev !== undefined && !picks.isTouched;
  return {
    rows,
    /** Of each only one can go; null where nothing is grouped. */
    groups,
    isMulti,
    severalGo,
    whole: (isWhole && offer.whole) || null,
    picked,
    isPicked,
    /** What would go, and whether the person has said so themselves. */
    shown: picked.map(idOf).join(),
    isTouched: picks.isTouched && isRead,
    pick(row: OfferCandidate): void {
      // From here on, no other computer's answer is taken by itself.
      if (r.scope === 'self') noteTake(r.target.id, 'by-hand');
      const group = groups?.find((members) => members.includes(row))?.map(idOf) ?? null;
      setPicks(withPick(picks, idOf(row), { isMulti, group }));
    },
    turnMulti(): void {
      setMulti(true);
      setPicks({ ...picks, ticks: picks.choice ? [picks.choice] : picks.ticks }, true);
    },
  };
}

/** A row without a group is asked for by itself. */
function groupsOf(rows: readonly OfferCandidate[]): OfferCandidate[][] {
  return [...Map.groupBy(rows, ({ group, ref }) => group ?? `\0${ref}`).values()];
}
