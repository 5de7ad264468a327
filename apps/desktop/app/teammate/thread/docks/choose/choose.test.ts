import { expect, test } from 'vitest';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { mergeOffers, type OpenedList } from '#shared/teammate/sealed/opening/merge-offers.ts';
import { toldAgainBy } from '../../../../../../../scripts/seeded-random.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import type { OfferSlot } from '../../../model/model-state.ts';
import { candidate, opened, receivedAsk } from '../../scripted/records.ts';
import { severalFiles } from '../pieces/several-files.ts';
import { noteStaged } from '../pieces/staged-copies.ts';
import { type Chosen, chooseTitle, sendLabel } from './choose-words.ts';
import { NO_PICKS, type PickRules, type Picks, picksFor, rowId, withPick } from './picks.ts';
import { goingTo } from './send-once.ts';

const ASK = receivedAsk('lease', 'the lease');
const RULES: PickRules = { shape: 'choose', isMulti: false, ask: ASK.parsed, target: ASK.target, since: null };
const ROWS = [candidate('a', 'Lease.pdf'), candidate('b', 'Lease, old.pdf', { score: 0.5 })];
const { offer: OFFER } = opened(ASK, ROWS);
const [A, B] = ROWS.map((row) => rowId(row, OFFER)) as [string, string];
const one = { isMulti: false, group: null };

test('what the person has picked stays as long as it is offered, but for a new answer to a look again', () => {
  const touched = withPick(picksFor(NO_PICKS, OFFER, ROWS, RULES), B, one);
  expect(picksFor(touched, OFFER, ROWS, RULES).choice).toBe(B);
  const since = Date.parse(ASK.target.offers[0]!.searchedAt) - 1;
  const after = picksFor(touched, OFFER, ROWS, { ...RULES, since });
  expect(after).toMatchObject({ isTouched: false, answered: ASK.target.offers[0]!.searchedAt });
  // The same answer takes nothing away a second time.
  const again = withPick(after, B, one);
  expect(picksFor(again, OFFER, ROWS, { ...RULES, since }).choice).toBe(B);
  expect(picksFor(again, OFFER, ROWS.slice(0, 1), RULES).choice).not.toBe(B);
});

test('after a failed send nothing is picked in advance, and nothing private ever is', () => {
  const sendFailed = { agentDeviceId: 'x', reason: 'gone' } as const;
  const only = ROWS.slice(0, 1);
  const first = (rows: OfferCandidate[], more = {}) => picksFor(NO_PICKS, OFFER, rows, { ...RULES, ...more });
  expect(first(only)).toMatchObject({ choice: A, ticks: [A] });
  expect(first(only, { target: { ...ASK.target, sendFailed } })).toMatchObject({ choice: null, ticks: [] });
  expect(first([{ ...ROWS[0]!, sensitive: ['id-number'] }])).toMatchObject({ choice: null, ticks: [] });
  expect(first(ROWS, { startPick: 'b' })).toMatchObject({ choice: B, isTouched: true });
  expect(first(only, { startMulti: true, isMulti: true }).ticks).toEqual([]);
});

test('whoever has left out all files of a set isn’t offered to send them all when the offer changes', () => {
  const rows = ['a', 'b'].map((ref) => candidate(ref, `${ref}.pdf`, { group: ref }));
  const set: PickRules = { ...RULES, shape: 'set' };
  const ids = rows.map((row) => rowId(row, OFFER));
  const none = ids.reduce<Picks>((picks, id) => withPick(picks, id, { isMulti: false, group: [id] }), {
    ...NO_PICKS,
    ticks: ids,
  });
  expect(none.ticks).toEqual([]);
  expect(picksFor(none, OFFER, [...rows, candidate('c', 'c.pdf', { group: 'c' })], set).ticks).toEqual([]);
});

test('of a group one file goes, and a group of one can stay here', () => {
  const ticked = (ticks: string[], id: string, group: string[] | null, isMulti = false) =>
    withPick({ ...NO_PICKS, ticks }, id, { isMulti, group }).ticks;
  expect(ticked([A], A, [A])).toEqual([]);
  expect(ticked([A], B, [A, B])).toEqual([B]);
  expect(ticked([A], A, [A, B])).toEqual([A]);
  expect(ticked([A], B, null, true)).toEqual([A, B]);
  expect(ticked([A, B], A, null, true)).toEqual([B]);
});

const BEN = { kind: 'person', name: 'Ben' } as const;
const CHOSEN: Chosen = { to: BEN, rows: 2, whole: null, groups: null, isMulti: false, picked: 1 };
test.each<[Partial<Chosen>, string, string]>([
  [{ rows: 1 }, 'sendThisQ Ben', 'sendTo Ben'],
  [{}, 'whichOneQ Ben', 'sendTo Ben'],
  [{ picked: 0 }, 'whichOneQ Ben', 'pickToSend'],
  [{ to: { kind: 'device', name: null } }, 'sendThisToDeviceQ thisDevice', 'sendToDevice thisDevice'],
  [{ whole: 1240, isMulti: true }, 'sendAllQ Ben 1,240', 'sendAll 1,240'],
  [{ groups: 3, picked: 2 }, 'sendAllQ Ben 3', 'sendKofN 2 3'],
  [{ groups: 3, picked: 3 }, 'sendAllQ Ben 3', 'sendAll 3'],
  [{ isMulti: true, picked: 2 }, 'whichShouldQ Ben', 'sendNTo 2 Ben'],
])('%o asks "%s"', (more, title, label) => {
  const t = (key: string, values = {}) => [key.split('.').at(-1), ...Object.values(values)].join(' ');
  const chosen = { ...CHOSEN, ...more };
  expect([chooseTitle(t, 'en', chosen), sendLabel(t, 'en', chosen)]).toEqual([title, label]);
});

test('the newest of several asks gets the file only if that very file is offered there', () => {
  const asked = (id: string, minute: number): ReceivedAsk =>
    receivedAsk(id, 'the lease', { createdAt: `2026-01-01T10:0${minute}:00Z` });
  const [old, mine, newest] = [asked('old', 1), asked('mine', 2), asked('new', 3)];
  const row = ROWS[0]!;
  const going = (theirs: OfferCandidate[]) => {
    const slots: Record<string, OfferSlot> = { 'new-target': opened(newest, theirs) };
    const { ask, older, ...what } = goingTo(mine, OFFER, row, [newest, old], slots);
    return [ask.id, older.map(({ id }) => id), what.row.name];
  };
  expect(going([row])).toEqual(['new', ['old', 'mine'], 'Lease.pdf']);
  expect(going([{ ...row, name: 'Payslip.pdf' }])).toEqual(['mine', ['old'], 'Lease.pdf']);
  expect(going([{ ...row, agentDeviceId: 'another' }])).toEqual(['mine', ['old'], 'Lease.pdf']);
  expect(going([])).toEqual(['mine', ['old'], 'Lease.pdf']);
  // The newer ask has no copy in which the numbers are covered; one may wait where the sending has failed.
  mine.target.sendFailed = { agentDeviceId: 'mac', reason: 'unreachable' };
  expect(going([row])).toEqual(['mine', ['old'], 'Lease.pdf']);
  delete mine.target.sendFailed;
  expect(going([row])).toEqual(['new', ['old', 'mine'], 'Lease.pdf']);
  noteStaged('mine-target', row.ref);
  expect(going([row])).toEqual(['mine', ['old'], 'Lease.pdf']);
});

test('over offers that change, merge and go, only the file goes that is named when it is sent', () => {
  const seed = Number(process.env.VITE_SEED) || Date.now() % 1_000_000;
  const random = randomOf(seed);
  const pick = <T>(items: readonly T[]): T => items[Math.floor(random() * items.length)]!;
  /** Two computers call different files alike. */
  const listOf = (agentDeviceId: string): OpenedList => {
    const refs = ['a', 'b', 'c'].filter(() => random() < 0.6);
    const rows = refs.map((ref) =>
      candidate(ref, `${pick(['Lease', 'Plan'])} ${ref} of ${agentDeviceId}.pdf`, {
        agentDeviceId,
        score: random(),
        ...(random() < 0.2 && { preselect: true }),
      }),
    );
    return { agentDeviceId, computer: agentDeviceId, plain: { ...opened(ASK, rows).offer, agentDeviceId } };
  };
  for (let run = 0; run < 2000; run++) {
    let picks = NO_PICKS;
    let wanted: string | null = null;
    for (let step = 0; step < 6; step++) {
      const computers = pick([['one'], ['two'], ['one', 'two']]);
      const [first, ...more] = computers.map(listOf);
      const offer = mergeOffers([first!, ...more]);
      const rows = offer.candidates;
      picks = picksFor(picks, offer, rows, RULES);
      const named = rows.find((row) => rowId(row, offer) === picks.choice);
      // The person's own choice is kept or dropped, and never another file's.
      if (picks.isTouched) expect(named?.name, toldAgainBy(seed)).toBe(wanted);
      if (named) {
        const { ask, row } = goingTo(ASK, offer, named, [], {});
        expect([ask.id, row.name], toldAgainBy(seed)).toEqual(['lease', named.name]);
      }
      if (rows.length && random() < 0.5) {
        const row = pick(rows);
        picks = withPick(picks, rowId(row, offer), one);
        wanted = row.name;
      }
    }
  }
});

function randomOf(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return state / 2 ** 31;
  };
}

test('whoever has sent several files reads which ones', () => {
  const files = ['Lease.pdf', 'Minutes.docx', 'Plan.html'].map((name) => ({ name }));
  const t: Translate = (_, fill) => `${fill?.count} files`;
  expect(severalFiles(t, files.slice(0, 2))).toBe('2 files: Lease.pdf, Minutes.docx');
  expect(severalFiles(t, files, 12)).toBe('12 files: Lease.pdf, Minutes.docx, Plan.html …');
});
