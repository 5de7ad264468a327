// The main window's own questions to the service. They go to the page's origin, which the desktop program forwards.

import { TOKEN_KEY } from '#shared/shell/auth-token.ts';
import type { ServiceAnswer, ServiceChannels } from '#shared/shell/channels.ts';
import { readJson } from '#shared/values/read-json.ts';

const API_BASE = `${location.origin}/api/v1`;

/** Channels that the service answers, with the method and path of the question; the first argument is its body. */
export const SERVICE_CHANNELS: Record<keyof ServiceChannels, readonly [method: string, path: string]> = {
  'media:upload': ['POST', '/media/upload'],
  'media:list': ['POST', '/media/list'],
  'platform:homeDir': ['POST', '/ipc/platform:homeDir'],
  'auth:me': ['GET', '/auth/me'],
  'auth:login': ['POST', '/auth/login'],
  'auth:signup': ['POST', '/auth/signup'],
  'auth:dogfood-eligible': ['POST', '/auth/dogfood-eligible'],
  'auth:logout': ['POST', '/auth/logout'],
};

/** An error status never fails the call: its answer carries `success` false. No network does. */
export async function serverFetch(method: string, path: string, body?: unknown): Promise<ServiceAnswer> {
  const response = await fetch(API_BASE + path, question(method, body));
  const answer = ((await jsonOf(response)) ?? {}) as ServiceAnswer;
  const plain = typeof answer === 'object' && !Array.isArray(answer);
  return !response.ok && plain && !('success' in answer) ? { ...answer, success: false } : answer;
}

export interface AuthorisedAnswer {
  ok: boolean;
  status: number;
  /** The JSON of a successful answer. */
  data: unknown;
  /** The JSON of a refusal. */
  refusal: unknown;
}

/** Asks with the person's token, when there is one. Fails without a network and once `timeoutMs` have passed. */
export async function serverFetchAuth(
  method: string,
  path: string,
  body?: unknown,
  timeoutMs = 5000,
): Promise<AuthorisedAnswer> {
  const token = localStorage.getItem(TOKEN_KEY);
  const asked = question(method, body);
  if (token) asked.headers = { ...asked.headers, Authorization: `Bearer ${token}` };
  const response = await fetch(API_BASE + path, { ...asked, signal: AbortSignal.timeout(timeoutMs) });
  const json = await jsonOf(response);
  const { ok, status } = response;
  return { ok, status, data: ok ? json : null, refusal: ok ? null : json };
}

function question(method: string, body: unknown): RequestInit {
  return {
    method,
    headers: { 'Content-Type': 'application/json' },
    body: body === undefined ? undefined : JSON.stringify(body),
  };
}

async function jsonOf(response: Response): Promise<unknown> {
  return response
    .text()
    .then(readJson)
    .catch(() => null);
}
