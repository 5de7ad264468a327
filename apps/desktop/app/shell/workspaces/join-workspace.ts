// Joins a workspace by a code, or asks its admins by its name.
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { codeFromInput } from './join-code.ts';

/** The name of the overlay that asks for a code or a name. */
export const JOIN_WORKSPACE = 'joinWorkspace';

/** "asked": an admin will answer. An error without words of the service's own has the key of ours. */
export type JoinOutcome =
  | { kind: 'joined'; workspace: JoinedWorkspace }
  | { kind: 'asked' }
  | { kind: 'error'; message?: string; key: string };

export type JoinedWorkspace = Pick<WorkspaceSummary, 'id' | 'name' | 'slug'>;

export interface HandleSuggestion {
  handle: string;
  name: string;
}

/** Null when the text is no code that the service knows. */
export async function tryCode(text: string): Promise<JoinOutcome | null> {
  const code = codeFromInput(text);
  if (!code) return null;
  const path = `/join/${encodeURIComponent(code)}`;
  try {
    if (!(await ask('GET', path)).ok) return null;
    return outcomeOf(await ask('POST', path, {}), 'workspace.joinFailed');
  } catch {
    return null;
  }
}

export async function joinByHandle(handle: string): Promise<JoinOutcome> {
  try {
    const answer = await ask('POST', '/workspaces/join-by-handle', { handle });
    return outcomeOf(answer, 'workspace.joinNotFound');
  } catch {
    return { kind: 'error', key: 'workspace.joinFailed' };
  }
}

/** The workspace whose name begins like this, for those that let themselves be found. Null without one. */
export async function suggestHandle(typed: string, signal: AbortSignal): Promise<HandleSuggestion | null> {
  try {
    const { ok, data } = await ask(
      'GET',
      `/workspaces/suggest?q=${encodeURIComponent(typed)}`,
      undefined,
      signal,
    );
    return ok && typeof data?.handle === 'string' ? (data as unknown as HandleSuggestion) : null;
  } catch {
    return null;
  }
}

interface Answer {
  ok: boolean;
  data: Record<string, unknown> | null;
}

async function ask(method: string, path: string, body?: unknown, signal?: AbortSignal): Promise<Answer> {
  const response = await fetch(apiBase() + path, {
    method,
    signal,
    credentials: 'include',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });
  return { ok: response.ok, data: await response.json().catch(() => null) };
}

function outcomeOf({ ok, data }: Answer, key: string): JoinOutcome {
  if (!ok) return { kind: 'error', key, ...(typeof data?.message === 'string' && { message: data.message }) };
  const workspace = data?.workspace as JoinedWorkspace | undefined;
  return workspace?.id ? { kind: 'joined', workspace } : { kind: 'asked' };
}
