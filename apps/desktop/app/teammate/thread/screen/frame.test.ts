/*
 * Checks small helpers of the screen by calling them directly and comparing what they give back;
 * nothing is rendered. They cover the status line below the list, what the ledger remembers of
 * something sent, the snapshot handed to the sounds, and the sharing of several folders. The
 * people, asks and targets come from scripted builders, and the host is a bare object with one
 * mocked method. Many cases turn on order or precedence, so moving a condition in a helper can
 * fail here.
 */
import { expect, test, vi } from 'vitest';
import { createSentLedger } from '../../../core/asks/sent-ledger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { AUTO_OPEN_BYTES } from '../../model/arrived-files.ts';
import {
  BEN,
  candidate,
  opened,
  person,
  receivedAsk,
  sentAsk,
  sentTarget,
  target,
} from '../scripted/records.ts';
import type { DecisionNote } from '../thread-env.ts';
import { footerStatus, footerWords } from './footer-status.ts';
import { shareFolders } from './owner-welcome.tsx';
import { threadSnapshotOf } from './sensory.ts';
import { noteOf, remember } from './sent-notes.ts';

const me = (online: boolean) => person('ada', 'Ada', { isMe: true, online });
/**
 * The facts of a device that may share but shares nothing yet. A case overrides only what it is
 * about, so the key it expects is that of the first rule in footerStatus that applies.
 */
const IDLE = { shareFolders: true, paused: false, folders: 0, connected: true, people: [BEN] };

// The pause is looked at before the folders, so it wins with none shared. Two folders without a
// connection give 'offline', which isn't live.
test.each([
  ['a paused computer without folders', { paused: true }, 'paused', false],
  ['two folders, offline', { folders: 2, connected: false }, 'offline', false],
  ['two folders', { folders: 2 }, 'sharing', true],
  [
    'a browser beside a computer that is off',
    { shareFolders: false, people: [me(false)] },
    'computerOff',
    false,
  ],
  ['and one that is on', { shareFolders: false, people: [me(true)] }, 'computerOn', true],
  ['a computer that shares nothing', {}, 'notSharing', false],
  ['a browser alone', { shareFolders: false }, 'thisDevice', true],
] as const)('below the list stands of %s: %o is %s', (_, facts, key, live) => {
  expect(footerStatus({ ...IDLE, ...facts })).toEqual({ key, live });
});

test('a phone is called one', () => {
  expect([footerWords('thisDevice', 'ios'), footerWords('thisDevice', 'web')]).toEqual([
    'teammate.thread.status.askingPhone',
    'teammate.thread.status.askingHere',
  ]);
});

const ASK = receivedAsk('bill', 'the invoice');
/** Two files of one name, in two folders. */
const OFFER = opened(ASK, [
  candidate('a', 'invoice.pdf', { folder: 'May' }),
  candidate('b', 'invoice.pdf', { folder: 'June' }),
]);

// Both candidates are called invoice.pdf. With ref 'b' the second is found; by name alone the
// first match wins, so 'a' from May is kept.
test.each<[string, DecisionNote, object | null]>([
  [
    'the picked one of two with the same name',
    { title: 'invoice.pdf', ref: 'b' },
    { ref: 'b', folder: 'June' },
  ],
  ['one that is known by its name alone', { title: 'invoice.pdf' }, { ref: 'a', folder: 'May' }],
  ['a file that was chosen by hand', { title: 'scan.pdf' }, { name: 'scan.pdf' }],
  ['a value', { number: 'IBAN' }, { name: '', number: 'IBAN' }],
  ['nothing that can be named', {}, null],
])('of what was sent is remembered: %s', (_, note, kept) => {
  const ledger = createSentLedger(null, 'ada');
  remember(ledger, OFFER, 't', note);
  if (kept) expect(ledger.get('t')).toMatchObject(kept);
  else expect(ledger.get('t')).toBeNull();
  // A file that matches no candidate is put with an empty ref, and the ledger is expected to give
  // back a record without that field. toMatchObject wouldn't notice an extra one.
  if (note.title === 'scan.pdf') expect(ledger.get('t')).not.toHaveProperty('ref');
});

test('where the file goes after its number couldn’t, only the file is told of', () => {
  const ledger = createSentLedger(null, 'ada');
  remember(ledger, OFFER, 't', { number: 'IBAN' });
  // The second call finds a record for 't' and blanks its old details first. Otherwise the number
  // would still be told beside the file.
  remember(ledger, OFFER, 't', { title: 'scan.pdf' });
  expect(noteOf(ledger.get('t'), (key) => key)).toEqual({ title: 'scan.pdf' });
});

test('several files are called by the first, and how many went with it', () => {
  // Writes the key and its values out, so that the expected words show the count is `more` itself:
  // 2, not 3 files in all.
  const t: Translate = (key, fill) => `${key} ${fill?.name} ${fill?.count}`;
  const record = { targetId: 't', name: 'Lease.pdf', at: 0 };
  expect(noteOf({ ...record, more: 2 }, t)).toEqual({ title: 'teammate.main.sentFile.andMore Lease.pdf 2' });
  // A record without a name or number gives an empty note; only a missing record gives null.
  expect([noteOf({ ...record, name: '' }, t), noteOf(null, t)]).toEqual([{}, null]);
});

test('sounds hear of a large file only once it is saved', () => {
  const sized = (id: string, sizeBytes: number) => {
    const side = sentTarget(id);
    return { ...side, delivery: { ...side.delivery!, sizeBytes } };
  };
  // No delivery, one of exactly the limit, and one a byte above it: only the last waits, because
  // the comparison is strict.
  const targets = [target('none'), sized('fits', AUTO_OPEN_BYTES), sized('large', AUTO_OPEN_BYTES + 1)];
  const state = {
    workspaceId: 'w',
    loadedWorkspaceId: 'v',
    received: [ASK],
    sent: [sentAsk('lease', 'the lease', { targets })],
    files: { d: { state: 'ready', file: {} as never }, e: { state: 'receiving' } },
  } as const;
  // Workspace 'w' is chosen while 'v' is still the loaded one, so the snapshot isn't loaded. File
  // 'e' is still being received and stays out of `ready`.
  const snapshot = threadSnapshotOf({ ...state, received: [ASK], sent: [...state.sent] }, AUTO_OPEN_BYTES);
  expect(snapshot.loaded).toBe(false);
  expect([...snapshot.ready]).toEqual(['d']);
  expect(snapshot.sent.map(({ deliveryId, waitsForSave }) => [deliveryId, waitsForSave])).toEqual([
    [null, false],
    ['delivery-fits', false],
    ['delivery-large', true],
  ]);
});

test('a folder that can’t be shared holds up no other', async () => {
  const share = vi.fn(async (path: string) => {
    if (path === '/b') throw new Error('gone');
  });
  const host = { shareSuggestedFolder: share } as unknown as TeammateHost;
  expect(await shareFolders({ host, workspaceId: 'w' }, ['/a', '/b', '/c'])).toEqual(['/b']);
  // '/c' was tried although '/b' had thrown before it.
  expect(share.mock.calls.at(-1)).toEqual(['/c', { workspaceIds: ['w'] }]);
  await shareFolders({ host, workspaceId: null }, ['/a']);
  // Without a workspace no options are passed at all, rather than an empty list of ids.
  expect(share.mock.calls.at(-1)).toEqual(['/a', undefined]);
});
