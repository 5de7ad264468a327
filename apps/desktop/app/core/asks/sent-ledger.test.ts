/*
 * Holds the ledger to its rules over an in-memory storage and a fixed clock. The tests open one
 * ledger after another on the same storage, so what a later one returns has gone through JSON and
 * `cleanRecords`, not just through the first one's map. The two functions that turn foreign data
 * into records are fed directly from tables.
 */
import { expect, test, vi } from 'vitest';
import {
  cleanRecords,
  createSentLedger,
  forgetSentLedgers,
  ledgerKey,
  recordsFromAgent,
  SENT_LEDGER_MAX,
  SENT_LEDGER_TTL_MS,
  type SentRecord,
} from './sent-ledger.ts';

const NOW = Date.parse('2026-03-01T10:00:00Z');
/**
 * A second old, so it counts as fresh. It has no `agentDeviceId`, so a record from this computer's
 * own list may change its ref.
 */
const LEASE: SentRecord = { targetId: 't', name: 'Lease.pdf', at: NOW - 1000, ref: 'r1', folder: 'Contracts' };

/** The storage of a device, as far as it is used. */
function storage(kept: Record<string, string> = {}): Storage {
  const map = new Map(Object.entries(kept));
  return {
    getItem: (key: string) => map.get(key) ?? null,
    setItem: (key: string, value: string) => void map.set(key, value),
    removeItem: (key: string) => void map.delete(key),
    key: (at: number) => [...map.keys()][at] ?? null,
    // A getter, so that the length follows what is removed later.
    get length() {
      return map.size;
    },
    clear: () => map.clear(),
  };
}

const ledgerOver = (place: Storage, onError = vi.fn()) =>
  createSentLedger(place, 'ada', { now: () => NOW, onError });

test('a record lasts, and what a later one leaves open stays', () => {
  const place = storage();
  ledgerOver(place).put(LEASE);
  const ledger = ledgerOver(place);
  // Leaves out `ref` and `folder`, so the merge takes both from the record before.
  ledger.put({ targetId: 't', name: 'Lease, signed.pdf', at: NOW });
  expect(ledgerOver(place).get('t')).toEqual({ ...LEASE, name: 'Lease, signed.pdf', at: NOW });
  // An empty ref is not the same as none: it overwrites 'r1' in the merge and is then deleted, as
  // it is no handle.
  ledger.put({ targetId: 't', name: 'Lease, signed.pdf', at: NOW, ref: '' });
  expect(ledgerOver(place).get('t')).not.toHaveProperty('ref');
});

test('several records are one change; a listener that fails holds up no other', () => {
  const place = storage();
  const write = vi.spyOn(place, 'setItem');
  const onError = vi.fn();
  const ledger = ledgerOver(place, onError);
  const hear = vi.fn();
  ledger.subscribe(() => {
    throw new Error('busy');
  });
  ledger.subscribe(hear);
  ledger.putMany(['a', 'b', 'c'].map((targetId) => ({ ...LEASE, targetId })));
  // An empty list returns before the write and the notice, so all three counts stay at 1.
  ledger.putMany([]);
  expect([write.mock.calls.length, hear.mock.calls.length, ledger.version()]).toEqual([1, 1, 1]);
  expect(onError.mock.calls).toEqual([['notify', expect.any(Error)]]);
});

test('a full or unreadable storage costs nothing but what it would have kept', () => {
  // Parsing this throws while the ledger is made; it reports 'read' and starts empty.
  const place = storage({ [ledgerKey('ada')]: '{not json' });
  place.setItem = () => {
    throw new Error('full');
  };
  const onError = vi.fn();
  const ledger = ledgerOver(place, onError);
  ledger.put(LEASE);
  expect(ledger.get('t')).toEqual(LEASE);
  expect(onError.mock.calls.map(([stage]) => stage)).toEqual(['read', 'write']);
});

// The last column holds what stays beside `targetId`, `name` and `at`; null means that the whole
// record goes. A bad optional field costs only itself. An age of exactly the TTL would still pass,
// one millisecond more doesn't.
test.each<[string, object, object | null]>([
  ['more than can be', { more: 1000 }, {}],
  ['a time that is a text', { at: '2026' }, null],
  ['a size below nothing', { sizeBytes: -1 }, {}],
  ['a ref that is none', { ref: '' }, {}],
  ['too old', { at: NOW - SENT_LEDGER_TTL_MS - 1 }, null],
  ['others that went along', { more: 2, away: true }, { more: 2, away: true }],
])('stored: %s', (_, given, kept) => {
  const { targetId, name, at } = LEASE;
  const read = cleanRecords([{ targetId, name, at, ...given }, null, 'x'], NOW);
  expect(read).toEqual(kept ? [{ targetId, name, at, ...kept }] : []);
});

test('of too many, the newest stay', () => {
  const many = Array.from({ length: SENT_LEDGER_MAX + 1 }, (_, n) => ({
    ...LEASE,
    targetId: `${n}`,
    at: NOW - n,
  }));
  const ledger = ledgerOver(storage());
  ledger.putMany(many);
  // The two limits differ. The ledger drops what was put first, here '0', though it has the latest
  // time; `cleanRecords` sorts by time and drops '500', the oldest.
  expect([ledger.get('0'), cleanRecords(many, NOW).length]).toEqual([null, SENT_LEDGER_MAX]);
  expect(cleanRecords(many, NOW).at(-1)?.targetId).toBe('0');
});

// The third column is the record already known, the fourth what the result adds to target, name
// and time; null means no record at all.
test.each<[string, object, SentRecord | null, object | null]>([
  ['a new one', { names: ['Lease.pdf'], ref: 'r1', bytes: 7 }, null, { ref: 'r1', sizeBytes: 7 }],
  [
    'two files, of which a ref says nothing',
    { names: ['Lease.pdf', 'Plan.pdf'], ref: 'r1' },
    null,
    { more: 1 },
  ],
  ['the file has another ref now', { names: ['Lease.pdf'], ref: 'r2' }, LEASE, { ref: 'r2' }],
  ['the file is gone', { names: ['Lease.pdf'] }, LEASE, { ref: '' }],
  ['it came from another computer', { names: ['x'], ref: 'r2' }, { ...LEASE, agentDeviceId: 'pc' }, null],
  ['nothing new', { names: ['Lease.pdf'], ref: 'r1' }, LEASE, null],
  ['no name', { names: ['', 3] }, null, null],
])('from this computer’s own list: %s', (_, item, known, told) => {
  const at = new Date(LEASE.at).toISOString();
  const records = recordsFromAgent([{ targetId: 't', at, ...item }], () => known, NOW);
  expect(records).toEqual(told ? [{ targetId: 't', name: 'Lease.pdf', at: LEASE.at, ...told }] : []);
});

test('signing out forgets what everybody has sent here, and nothing else', () => {
  const place = storage({ [ledgerKey('ada')]: '[]', [ledgerKey('ben')]: '[]', 'lx.tm.use': '1' });
  forgetSentLedgers(place);
  expect([place.length, place.key(0)]).toEqual([1, 'lx.tm.use']);
});
