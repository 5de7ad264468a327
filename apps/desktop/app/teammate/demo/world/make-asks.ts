// Asks of the demo: those that the person sends, those that come to them, and what their computers have found for these.
import { parseRequest } from '#shared/asks/request/parse-request.ts';
import type {
  ReceivedAsk,
  ReceivedStatus,
  TeammateAsk,
  TeammateTarget,
} from '#shared/teammate/records/asks.ts';
import type { Connection } from '#shared/teammate/records/connections.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { COMPUTER_NAMES, MAC, WS } from './cast.ts';
import { WEEK_MS } from './deliver.ts';
import type { World } from './world.ts';

const MINUTE_MS = 60_000;
const LOOKED_MS = 900;

export function sentAsk(
  world: World,
  text: string,
  ownerIds: readonly string[],
  { minutesAgo = 0, ...more }: Partial<TeammateAsk> & { minutesAgo?: number } = {},
): TeammateAsk {
  const made = world.now() - minutesAgo * MINUTE_MS;
  const id = world.nextId('a');
  const targets = ownerIds.map((ownerId, at): TeammateTarget => {
    const person = world.st.people.find(({ userId }) => userId === ownerId);
    return {
      id: `${id}-t${at}`,
      ownerId,
      ownerName: person?.displayName ?? '',
      ownerAvatarUrl: person?.avatarUrl ?? null,
      status: 'waiting',
      delivered: false,
      decidedAt: null,
      delivery: null,
    };
  });
  return {
    id,
    workspaceId: WS,
    scope: 'person',
    text,
    reason: null,
    status: 'OPEN',
    createdAt: new Date(made).toISOString(),
    expiresAt: new Date(made + WEEK_MS).toISOString(),
    targets,
    ...more,
  };
}

export interface ReceivedMore {
  reason?: string;
  status?: ReceivedStatus;
  minutesAgo?: number;
  /** One list of each computer. */
  lists?: readonly OfferList[];
  decidedMinutesAgo?: number;
  auto?: boolean;
  sendFailed?: ReceivedAsk['target']['sendFailed'];
  /** How the ask reads, where that is known: reading the first one takes a third of a second. */
  parsed?: ReceivedAsk['parsed'];
  /** Asked through it: then nobody of the team asks, but the person at its other end. */
  firm?: Connection;
}

export interface OfferList {
  agent: string;
  candidates: OfferCandidate[];
  held?: string;
  /** Whatever else the list says. */
  extra?: Partial<OfferPlaintext> & {
    /** The computer takes no unlock of another device for such a file. */
    noUnlock?: true;
  };
}

/** It isn't in the world's list yet. */
export function receivedAsk(
  world: World,
  from: string,
  text: string,
  {
    reason,
    status = 'PENDING',
    minutesAgo = 0,
    lists,
    decidedMinutesAgo,
    auto,
    sendFailed,
    parsed,
    firm,
  }: ReceivedMore = {},
): ReceivedAsk {
  const at = (minutes: number) => new Date(world.t0 - minutes * MINUTE_MS).toISOString();
  const { userId, displayName, avatarUrl, devices } =
    firm?.person ?? world.st.people.find((one) => one.userId === from)!;
  const made = world.t0 - minutesAgo * MINUTE_MS;
  const ask: ReceivedAsk = {
    id: world.nextId('ra'),
    workspaceId: WS,
    scope: 'person',
    text,
    reason: reason ?? null,
    parsed: parsed ?? parseRequest(text, new Date(made)),
    createdAt: at(minutesAgo),
    expiresAt: new Date(made + WEEK_MS).toISOString(),
    requesterDeviceId: `d-${from}-web`,
    requester: {
      userId,
      displayName,
      avatarUrl,
      devices: devices.map(({ id, publicKey, kind }) => ({ id, publicKey, kind })),
    },
    target: {
      id: world.nextId('rt'),
      status,
      searchedAt: null,
      offers: [],
      chosenAgentDeviceId: null,
      decidedAt: decidedMinutesAgo === undefined ? null : at(decidedMinutesAgo),
      ...(auto && { auto }),
      ...(sendFailed && { sendFailed }),
    },
    ...(firm && {
      via: 'connection',
      connection: { id: firm.id, firmName: firm.firm.name, role: firm.role },
    }),
  };
  const searchedAt = world.t0 - (minutesAgo - 1) * MINUTE_MS;
  for (const list of lists ?? []) fileOffer(world, ask, list, Math.min(searchedAt, world.now()));
  return ask;
}

/** What a computer has found takes the place of what it had offered before. `sealedAt`: by that computer's own clock. */
export function fileOffer(
  world: World,
  { id: askId, target }: ReceivedAsk,
  { agent, candidates, held, extra }: OfferList,
  at: number,
  sealedAt = at,
): void {
  const { id: targetId } = target;
  const plain: OfferPlaintext = {
    v: 1,
    askId,
    targetId,
    agentDeviceId: agent,
    candidates: candidates.map((row) => ({ ...row, agentDeviceId: agent })),
    rev: 1 + (listsOf(world, targetId).find(({ agentDeviceId }) => agentDeviceId === agent)?.rev ?? 0),
    ...(held && { held }),
    ...extra,
  };
  const searchedAt = new Date(sealedAt).toISOString();
  const sealed = { agentDeviceId: agent, agentName: COMPUTER_NAMES[agent] ?? '', offer: {}, searchedAt };
  const isOther = ({ agentDeviceId }: { agentDeviceId?: string }) => agentDeviceId !== agent;
  target.offers = [...target.offers.filter(isOther), sealed];
  target.searchedAt = new Date(at).toISOString();
  world.offers.set(targetId, [...listsOf(world, targetId).filter(isOther), plain]);
}

function listsOf(world: World, targetId: string): OfferPlaintext[] {
  return world.offers.get(targetId) ?? [];
}

/** Just now, while the person looks: Ben wants something, too. */
export function addTwoWayAsk(world: World, from: string): ReceivedAsk {
  const lease = world.candidate(
    {
      ref: 'lease-cellar',
      name: 'Lease cellar 2, signed.pdf',
      folder: 'Documents/Work',
      sizeBytes: 412_000,
      score: 0.88,
      why: [{ k: 'name', terms: ['signed', 'lease'] }],
    },
    world.now(),
  );
  const ask = receivedAsk(world, from, 'the signed lease', { status: 'OFFERED' });
  const now = new Date(world.now());
  ask.createdAt = now.toISOString();
  ask.expiresAt = new Date(world.now() + WEEK_MS).toISOString();
  fileOffer(world, ask, { agent: MAC, candidates: [lease] }, world.now());
  world.st.received.unshift(ask);
  const about = { askId: ask.id, targetId: ask.target.id };
  world.emit({ type: 'ask', ...about, workspaceId: WS });
  // Whoever follows what the computer does hears that it has looked.
  world.after(LOOKED_MS, () => world.emit({ type: 'update', ...about, status: ask.target.status }));
  return ask;
}
