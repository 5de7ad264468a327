/*
 * Writes small device logs in a shorthand and compares what the verifier makes of them with what
 * they should mean. `log` turns each step into a signed entry that hangs on the one before it,
 * with keys that `device` makes at a name's first use and keeps for all tests. The result goes,
 * whole or altered, to `verifyChain`, `joinedChainOk` or `isTrustEntry`, along with a pin taken
 * from the first entry where one is needed. The last two tests need no log: they check
 * `descendants` and `canonicalJson` on plain values.
 */
import { expect, test } from 'vitest';
import { newBoxKeys, newSigningKeys } from '../../crypto/signatures.ts';
import type { ChainPin, DeviceKeys, TrustBody, TrustEntry } from '../records/trust.ts';
import { canonicalJson } from './canonical-json.ts';
import { entryHash, isTrustEntry } from './entry.ts';
import { firstBody, issuedBy, signEntry } from './sign-entry.ts';
import { descendants, joinedChainOk, verifyChain } from './verify-chain.ts';

/**
 * By name. The keys are random, so a second set for "Pc" would no longer fit the entries that the
 * first has signed.
 */
const devices = new Map<string, DeviceKeys & { secret: string }>();

/** Capitals are computers. */
function device(deviceId: string) {
  const known = devices.get(deviceId);
  if (known) return known;
  const sign = newSigningKeys();
  const isComputer = /^[A-Z]/.test(deviceId);
  const made = {
    deviceId,
    kind: isComputer ? 'agent' : 'client',
    platform: isComputer ? 'linux' : 'web',
    signPk: sign.publicKey,
    boxPk: newBoxKeys().publicKey,
  } as const;
  devices.set(deviceId, { ...made, secret: sign.secretKey });
  return devices.get(deviceId)!;
}

/**
 * Only for an entry that starts a log: its body carries the keys of the device that began it,
 * while a removal has no `signPk`.
 */
const pinOf = ({ body }: TrustEntry): ChainPin => {
  const { userId, rootId, epoch } = body;
  return { userId, rootId, rootSignPk: (body as DeviceKeys).signPk, epoch };
};

function keysOf(id: string): DeviceKeys {
  // Without the secret, since these keys are spread into bodies that become part of the log.
  const { secret: _, ...keys } = device(id);
  return keys;
}

/**
 * "Pc!" starts the log, later it starts it over; "Pc+tab" adds, "Pc-tab~phone" removes with all that came by it but the
 * phone, "Pc*" rejects the last start, "tab=" takes another box key.
 */
function log(steps: string): TrustEntry[] {
  const entries: TrustEntry[] = [];
  const starts: TrustEntry[] = [];
  // The start under which each device issues. After "Pc! Mac!", Pc still writes under the first
  // one and Mac under the second.
  const epochOf = new Map<string, TrustEntry>();
  const put = (by: string, body: TrustBody) => {
    const last = entries.at(-1);
    // The first entry has nothing to follow. Each later one is signed for its place, after the
    // number and hash of the entry before it.
    const head = last ? { seq: last.seq, hash: entryHash(last) } : null;
    entries.push(signEntry(body, head, device(by).secret));
    return entries.at(-1)!;
  };
  for (const step of steps.split(' ')) {
    // "Pc-Mac~tab" gives by "Pc", sign "-", other "Mac" and kept "tab"; "tab=" leaves the last two
    // empty. A step in another form throws here.
    const [, by, sign, other = '', kept = ''] = /^(\w+)([!+*=-])(\w*)~?(\w*)$/.exec(step)!;
    if (sign === '!') {
      // The first start gets epoch 1, the only one that a root entry may have; "Mac!" after "Pc!"
      // gets 2.
      const start = put(by!, firstBody('ada', keysOf(by!), starts.length + 1));
      starts.push(start);
      epochOf.set(by!, start);
      continue;
    }
    // Whoever acts must have started the log or been added before, or there is no start to issue
    // under and this throws. Whether they are still a member isn't asked, so that forbidden steps
    // can be written, too.
    const issued = issuedBy(pinOf(epochOf.get(by!)!), device(by!));
    if (sign === '+') {
      // A new device belongs to the start of the one that adds it: in "Pc! Mac! Mac+tab", tab
      // comes under Mac's.
      epochOf.set(other, epochOf.get(by!)!);
      const confirmedAs = /^[A-Z]/.test(other) ? 'computer' : 'browser';
      put(by!, { ...issued, ...keysOf(other), type: 'device', confirmedAs });
    } else if (sign === '-') {
      put(by!, { ...issued, type: 'revoke', deviceId: other, cascade: true, keep: kept ? [kept] : [] });
    } else if (sign === '*') {
      put(by!, { ...issued, type: 'reset-rejected', resetHash: entryHash(starts.at(-1)!) });
    } else put(by!, { ...issued, type: 'rekey', deviceId: by!, boxPk: newBoxKeys().publicKey });
  }
  return entries;
}

test.each([
  ['Pc!', 'Pc'],
  ['Pc! Pc+tab tab=', 'Pc tab'],
  ['Pc! Pc+tab tab+phone', 'broken'],
  ['Pc! Pc+Mac Mac+tab Mac+phone Pc-Mac~tab', 'Pc tab'],
  ['Pc! Pc+tab tab-tab', 'Pc'],
  ['Pc! Pc+tab tab-Pc', 'broken'],
  ['Pc! Pc+tab Pc-tab Pc+tab', 'broken'],
  ['Pc! Pc+Mac Pc-Mac Mac+tab', 'broken'],
  ['Pc! Mac!', 'Pc, starting over'],
  ['Pc! Mac! Pc*', 'Pc'],
  ['Pc! Mac! Mac*', 'broken'],
  ['Pc! Mac! Pc* Mac+tab', 'broken'],
  ['Pc! Mac! Mac+tab Pc+phone', 'Pc phone, starting over'],
])('%s: %s', (steps, expected) => {
  const entries = log(steps);
  // Each entry is in its form even where the log is expected to be broken, so the verdict comes
  // from who did what, and when.
  expect(entries.every(isTrustEntry)).toBe(true);
  // Pinned to the first start, as for a device that joined before any other. That is why "Pc! Mac!
  // Mac+tab Pc+phone" shows Pc and phone, but not tab.
  const { ok, devices: members, pendingReset } = verifyChain(pinOf(entries[0]!), entries);
  const said = [...members.keys()].join(' ') + (pendingReset ? ', starting over' : '');
  expect(ok ? said : 'broken').toBe(expected);
});

test('whatever a lying service makes of the log, a device that has read it before refuses it', () => {
  const entries = log('Pc! Pc+tab Pc+phone Pc-phone');
  const pin = pinOf(entries[0]!);
  // What the device has verified before: entries count from 0, so the removal, the fourth, has
  // number 3.
  const floors = [{ seq: 3, hash: entryHash(entries[3]!) }];
  const own = { boxPk: newBoxKeys().publicKey };
  const [root, tab, phone, removal] = entries as [TrustEntry, TrustEntry, TrustEntry, TrustEntry];
  // Its fifth entry has number 4, just what would follow the four real ones. Once `prev` is
  // exchanged it fits in place, but its issuer is no member of the real log.
  const service = log('Evil! Evil+tab Evil+phone Evil-phone Evil+Other');
  const lies: Record<string, TrustEntry[]> = {
    'leaves the end out': [root, tab, phone],
    'leaves one out': [root, phone, removal],
    'turns two round': [root, phone, tab, removal],
    'gives a device its own key': [
      root,
      { ...tab, body: { ...tab.body, ...own } as TrustBody },
      phone,
      removal,
    ],
    'adds a device': [...entries, { ...service[4]!, prev: floors[0]!.hash }],
    'begins another log': service,
    'takes a removal back': [
      root,
      tab,
      phone,
      signEntry(tab.body, { seq: 2, hash: entryHash(phone) }, device('Evil').secret),
    ],
  };
  // The real log has to pass with the same pin and floor, or the refusals below would prove
  // nothing.
  expect(verifyChain(pin, entries, { floors }).ok).toBe(true);
  const believed = Object.keys(lies).filter((lie) => verifyChain(pin, lies[lie]!, { floors }).ok);
  expect(believed).toEqual([]);
});

test('a device has joined only with its own keys, added by the one that it was paired with', () => {
  const entries = log('Pc! Pc+Mac Pc+tab');
  const pin = pinOf(entries[0]!);
  const joined = (keys: DeviceKeys, by: string | null) => joinedChainOk(pin, entries, keys, by);
  expect(joined(keysOf('tab'), null)).toBe(true);
  expect(joined(keysOf('tab'), device('Pc').signPk)).toBe(true);
  expect(joined(keysOf('tab'), device('Mac').signPk)).toBe(false);
  expect(joined({ ...keysOf('tab'), boxPk: newBoxKeys().publicKey }, null)).toBe(false);
});

test('an entry that isn’t in its form is none', () => {
  const [root, removal] = log('Pc! Pc-tab') as [TrustEntry, TrustEntry];
  const changed = (entry: TrustEntry, body: object) =>
    isTrustEntry({ ...entry, body: { ...entry.body, ...body } });
  const keep = (length: number) => Array.from({ length }, (_, at) => `d${at}`);
  // `KEEP_MAX` is 64, so these two lengths lie on either side of the limit.
  expect(changed(removal, { keep: keep(64) })).toBe(true);
  expect(changed(removal, { keep: keep(65) })).toBe(false);
  expect(changed(root, { epoch: 2 })).toBe(false);
  expect(changed(root, { epoch: 2, type: 'reset' })).toBe(true);
  expect(changed(root, { rootId: root.body.rootId.toUpperCase() })).toBe(false);
  const rekey = { type: 'rekey', deviceId: 'Pc', boxPk: device('Pc').boxPk };
  // The removal was issued by Pc, so as a rekey it may name Pc alone. Its leftover `cascade` and
  // `keep` don't count against it.
  expect([changed(removal, rekey), changed(removal, { ...rekey, deviceId: 'tab' })]).toEqual([true, false]);
  expect([null, [], 'entry', { seq: 0 }].some(isTrustEntry)).toBe(false);
});

test('one who stays keeps those that they have added', () => {
  const members = new Map([
    ['a', { addedBy: null }],
    ['b', { addedBy: 'a' }],
    ['c', { addedBy: 'b' }],
    ['d', { addedBy: 'a' }],
  ]);
  // Level by level: b and d come from a itself, c only through b.
  expect(descendants(members, 'a')).toEqual(['b', 'd', 'c']);
  // With b kept the walk doesn't go on below it, so c stays as well.
  expect(descendants(members, 'a', new Set(['b']))).toEqual(['d']);
});

test('what has no one form in JSON is never signed', () => {
  // Members are sorted with capitals first, and an undefined one is left out. In an array, where
  // it would shift or change what is said, undefined fails, as does a hole.
  expect(canonicalJson({ b: [1, null], a: undefined, A: 'é' })).toBe('{"A":"é","b":[1,null]}');
  expect(() => canonicalJson({ at: Number.NaN })).toThrow('canonicalJson: non-finite number');
  for (const value of [[undefined], new Array(1), 1n, { sign: () => {} }]) {
    expect(() => canonicalJson(value)).toThrow(/^canonicalJson: unsupported/);
  }
});
