/*
 * Draws the whole thread screen with the demo's host, and below it the pieces that frame the
 * threads or replace them. The two parts have separate hosts: `ScreenPieces` uses the mock host,
 * `FramePieces` a scripted one with a few members of its own. Both get the same `CONNECTED`, whose
 * single pending connection is also the thread the frame pieces are drawn in.
 */
import { type ReactNode, useState } from 'react';
import type { Connection } from '#shared/teammate/records/connections.ts';
import { createMockHost } from '../../teammate/demo/mock-host.ts';
import { BlockForm } from '../../teammate/thread/blocking/block-form.tsx';
import { blocksStoreFor } from '../../teammate/thread/blocking/blocks-store.ts';
import { NO_CONNECTIONS } from '../../teammate/thread/connections/connections-client.ts';
import { PendingClient } from '../../teammate/thread/connections/pending-client.tsx';
import { SafetyCode } from '../../teammate/thread/people/safety-code.tsx';
import { GetAppArt, Tick } from '../../teammate/thread/screen/drawings.tsx';
import { OwnerWelcome } from '../../teammate/thread/screen/owner-welcome.tsx';
import { PhaseMessage, type SilentPhase } from '../../teammate/thread/screen/phase-message.tsx';
import { Loading } from '../../teammate/thread/screen/state-message.tsx';
import { TeammateThreadScreen } from '../../teammate/thread/screen/teammate-thread-screen.tsx';
import { ago, BEN, WORKSPACE } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { KitRow } from '../kit-row.tsx';

/**
 * Each phase is drawn by `PhaseMessage` in this order. The type is `SilentPhase[]`, so a phase
 * that is renamed there fails to compile here.
 */
const PHASES: SilentPhase[] = ['error', 'wiped', 'storage', 'no-space'];

/**
 * The id is used again in `thread="conn:northlight"` below. If only one of them changes, the
 * thread no longer points at this connection.
 */
const PENDING: Connection = {
  id: 'northlight',
  side: 'firm',
  status: 'PENDING',
  firm: { workspaceId: WORKSPACE, name: 'Harbour Studio' },
  person: null,
  label: 'Northlight Film',
  role: 'Accountant',
  createdAt: ago(60),
};

/**
 * Starts from the object for no connections and replaces what the pieces need, so the remaining
 * members keep their defaults.
 */
const CONNECTED = {
  ...NO_CONNECTIONS,
  available: true,
  list: [PENDING],
  // Resolves to a fixed text, so asking for a new link twice gives the same one and nothing is
  // created.
  renewLink: async () => ({ link: 'https://lumivex.test/teammate#connect=…' }),
};

export function ScreenPieces(): ReactNode {
  // Kept in state so that the demo's host, and whatever was played in it, outlasts further
  // renders.
  const [host] = useState(() => createMockHost());
  return (
    <>
      <KitRow name="The screen, with the demo’s people; the address chooses what is played, such as “?mockGift=set”">
        <div className="kit-screen">
          <TeammateThreadScreen host={host} conn={CONNECTED} onClose={() => {}} />
        </div>
      </KitRow>
      <FramePieces />
    </>
  );
}

/** What stands around the threads, or in their place. */
function FramePieces(): ReactNode {
  // One host serves all the frame pieces. It has to stay the same object, because
  // `blocksStoreFor(host)` is called again on each render with it.
  const [host] = useState(() =>
    scriptedHost(
      {},
      {
        // One suggestion has a `place` and one hasn't, so both forms of the entry are drawn.
        suggestFolders: async () => [
          { path: '/Leases', name: 'Leases', place: 'documents' },
          { path: '/Desktop', name: 'Desktop' },
        ],
        // Rejects, so pressing share in the welcome leads to its failure and never to a shared
        // folder.
        shareSuggestedFolder: () => Promise.reject(new Error('not here')),
        // Blocking succeeds but isn't remembered: `blockedPeople` goes on returning an empty list
        // afterwards.
        blockPerson: async () => ({ reported: false }),
        blockedPeople: async () => [],
        unblockPerson: async () => {},
      },
    ),
  );
  // A single `ScriptedThread` wraps all the rows, so they read one `env`. Pieces that need no
  // `env`, such as the drawings, simply stand among them.
  return (
    <ScriptedThread host={host} thread="conn:northlight" conn={CONNECTED}>
      {(env) => (
        <>
          <KitRow name="Nobody shares a folder yet">
            <OwnerWelcome {...env} />
          </KitRow>
          <KitRow name="A client who hasn’t accepted">
            <PendingClient env={env} />
          </KitRow>
          <KitRow name="Blocking somebody">
            <BlockForm
              person={BEN}
              store={blocksStoreFor(host)}
              hasHeading
              onCancel={() => {}}
              onDone={() => {}}
            />
          </KitRow>
          <KitRow name="No threads to show">
            {PHASES.map((phase) => (
              <PhaseMessage key={phase} phase={phase} tm={env.tm} host={host} />
            ))}
            <Loading />
          </KitRow>
          <KitRow name="Codes and drawings">
            <SafetyCode code="01973 98913 16688 01109 09984 71792" />
            <GetAppArt />
            <Tick />
          </KitRow>
        </>
      )}
    </ScriptedThread>
  );
}
