/*
 * Draws the asking side: a kit row for each state a sent request can be shown in, then the
 * composer with a line about a failed receipt. `ask` and `came` build the requests, and `ASKS`
 * names them. `AskedRows` puts each into a host of its own, from which `itemsOf` makes the thread
 * rows. Files are found by delivery id in `FILES`, which is given to each of those hosts, so the
 * ids in both tables have to agree.
 */
import { type ReactNode, useState } from 'react';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { Composer } from '../../teammate/thread/composer/composer.tsx';
import { ThreadRow } from '../../teammate/thread/rows/thread-row.tsx';
import { ago, receivedFile, sentAsk, sentTarget, target } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { ReceiveProblemLine } from '../../teammate/thread/transfers/transfer-lines.tsx';
import { itemsOf } from '../../teammate/thread/view-model/items.ts';
import { KitRow } from '../kit-row.tsx';

const MB = 1024 * 1024;

/**
 * `more` is spread last, so it can replace any default, `createdAt` included.
 */
function ask(id: string, text: string, more: Partial<TeammateAsk> = {}): TeammateAsk {
  return sentAsk(id, text, { createdAt: ago(1), ...more });
}

/**
 * A request that was answered: done, with one sent target under the same id. `targets` in `more`
 * replaces that list as a whole and isn't merged with it, so such callers build their own
 * `sentTarget`.
 */
function came(id: string, text: string, more: Partial<TeammateAsk> = {}): TeammateAsk {
  return ask(id, text, { status: 'DONE', targets: [sentTarget(id)], ...more });
}

/**
 * Shared by the film that was asked for and the gift on its way. About 65 percent of the bytes are
 * there, 31 of 48 MB, and no part of it can be paused or resumed, only cancelled.
 */
const transfer = {
  deliveryId: 'travels',
  bytesDone: 31 * MB,
  bytesTotal: 48 * MB,
  partsDone: 7,
  parts: 12,
  paused: false,
  lastPartAt: ago(0),
  permissions: { pause: false, resume: false, cancel: true },
};

/**
 * An answer that is a value, not a file. The cast through `unknown` switches off the check against
 * the real type, so a change to that type won't be reported here.
 */
const VALUE = {
  v: 1,
  askId: 'value',
  targetId: 'value',
  items: [
    {
      fieldId: 'us.ein',
      value: '12-3456789',
      edited: false,
      validated: true,
      source: { name: 'W-9.pdf' },
      agreeing: 3,
    },
  ],
  computer: 'Ben’s computer',
  agentDeviceId: 'device-ben',
  approvedBy: { userId: 'ben', deviceId: 'device-ben' },
  approvedAt: ago(2),
} as unknown as ReceivedFile['answer'];

/**
 * Each alternative is a delivery of its own, so the id is a parameter here, while the parts below
 * share one.
 */
const option = (id: string, name: string): ReceivedFile => receivedFile(id, name, { isOption: true });
/**
 * Parts of one delivery have the same id, and `index` alone tells them apart. It has to follow the
 * order of `entries`.
 */
const part = (index: number, name: string): ReceivedFile => receivedFile('delivery-set', name, { index });

/**
 * `as const` keeps `origin` a literal; as a plain string it might not fit the field of
 * `TeammateAsk`. There are no words, since nobody asked.
 */
const gift = { origin: 'gift', text: '' } as const;

const MEMBERS = {
  blockGifts: async () => {},
  // Echoes the chosen index and reports the rest as removed. The first two arguments go unused,
  // and nothing in `FILES` changes.
  pickOption: async (_: string, __: string, index: number) => ({ index, removed: true, feedback: 'none' }),
};

/** Each with what it shows. */
const ASKS: Record<string, TeammateAsk> = {
  'An ask on its way': ask('way', 'the floor plan of the studio'),
  'Not there yet': ask('off', 'the floor plan', { targets: [target('off', { delivered: false })] }),
  'A file on its way': ask('travel', 'the film of the opening', {
    targets: [target('travel', { status: 'arriving', transfer })],
  }),
  'It comes later': ask('later', 'the contract', {
    targets: [target('later', { delayed: { until: ago(-90) } })],
  }),
  'The words were removed': ask('scrubbed', ''),
  'A file that came': came('came', 'the signed lease'),
  'A value that came': came('value', 'what is your tax number'),
  'Several files': came('set', 'the lease, the floor plan'),
  'Alternatives, of which one is kept': came('options', 'the latest lease', {
    targets: [sentTarget('options', { deliveryIds: ['delivery-o1', 'delivery-options'] })],
  }),
  'A large file': came('large', 'the film of the opening', {
    targets: [
      sentTarget('large', {
        delivery: { id: 'large', sizeBytes: 480 * MB, keys: {}, expiresAt: ago(-9), firstDownloadedAt: null },
      }),
    ],
  }),
  'A file that is kept no longer': came('gone', 'the signed lease', {
    targets: [sentTarget('gone', { delivery: null })],
  }),
  'Nothing came': ask('none', 'the tax return', {
    status: 'DECLINED',
    targets: [target('none', { status: 'declined' })],
  }),
  'Nobody answered': ask('expired', 'the tax return', {
    status: 'EXPIRED',
    expiresAt: ago(0),
    targets: [target('expired', { status: 'expired' })],
  }),
  'A file that nobody asked for': came('gift', '', gift),
  'It is on its way': ask('gift-way', '', { ...gift, targets: [target('gift-way', { transfer })] }),
};

/**
 * Keyed by delivery id. The alternatives show the link: the request `options` lists `delivery-o1`
 * and `delivery-options`, and both have an entry here. A new request with several deliveries needs
 * its ids in both places.
 */
const FILES: Record<string, ReceivedFile> = {
  'delivery-value': receivedFile('delivery-value', '', { answer: VALUE }),
  'delivery-set': receivedFile('delivery-set', 'Lease.txt', {
    entries: [part(0, 'Lease.txt'), part(1, 'Floor plan.txt')],
  }),
  'delivery-o1': option('delivery-o1', 'Lease 2023.txt'),
  'delivery-options': option('delivery-options', 'Lease 2024.txt'),
};

export function RowPieces(): ReactNode {
  return (
    <>
      {Object.entries(ASKS).map(([name, one]) => (
        <AskedRows key={name} name={name} ask={one} />
      ))}
      <ComposerPiece />
    </>
  );
}

/**
 * The prop is renamed to `one` because `ask` is already the builder function of this module. The
 * host holds this single request, so no other state mixes into the row.
 */
function AskedRows({ name, ask: one }: { name: string; ask: TeammateAsk }): ReactNode {
  const [host] = useState(() => scriptedHost({ sent: [one], files: FILES }, MEMBERS));
  return (
    <KitRow name={name}>
      <ScriptedThread host={host}>
        {(env) =>
          itemsOf(env.th, { now: Date.now() }).map((item) => <ThreadRow key={item.key} item={item} env={env} />)
        }
      </ScriptedThread>
    </KitRow>
  );
}

/**
 * The host gets no script, so the composer stands in an empty thread. The problem is passed in
 * directly instead of being provoked: `3 * 1024 * MB` is 3 GB of missing room.
 */
function ComposerPiece(): ReactNode {
  const [host] = useState(() => scriptedHost());
  return (
    <KitRow name="Asking">
      <ScriptedThread host={host}>
        {(env) => (
          <>
            <Composer env={env} items={[]} hasDock={false} isBlocked={false} onAsked={() => {}} />
            <ReceiveProblemLine env={env} problem={{ reason: 'no-room', needBytes: 3 * 1024 * MB }} />
          </>
        )}
      </ScriptedThread>
    </KitRow>
  );
}
