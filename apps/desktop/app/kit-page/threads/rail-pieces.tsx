/*
 * Draws the rail with its list of threads, the pill for oneself in three states, and the notices
 * that stand in a thread. `happenings` scripts one host with people, requests, a folder and device
 * warnings, and `RailPieces` keeps it for all the threads it draws. The rail gets its list from
 * `threadsOf`, which joins the state of that host with the two connections given here. The notices
 * read the same host, once per thread id, so user ids in the script must fit those ids.
 */
import { type ReactNode, useState } from 'react';
import type { AgentSettings } from '#shared/shell/teammate-agent.ts';
import type { Connection } from '#shared/teammate/records/connections.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { ThreadNotices } from '../../teammate/thread/notices/thread-notices.tsx';
import { ThreadRail } from '../../teammate/thread/rail/thread-rail.tsx';
import { YouPill } from '../../teammate/thread/rail/you-pill.tsx';
import {
  ADA,
  ago,
  BEN,
  CHIARA,
  person,
  receivedAsk,
  sentAsk,
  sentTarget,
  target,
  WORKSPACE,
} from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import type { ThreadEnv } from '../../teammate/thread/thread-env.ts';
import { threadsOf } from '../../teammate/thread/view-model/threads.ts';
import { KitRow } from '../kit-row.tsx';

const DANA = person('dana', 'Dana Meyer');
/**
 * Has no devices and isn't online, unlike the people built with the defaults of `person`.
 */
const EVE = person('eve', 'Eve Moreau', { devices: [], online: false });

const firm: Connection = {
  id: 'kestrel',
  side: 'client',
  status: 'ACTIVE',
  firm: { workspaceId: 'k', name: 'Kestrel & Co' },
  person: null,
  label: null,
  role: 'Accountant',
  createdAt: ago(60),
};
/**
 * Starts from `firm` and turns it round: the other side, still pending, with a label in place of a
 * role. `firm.firm`, `person` and `createdAt` carry over, so a change above shows here too.
 */
const client: Connection = {
  ...firm,
  id: 'haas',
  side: 'firm',
  status: 'PENDING',
  label: 'Haas Ceramics',
  role: null,
};

/**
 * Caught halfway through indexing: 620 of 1840 files, about a third, and no finished run yet.
 * `agentStatus` below repeats both numbers, so change them together.
 */
const PLANS: FolderRule = {
  path: '/home/ada/Plans',
  name: 'Plans',
  mode: 'ask',
  audience: 'team',
  workspaceIds: [WORKSPACE],
  autoTeams: [WORKSPACE],
  indexed: 620,
  total: 1840,
  indexing: true,
  lastIndexedAt: null,
  error: null,
};

/**
 * Builds the host when called, not when the module loads, so the times in it count from the moment
 * the page is first drawn.
 */
function happenings() {
  const toChiara = target('b-target', { ownerId: CHIARA.userId, ownerName: CHIARA.displayName });
  // The base for both device notices. The first uses it as it is, for one's own phone that needs
  // confirming; the second replaces the owner and the flags to make it a device of Ben's.
  const phone = { userId: ADA.userId, deviceId: 'phone', own: true, needsConfirm: true, name: 'Phone' };
  // The pinned code and the current one differ, which is what this warning is about. It belongs to
  // Dana, so the thread `person:dana` is among those drawn below.
  const key = {
    userId: DANA.userId,
    deviceId: 'dana-mac',
    pinnedCode: '12 34',
    currentCode: '48201 77310 92643',
  };
  // The ages are written in minutes: `26 * 60` is 26 hours, which falls on an earlier day at any
  // time of day, and `9 * 24 * 60` is nine days.
  return scriptedHost(
    {
      people: [person(ADA.userId, ADA.displayName, { isMe: true }), BEN, CHIARA, DANA, EVE],
      received: [receivedAsk('plan', 'the floor plan of the studio, with the new windows on the north side')],
      sent: [
        sentAsk('b', 'the invoice from the printer', { createdAt: ago(26 * 60), targets: [toChiara] }),
        sentAsk('c', 'my passport scan', {
          scope: 'self',
          createdAt: ago(9 * 24 * 60),
          targets: [sentTarget('c')],
        }),
      ],
      folders: [PLANS],
      keyWarnings: [key],
      deviceNotices: [
        { ...phone, safetyCode: '59120 33847 10266' },
        {
          ...phone,
          userId: BEN.userId,
          deviceId: 'ben-tab',
          own: false,
          needsConfirm: false,
          name: 'Chrome',
          safetyCode: '',
        },
      ],
    },
    {
      // The cast lets two settings stand for the whole type, so the compiler won't report a
      // setting that a component reads and this object lacks.
      settings: async () => ({ autoSendNotice: true, ownReachNotice: true }) as AgentSettings,
      // `ADA` is spread in the middle, so the fields after it win over hers. The reading pass has
      // 200 seconds left, or 3 minutes and 20 seconds.
      agentStatus: async () => ({
        signedIn: true,
        ...ADA,
        starting: false,
        paused: false,
        connected: true,
        reading: [{ pass: 'text', total: 1840, done: 620, etaMs: 200_000 }],
      }),
    },
  );
}

export function RailPieces(): ReactNode {
  // `happenings` is passed, not called: React runs it once for the first render. With
  // `happenings()` a new host would be built on each render and thrown away.
  const [host] = useState(happenings);
  // Takes the one setting that differs and returns the render function `ScriptedThread` expects,
  // so both rails come from the same markup. The connections go straight to `threadsOf`, not
  // through the host.
  const rail = (standalone: boolean) => (env: ThreadEnv) => (
    <div style={{ width: 300, background: 'var(--ds-ground)' }}>
      <ThreadRail
        threads={threadsOf(env.tm.state, { now: Date.now(), connections: [client, firm] })}
        current="person:ben"
        tm={env.tm}
        host={host}
        standalone={standalone}
        sentName={() => undefined}
        onOpen={() => {}}
        onOpenYou={() => {}}
      />
      <Pills env={env} />
    </div>
  );
  return (
    <>
      <KitRow name="Whom one can ask">
        <ScriptedThread host={host}>{rail(false)}</ScriptedThread>
        <ScriptedThread host={host}>{rail(true)}</ScriptedThread>
      </KitRow>
      <KitRow name="What a thread has to say">
        {['self', 'person:dana', 'person:ben'].map((thread) => (
          <ScriptedThread key={thread} host={host} thread={thread}>
            {(env) => <ThreadNotices env={env} />}
          </ScriptedThread>
        ))}
      </KitRow>
    </>
  );
}

function Pills({ env }: { env: ThreadEnv }): ReactNode {
  // `as const` keeps `key` a literal instead of a plain string, so it can fit a prop that accepts
  // only certain keys.
  const status = { live: true, key: 'sharing', text: 'People can ask here' } as const;
  // What the three pills have in common. They differ in `status` and `warn` alone: live, paused,
  // and live with a warning.
  const given = { me: ADA, t: env.t, onOpen: () => {}, canShare: true };
  return (
    <>
      <YouPill {...given} status={status} warn={false} />
      <YouPill {...given} status={{ ...status, live: false, key: 'paused' }} warn={false} />
      <YouPill {...given} status={status} warn />
    </>
  );
}
