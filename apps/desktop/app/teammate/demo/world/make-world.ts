// Makes the world of the demo: its clock, its people, and nothing asked yet.
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { HERE_NAME, MAC, sampleTeam } from './cast.ts';
import { newDemoKeys } from './keys.ts';
import { demoSettings } from './settings.ts';
import type { CandidateFields, World } from './world.ts';

export interface MadeWorld extends World {
  subscribe(hear: (event: TeammateHostEvent) => void): () => void;
}

const DAY_MS = 24 * 3600_000;

export function makeWorld(query = new URLSearchParams()): MadeWorld {
  // Each world has its own hearers, keys and count in this closure, so two worlds share no state.
  const hearers = new Set<(event: TeammateHostEvent) => void>();
  const keys = newDemoKeys();
  let count = 0;
  const after = (ms: number, act: () => void): void => void setTimeout(act, ms);
  return {
    t0: Date.now(),
    settings: demoSettings(query),
    param: (name) => query.get(name),
    now: () => Date.now(),
    // One count serves all prefixes, so numbers have gaps within a prefix: 'a' then 'rt' then 'a'
    // gives a1, rt2, a3.
    nextId: (prefix) => `${prefix}${++count}`,
    emit(event) {
      // Goes over a copy, because a hearer may subscribe or unsubscribe while it is called. One
      // added meanwhile misses this event, and one removed meanwhile still gets it.
      for (const hear of [...hearers]) hear(event);
    },
    subscribe(hear) {
      hearers.add(hear);
      // The hearer is called before subscribe returns, so it can't use the returned unsubscribe
      // function in that first call.
      hear({ type: 'connection', connected: true });
      return () => void hearers.delete(hear);
    },
    after,
    wait: (ms) => new Promise((resolve) => after(ms, resolve)),
    st: {
      sent: [],
      received: [],
      people: sampleTeam(keys),
      folders: [],
      ciphers: new Map(),
      arrived: null,
      problem: null,
    },
    offers: new Map(),
    files: new Map(),
    unmade: new Map(),
    senders: new Map(),
    onTheWay: new Map(),
    keys,
    revoked: new Set(),
    removedDevices: new Set(),
    own: { deviceName: HERE_NAME, ownReach: 'home', ownUnlock: true, autoNotice: true },
    candidate,
  };
}

/**
 * `days` is taken out and turned into modifiedAt, counted back from `at`: 2 means 48 hours
 * earlier, and leaving it out means 30 days. The other fields are spread last, so a caller's own
 * kind or agentDeviceId replaces the default.
 */
function candidate({ days = 30, ...fields }: CandidateFields, at: number): OfferCandidate {
  return {
    kind: kindOf(fields.name),
    modifiedAt: new Date(at - days * DAY_MS).toISOString(),
    agentDeviceId: MAC,
    ...fields,
  };
}

const KINDS: Readonly<Record<string, string>> = {
  pdf: 'pdf',
  docx: 'doc',
  txt: 'doc',
  md: 'doc',
  pptx: 'slides',
  key: 'slides',
  xlsx: 'sheet',
  csv: 'sheet',
  zip: 'archive',
  mp4: 'video',
  mov: 'video',
  m4a: 'audio',
};

/** By its name; every other file is a picture. */
export function kindOf(name: string): string {
  // Only the last ending counts, in any case: "Budget.v2.XLSX" is a sheet. Without a dot
  // lastIndexOf gives -1, so the whole name is looked up, and "README" ends as an image.
  return KINDS[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? 'image';
}
