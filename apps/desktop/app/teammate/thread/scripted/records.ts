// Asks, offers and files with what a case needs, and the rest filled in. Ben has what Ada wants.
import type { ReceivedAsk, TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { TeammateDevice, TeammatePerson } from '#shared/teammate/records/people.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { OfferSlot } from '../../model/model-state.ts';

export const ADA = { userId: 'ada', displayName: 'Ada Lindqvist' };
export const WORKSPACE = 'ws-harbour';
/** Ada's browser, in which she sits, and the computer that answers for her. */
export const HERE = 'device-here';
/**
 * `receivedAsk`, `candidate` and `opened` all name this device as the agent, so an ask, its offer
 * and the files in it agree without a case saying so.
 */
export const COMPUTER = 'device-computer';

/** So many minutes ago; "later" has less. */
export function ago(minutes: number): string {
  // A negative number lies ahead: `ago(5)` is five minutes back, `ago(-WEEK)` a week from now, as
  // the asks' `expiresAt` uses it. The clock is read at each call, so two calls can differ by some
  // milliseconds.
  return new Date(Date.now() - minutes * 60_000).toISOString();
}

/**
 * In minutes, as `ago` takes them: 10,080.
 */
const WEEK = 7 * 24 * 60;

export function person(
  userId: string,
  displayName: string,
  more: Partial<TeammatePerson> = {},
): TeammatePerson {
  // Only the first word of the name is used: "Ben Okafor" with the id "ben" gets "Ben’s computer",
  // whose id is "device-ben".
  const name = `${displayName.split(' ')[0]}’s computer`;
  const computer = { id: `device-${userId}`, kind: 'agent', platform: 'darwin', name, publicKey: '' } as const;
  // `more` comes last and replaces whole fields: a case that gives `devices` loses the computer
  // made here and must list every device it wants. The other builders here work the same way,
  // apart from the target of `receivedAsk`.
  return { userId, displayName, avatarUrl: null, isMe: false, online: true, devices: [computer], ...more };
}

export const BEN = person('ben', 'Ben Okafor', { askableFolders: ['Contracts', 'Invoices'] });
export const CHIARA = person('chiara', 'Chiara Conti', { online: false });

/**
 * It belongs to Ada and is an agent that is online, unless `more` says otherwise.
 */
export function device(id: string, name: string, more: Partial<TeammateDevice> = {}): TeammateDevice {
  return {
    id,
    userId: ADA.userId,
    name,
    kind: 'agent',
    platform: 'darwin',
    publicKey: '',
    lastSeenAt: ago(1),
    createdAt: ago(WEEK),
    confirmedBy: [],
    online: true,
    ...more,
  };
}

/** Of a person who was asked. */
export function target(id: string, more: Partial<TeammateTarget> = {}): TeammateTarget {
  const { userId: ownerId, displayName: ownerName } = BEN;
  return {
    id,
    ownerId,
    ownerName,
    ownerAvatarUrl: null,
    status: 'waiting',
    delivered: true,
    decidedAt: null,
    delivery: null,
    ...more,
  };
}

/** The same, once a file has come. */
export function sentTarget(id: string, more: Partial<TeammateTarget> = {}): TeammateTarget {
  const delivery = {
    id: `delivery-${id}`,
    sizeBytes: 40_000,
    keys: {},
    expiresAt: ago(-WEEK),
    firstDownloadedAt: null,
  };
  // The status, `decidedAt` and the delivery change together, so that a sent target is consistent.
  // A `delivery` in `more` replaces this one entirely; its fields aren't merged.
  return target(id, { status: 'sent', decidedAt: ago(1), delivery, ...more });
}

/** Of Ada to Ben. */
export function sentAsk(id: string, text: string, more: Partial<TeammateAsk> = {}): TeammateAsk {
  return {
    id,
    workspaceId: WORKSPACE,
    scope: 'person',
    text,
    reason: null,
    status: 'OPEN',
    createdAt: ago(5),
    expiresAt: ago(-WEEK),
    targets: [target(`${id}-target`)],
    ...more,
  };
}

/**
 * Lets a case change a single field of the target, such as its status, without spelling out the
 * rest.
 */
interface ReceivedMore extends Partial<Omit<ReceivedAsk, 'target'>> {
  target?: Partial<ReceivedAsk['target']>;
}

/** Of Ben to Ada, whose computer has answered. Its target is called like the ask, with "-target". */
export function receivedAsk(
  id: string,
  text: string,
  { target: side, ...more }: ReceivedMore = {},
): ReceivedAsk {
  // Ben is the one who asks here, while in `target` he is the owner who was asked.
  const { userId, displayName } = BEN;
  // `target` was taken out of `more` in the parameters and is merged field by field below; left in
  // `more`, a partial one would have to be complete. With the id "a1" and only a status given, the
  // target is still "a1-target" and keeps its offer.
  return {
    id,
    workspaceId: WORKSPACE,
    scope: 'person',
    text,
    reason: null,
    createdAt: ago(5),
    expiresAt: ago(-WEEK),
    parsed: { query: text, kinds: [], years: [], wantsLatest: false, names: [], lang: 'en' },
    requesterDeviceId: 'device-ben',
    requester: { userId, displayName, avatarUrl: null, devices: [] },
    ...more,
    target: {
      id: `${id}-target`,
      status: 'OFFERED',
      searchedAt: ago(4),
      offers: [{ agentDeviceId: COMPUTER, agentName: 'Ada’s computer', offer: {}, searchedAt: ago(4) }],
      chosenAgentDeviceId: null,
      decidedAt: null,
      ...side,
    },
  };
}

/**
 * The terms are the first two pieces of the lowercased name, cut at everything but ASCII letters,
 * digits and underscores: "Lease 2024.pdf" gives "lease" and "2024".
 */
export function candidate(ref: string, name: string, more: Partial<OfferCandidate> = {}): OfferCandidate {
  return {
    ref,
    name,
    folder: 'Contracts',
    kind: 'pdf',
    sizeBytes: 40_000,
    modifiedAt: ago(WEEK),
    score: 0.9,
    why: [{ k: 'name', terms: name.toLowerCase().split(/\W+/).slice(0, 2) }],
    agentDeviceId: COMPUTER,
    ...more,
  };
}

/** What Ada's computer has found for an ask, opened. */
export function opened(
  { id: askId, target: { id: targetId } }: ReceivedAsk,
  candidates: OfferCandidate[],
  more: Partial<OfferPlaintext> = {},
): Extract<OfferSlot, { state: 'opened' }> {
  // Both ids are read from the ask itself, so the offer fits it even where a case has given the
  // target another id.
  const offer: OfferPlaintext = { v: 1, askId, targetId, agentDeviceId: COMPUTER, candidates, rev: 1, ...more };
  return { state: 'opened', offer, computers: 1 };
}

/** A text, unless it is given other bytes. */
export function receivedFile(deliveryId: string, name: string, more: Partial<ReceivedFile> = {}): ReceivedFile {
  // The size is counted from the encoded bytes, not the characters: "a.txt" makes "What a.txt
  // says.", which is 16 bytes.
  const bytes = new TextEncoder().encode(`What ${name} says.`);
  return {
    deliveryId,
    askId: '',
    name,
    type: 'text/plain',
    sizeBytes: bytes.length,
    savedPath: null,
    receivedAt: ago(1),
    url: null,
    canOpen: true,
    // Whoever passes other `bytes` must pass `sizeBytes` as well, since the size above is that of
    // the default text.
    bytes: async () => bytes,
    ...more,
  };
}
