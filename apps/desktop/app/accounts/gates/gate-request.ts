// The requests of the gates. They read refusals too: what the service says of a link is what people are shown.
import { isRecord } from '#shared/values/is-record.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { errText } from '../../core/service/network-error.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface GateAnswer {
  ok: boolean;
  status: number;
  /** Empty when the body can't be read. */
  data: Record<string, unknown>;
}

export interface GateRequest {
  body?: object;
  /** By default, cookies go to the page's own origin only. */
  credentials?: RequestCredentials;
  /** Sends the token that the app holds for the person. */
  withToken?: boolean;
  signal?: AbortSignal;
}

/** Rejects without words when no answer came: what browsers say of that is meant for developers. */
export async function askGate(method: string, path: string, request: GateRequest = {}): Promise<GateAnswer> {
  const { body, credentials, withToken, signal } = request;
  const answer = await fetch(apiBase() + path, {
    method,
    signal,
    ...(credentials && { credentials }),
    headers: { ...(body && { 'Content-Type': 'application/json' }), ...(withToken && credentialHeaders()) },
    ...(body && { body: JSON.stringify(body) }),
  }).catch(() => {
    throw new Error('');
  });
  const data: unknown = await answer.json().catch(() => null);
  return { ok: answer.ok, status: answer.status, data: isRecord(data) ? data : {} };
}

/** A refusal. Its message is the service's own and may be empty; `key` names our text for the case. */
export class GateRefusal extends Error {
  readonly key: string;

  constructor({ data }: GateAnswer, key: string) {
    super(typeof data.message === 'string' ? data.message : '');
    this.key = key;
  }
}

/** `unknown` names our text for a link that leads nowhere. A service that fails hasn't looked: the link may be a good one. */
export function lookupRefusal(answer: GateAnswer, unknown: string): GateRefusal {
  if (answer.status < 500) return new GateRefusal(answer, unknown);
  return new GateRefusal({ ...answer, data: {} }, 'inviteAccept.error.couldNotLoad');
}

/** What people read of a failure. `otherwise` names the text for one without any words. */
export function problemText(error: unknown, t: Translate, otherwise: string): string {
  return errText(error, t(error instanceof GateRefusal ? error.key : otherwise));
}
