// The one client that all rules screens use: over the computer's own program, over samples where they are
// allowed, or one that keeps nothing. It is chosen once, and anew when what keeps the rules is another one.
import type { TeammateW3 } from '#shared/shell/teammate-agent.ts';
import { RULES_AREA } from '#shared/teammate/standing/engine-records.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { rulesStreamDialect } from './dialect.ts';
import { engineClient } from './engine-client.ts';
import { rulesNames } from './rules-names.ts';
import { createSnapshotStore, type SnapshotStore } from './snapshot-store.ts';
import type { RulesClient } from './types.ts';
import { unavailableClient } from './unavailable-client.ts';

interface Transport {
  call(verb: string, argument?: unknown): Promise<unknown>;
  on(hear: () => void): () => void;
}

declare global {
  interface Window {
    teammateW3?: TeammateW3;
    /** For whoever plays with the samples. */
    __tmFakeRules?: RulesClient;
  }
}

const log = createLogger('ruleux');
const listeners = new Set<() => void>();
let chosen: { client: RulesClient; store: SnapshotStore } | null = null;
let sample: RulesClient | null = null;
let makeSample: (() => RulesClient) | null = null;

export function rulesClient(): RulesClient {
  return current().client;
}

/** What the screens show of the current client. Another client has another store. */
export function rulesStore(): SnapshotStore {
  return current().store;
}

export function onRulesClientChange(hear: () => void): () => void {
  listeners.add(hear);
  return () => void listeners.delete(hear);
}

/** Where people only look at the product: nobody may take a rule for kept that isn't. */
export function allowSampleRules(make: (() => RulesClient) | null): void {
  makeSample = make;
  sample = null;
  changed();
}

function current(): { client: RulesClient; store: SnapshotStore } {
  if (!chosen) {
    const client = choose();
    chosen = { client, store: createSnapshotStore(client) };
    if (log.isEnabled('debug')) log.debug('[ruleux] client chosen', { kind: client.kind });
  }
  return chosen;
}

function choose(): RulesClient {
  const line = makeSample ? null : desktopLine();
  if (line) return engineClient(rulesStreamDialect(line.call), { names: rulesNames, onChange: line.on });
  sample ??= newSample();
  return sample ?? unavailableClient;
}

function desktopLine(): Transport | null {
  const w3 = typeof window === 'undefined' ? undefined : window.teammateW3;
  if (typeof w3?.invoke !== 'function') return null;
  return {
    call: (verb, argument) => w3.invoke(`w3:${RULES_AREA}:${verb}`, argument),
    on: (hear) => w3.on(RULES_AREA, hear),
  };
}

function newSample(): RulesClient | null {
  const made = makeSample?.() ?? null;
  try {
    if (made) window.__tmFakeRules = made;
  } catch {}
  return made;
}

function changed(): void {
  chosen = null;
  for (const hear of [...listeners]) hear();
}
