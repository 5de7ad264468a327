// Keeps what somebody is asking for until it is built: through a reload, a sign-in, a step back and a failure.
import { useEffect, useRef } from 'react';
import { CREATE_KINDS, type CreateKindKey } from '../../core/kinds/kinds.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError, apiFetch } from '../../core/service/api-client.ts';
import { session } from '../../core/session/session.ts';
import { createStore } from '../../core/store.ts';
import { forgetRequest, placesWithRequest } from './panel-requests.ts';
import { hasTaken } from './run-states.ts';

export interface KeptRequest {
  text: string;
  kind?: CreateKindKey;
}

export const REQUEST_KEY = 'lx_request';
export const KEPT_FOR_MS = 24 * 60 * 60_000;

const log = createLogger('request-recall');

/** At every change of the field. An emptied field keeps nothing. */
export function keepStreamRequest({ text, kind }: KeptRequest, now = Date.now()): void {
  if (!text.trim()) {
    forgetStreamRequest();
    return;
  }
  try {
    const by = accountId() ?? ownerOfKept();
    sessionStorage.setItem(
      REQUEST_KEY,
      JSON.stringify({ text, at: now, ...(kind && { kind }), ...(by && { by }) }),
    );
  } catch {
    // The field still has it.
  }
}

/**
 * For a sign-in that clears this tab of what somebody else has left there: call the answer afterwards. What was typed signed
 * out, or as a guest, is there again then; what belongs to an account isn't.
 */
export function carryRequest(): () => void {
  const kept = ownerOfKept() ? null : recallRequest();
  return () => {
    if (kept) keepStreamRequest(kept);
  };
}

function accountId(): string | undefined {
  const { user } = session.get();
  return user && !user.isGuest ? user.id : undefined;
}

/** Whose account the kept request was typed in. Their words stay theirs when somebody goes on with them. */
function ownerOfKept(): string | undefined {
  try {
    const { by } = JSON.parse(sessionStorage.getItem(REQUEST_KEY) ?? '{}') as { by?: string };
    return by;
  } catch {
    return undefined;
  }
}

/** It is built, or the person has emptied the field. */
export function forgetStreamRequest(): void {
  try {
    sessionStorage.removeItem(REQUEST_KEY);
  } catch {
    // Nothing was kept either.
  }
}

/** Wherever it waits, unless the person has begun another request there. A composer that still shows it is emptied, too. */
export function forgetBuiltRequest(request: string): void {
  if (recallStreamRequest()?.trim() === request.trim()) forgetStreamRequest();
  for (const place of placesWithRequest()) forgetRequest(place, request);
  builtRequest.set({ text: request.trim() });
}

/** What was built last, for whoever hears it at that moment. */
export const builtRequest = createStore<{ text: string } | null>(null);

/** The request of this tab; null when there is none, or an old one. */
export function recallStreamRequest(now = Date.now()): string | null {
  return recallRequest(now)?.text ?? null;
}

export function recallRequest(now = Date.now()): KeptRequest | null {
  let kept: { text?: unknown; at?: unknown; kind?: unknown } | null;
  try {
    kept = JSON.parse(sessionStorage.getItem(REQUEST_KEY) ?? 'null');
  } catch {
    return null;
  }
  if (!kept) return null;
  const { text, at, kind } = kept;
  if (typeof text !== 'string' || !text.trim() || typeof at !== 'number' || now - at > KEPT_FOR_MS) {
    forgetStreamRequest();
    return null;
  }
  const known = CREATE_KINDS.find((one) => one === kind);
  return known ? { text, kind: known } : { text };
}

interface FlowRunAnswer {
  request?: string;
  job?: { status?: string };
}

/** What the service says of the session that the address named at the start: asked once, into an empty composer. */
export function useServerRequestRecall(
  { active, empty, offer }: { active: boolean; empty: boolean; offer(text: string): void },
  /** Hands out the session's id once. */
  takeSessionId: () => string | null,
): void {
  const isAsked = useRef(false);
  const latest = useRef(offer);
  latest.current = offer;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked at the first chance alone.
  useEffect(() => {
    if (!active || isAsked.current) return;
    isAsked.current = true;
    const id = takeSessionId();
    if (id && empty) void ask(id, (text) => latest.current(text));
  }, [active]);
}

async function ask(id: string, offer: (text: string) => void): Promise<void> {
  try {
    const path = `/create-flows/mine/${encodeURIComponent(id)}`;
    const run = await apiFetch<FlowRunAnswer | null>('GET', path, undefined, {
      silent: true,
      credentials: 'include',
    });
    const text = requestToOffer(run);
    log.debug('[request-recall] server run', {
      hasRequest: Boolean(run?.request),
      job: run?.job?.status ?? 'none',
      isOffered: text !== null,
    });
    if (text) offer(text);
  } catch (error) {
    const status = error instanceof ApiError ? error.status : 0;
    log.warn('[request-recall] lookup failed; composer stays empty', status);
  }
}

/** A request whose build is on its way, or done, is no longer to be sent. */
function requestToOffer(run: FlowRunAnswer | null): string | null {
  const isTaken = run?.job && hasTaken(run.job.status);
  return (!isTaken && run?.request?.trim()) || null;
}
