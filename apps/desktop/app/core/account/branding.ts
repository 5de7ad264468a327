// The service's name and switches. The last known record serves until the service answers.

import { useSyncExternalStore } from 'react';
import { inLocalWorkspaceView } from '../host/host.ts';
import { apiBase } from '../service/api-address.ts';
import { SITES_DOMAIN } from '../settings.ts';

export interface Branding {
  name: string;
  /** For absolute links from the desktop program. */
  domain: string;
  aiName: string;
  invitationOnlyMode: boolean;
  allowOfflineEditing: boolean;
  /** What the hosts of published sites end in. */
  sitesBase: string;
  /** The film about the program; null where there is none. */
  film: Film | null;
  /** Who helps people: an address to write to, and the account that pages can be shared with. */
  support: { email: string; account: string } | null;
}

/** Two cuts of one film: ids on the video platform, or paths of this site. */
export interface Film {
  wide: string;
  tall: string;
  seconds: number;
  /** Where the platform has more of them. */
  channel?: string;
}

export const STORAGE_KEY = 'lx_branding';

const DEFAULT: Branding = {
  name: 'Lumivex',
  domain: typeof location === 'undefined' ? '' : location.host,
  aiName: 'Vyr',
  invitationOnlyMode: false,
  allowOfflineEditing: false,
  sitesBase: SITES_DOMAIN,
  film: null,
  support: null,
};

let current: Branding | undefined;
let loading: Promise<Branding> | undefined;
const hearers = new Set<() => void>();

export function useBranding(): Branding {
  return useSyncExternalStore(onBranding, branding, () => DEFAULT);
}

/** The record as it is now, for code outside screens. */
export function branding(): Branding {
  current ??= readCached();
  return current;
}

export function readCached(): Branding {
  if (typeof window === 'undefined') return DEFAULT;
  try {
    return recordFrom(JSON.parse(localStorage.getItem(STORAGE_KEY) ?? 'null'), DEFAULT.sitesBase) ?? DEFAULT;
  } catch {
    return DEFAULT;
  }
}

export function setBranding(next: Branding): void {
  const before = branding();
  const isSame = (field: keyof Branding) => JSON.stringify(before[field]) === JSON.stringify(next[field]);
  if ((Object.keys(DEFAULT) as (keyof Branding)[]).every(isSame)) return;
  current = next;
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(next));
  } catch {
    // It is asked for again at the next start.
  }
  for (const hear of hearers) hear();
}

/** Hears of every change, until the function that it answers is called. */
export function onBranding(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

/** Asks the service once in the page's life, and answers the record that holds then. */
export function loadBranding(): Promise<Branding> {
  loading ??= load();
  return loading;
}

async function load(): Promise<Branding> {
  // The workspace on this computer has no name of its own to tell.
  if (typeof window === 'undefined' || inLocalWorkspaceView()) return branding();
  try {
    const response = await fetch(`${apiBase()}/branding`);
    const next = response.ok ? recordFrom(await response.json(), branding().sitesBase) : null;
    if (next) setBranding(next);
  } catch {
    // The current record goes on.
  }
  return branding();
}

/** Null for anything without a name and a domain. */
function recordFrom(answer: unknown, sitesBase: string): Branding | null {
  const fields = (answer ?? {}) as Partial<Record<keyof Branding, unknown>>;
  const { name, domain, aiName } = fields;
  if (typeof name !== 'string' || typeof domain !== 'string') return null;
  return {
    name,
    domain,
    aiName: typeof aiName === 'string' ? aiName : `${name} AI`,
    invitationOnlyMode: fields.invitationOnlyMode === true,
    allowOfflineEditing: fields.allowOfflineEditing === true,
    sitesBase: isSitesBase(fields.sitesBase) ? fields.sitesBase : sitesBase,
    film: filmFrom(fields.film),
    support: supportFrom(fields.support),
  };
}

function filmFrom(value: unknown): Film | null {
  const { wide, tall, seconds, channel } = (value ?? {}) as Partial<Record<keyof Film, unknown>>;
  if (typeof wide !== 'string' || typeof tall !== 'string' || typeof seconds !== 'number') return null;
  return { wide, tall, seconds, ...(typeof channel === 'string' && { channel }) };
}

function supportFrom(value: unknown): Branding['support'] {
  const { email, account } = (value ?? {}) as { email?: unknown; account?: unknown };
  return typeof email === 'string' && typeof account === 'string' ? { email, account } : null;
}

/** A host name of at least two parts, with a port at most. */
function isSitesBase(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z0-9-]+(\.[a-z0-9-]+)+(:\d+)?$/i.test(value);
}
