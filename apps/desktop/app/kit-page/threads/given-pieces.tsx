/*
 * Draws scripted threads for one side of an exchange: the person who is asked and answers from
 * their own files. Requests and candidates are built once as module data and go into a scripted
 * host. `ScriptedThread` turns that host into an `env`, and the function below it draws the real
 * rows or dock from that. `GivenPieces` shows settled requests in one shared thread, while `Asked`
 * gives each open request a host of its own. Target ids join the pieces, since sent records and
 * offers are both looked up by them.
 */
import { type ReactNode, useState } from 'react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import type { SentRecord } from '../../core/asks/sent-ledger.ts';
import type { TeammateHost } from '../../teammate/hosts/teammate-host.ts';
import { Dock } from '../../teammate/thread/docks/dock.tsx';
import { testPdf } from '../../teammate/thread/peek/test-pdf.ts';
import { ThreadRow } from '../../teammate/thread/rows/thread-row.tsx';
import {
  ago,
  COMPUTER,
  candidate,
  device,
  opened,
  receivedAsk,
  receivedFile,
} from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { itemsOf } from '../../teammate/thread/view-model/items.ts';
import { KitRow } from '../kit-row.tsx';

const MB = 1024 * 1024;
/**
 * Taken once when the module loads, so the settled requests share one decision time however often
 * the page renders.
 */
const decidedAt = ago(1);
/**
 * Bytes and parts are separate measures and needn't agree: 31 of 48 MB is about 65 percent, while
 * 7 of 12 parts is about 58.
 */
const transfer = {
  deliveryId: 'goes',
  bytesDone: 31 * MB,
  bytesTotal: 48 * MB,
  partsDone: 7,
  parts: 12,
  paused: false,
  lastPartAt: ago(0),
  permissions: { pause: false, resume: false, cancel: true },
};
/**
 * The ids matter beyond this list: `SENT` below is keyed by the matching target ids, such as
 * `goes-target` for `goes`. The declined request `not` has no record there. `ago` counts
 * backwards, so the negative argument for `later` gives a time still ahead.
 */
const ASKS: ReceivedAsk[] = [
  receivedAsk('sent', 'the signed lease', { target: { status: 'SENT', decidedAt } }),
  receivedAsk('value', 'your tax number', { scope: 'team', target: { status: 'SENT', decidedAt } }),
  receivedAsk('rule', 'the invoice of May', { target: { status: 'SENT', auto: true, decidedAt } }),
  receivedAsk('goes', 'the film of the opening', { target: { status: 'APPROVED', decidedAt, transfer } }),
  receivedAsk('later', 'the floor plan', {
    target: { status: 'APPROVED', decidedAt, scheduled: { at: ago(-16 * 60), ready: true } },
  }),
  receivedAsk('not', 'the tax return', { target: { status: 'DECLINED', decidedAt } }),
];
/**
 * Each record names its target once, and the map turns that into the key. `at: 0` stands before
 * the spread, so a record that brings its own `at` would keep it. The value record has an empty
 * `name` and a `number` instead, as no file was sent for it.
 */
const SENT: Record<string, SentRecord> = Object.fromEntries(
  [
    {
      targetId: 'sent-target',
      name: 'Lease 2024 signed.pdf',
      ref: 'a',
      agentDeviceId: COMPUTER,
      sizeBytes: 48_000,
    },
    { targetId: 'value-target', name: '', number: 'the tax number (EIN)' },
    { targetId: 'rule-target', name: 'Invoice 2024-05.pdf', folder: 'Invoices', sizeBytes: 32_000 },
    { targetId: 'goes-target', name: 'Opening.mp4', sizeBytes: 48 * MB },
    { targetId: 'later-target', name: 'Floor plan.pdf', sizeBytes: 120_000 },
  ].map((record) => [record.targetId, { at: 0, ...record }]),
);

const LEASE = testPdf([['Lease of Harbour Street 7', '', 'The rent is 900 euros a month.']]);
/** A browser that has the files itself. */
const WITH_FILES: Partial<TeammateHost> = {
  // The fields after the spread win over what `receivedFile` set. Candidate `a` becomes a file
  // with the id `cand:a`, its own name, and the type and bytes given here.
  candidateFile: async ({ ref, name }) => ({
    ...receivedFile(`cand:${ref}`, name),
    type: 'application/pdf',
    // Resolves to the same document for each candidate, so the content doesn't follow the name on
    // the card.
    bytes: async () => LEASE,
  }),
};

/**
 * The order counts: the row for the private file takes `CARDS.slice(2)`, which is just `c` now. A
 * card added at the end would show up there too, and one put in earlier would push `b` into it.
 */
const CARDS = [
  candidate('a', 'Lease 2024-03 signed.pdf'),
  candidate('b', 'Lease 2023-03.pdf', {
    checks: [{ k: 'period', asked: { year: 2024 }, found: { month: 3, year: 2023 } }],
  }),
  candidate('c', 'Passport and lease.pdf', { sensitive: ['id-number'] }),
];

/**
 * Names and reasons come from the index: `p0` is `IMG_1000.jpg` with a forest, `p1` is
 * `IMG_1001.jpg` with a beach, and so on up to `p7`.
 */
const PHOTOS = Array.from({ length: 8 }, (_, at) =>
  candidate(`p${at}`, `IMG_${1000 + at}.jpg`, {
    kind: 'image',
    why: [{ k: 'shows', labels: [at % 2 ? 'a beach' : 'a forest'], sure: true }],
  }),
);
/**
 * A data URL holds the whole image in the string, so drawing it needs no request and no file
 * beside the code.
 */
const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkaPhfDwAEAAH/W2fXmQAAAABJRU5ErkJggg==';
/** A computer that has the files, with their pictures. */
const SYSTEM: Partial<TeammateHost> = {
  candidateThumbnail: async () => PICTURE,
  // Resolves without opening anything, so a click on a picture has a member to call but no effect.
  viewCandidate: async () => {},
};

export function GivenPieces(): ReactNode {
  // The initializer runs on the first render only. The host then stays the same object, and what
  // happens in the thread isn't lost when the page renders again.
  const [host] = useState(() => scriptedHost({ received: ASKS }, WITH_FILES));
  return (
    <>
      <KitRow name="What was asked of one, and went or didn’t">
        <ScriptedThread
          host={host}
          env={{
            // A target without a record gives null, as `not-target` does. For `value-target` the
            // title is empty and `number` carries the words.
            sentNote: (id) => (SENT[id] ? { title: SENT[id].name, number: SENT[id].number } : null),
            sentRecord: (id) => SENT[id] ?? null,
          }}
        >
          {(env) =>
            itemsOf(env.th, { now: Date.now() }).map((item) => (
              <ThreadRow key={item.key} item={item} env={env} />
            ))
          }
        </ScriptedThread>
      </KitRow>
      <Asked name="Card by card" id="cards" rows={CARDS} />
      <Asked name="Many photos" id="photos" rows={PHOTOS} members={SYSTEM} />
      <Asked name="A file that looks private" id="private" rows={CARDS.slice(2)} />
      <Asked name="Nothing is shared with the team" id="none" rows={[]} />
    </>
  );
}

const FOLDERS: Partial<TeammateHost> = {
  suggestFolders: async () =>
    ['Contracts', 'Invoices', 'Floor plans'].map((name) => ({ path: `/${name}`, name })),
  // As the function is async, the throw reaches the caller as a rejected promise. This lets the
  // piece show a share that fails.
  shareSuggestedFolder: async () => {
    throw new Error('not here');
  },
};

interface AskedProps {
  name: string;
  id: string;
  rows: OfferCandidate[];
  /**
   * Takes the place of `WITH_FILES` rather than adding to it: the photos row passes `SYSTEM` and
   * so has no `candidateFile` from here.
   */
  members?: Partial<TeammateHost>;
}

/**
 * Plays one open request with the given candidates. `rows` decides two things, the content of the
 * offer and the shape of the dock: with no rows it is `notfound`, otherwise `choose`.
 */
function Asked({ name, id, rows, members = WITH_FILES }: AskedProps): ReactNode {
  const [ask] = useState(() => receivedAsk(id, 'the signed lease', { workspaceName: 'Harbour Studio' }));
  const target = ask.target.id;
  // Later spreads win, so `FOLDERS` and `ensureDevice` would replace members of the same name. The
  // offer is filed under the request's own target id, the key that the render below reads.
  const [host] = useState(() =>
    scriptedHost(
      {
        received: [ask],
        offers: { [target]: opened(ask, rows) },
        devices: [device(COMPUTER, 'Ada’s computer')],
      },
      { ...members, ...FOLDERS, ensureDevice: async () => ({ id: COMPUTER, name: '', platform: '' }) },
    ),
  );
  // The dock waits until the state holds an opened offer for this target. Before that the optional
  // chaining gives undefined and nothing is drawn.
  return (
    <KitRow name={name}>
      <ScriptedThread host={host}>
        {(env) =>
          env.tm.state.offers[target]?.state === 'opened' && (
            <Dock
              shape={rows.length ? 'choose' : 'notfound'}
              r={ask}
              env={env}
              isNew={false}
              keyBlocked={false}
              onFold={() => {}}
            />
          )
        }
      </ScriptedThread>
    </KitRow>
  );
}
