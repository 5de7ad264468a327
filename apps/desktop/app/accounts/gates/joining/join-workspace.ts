// Joins a workspace by a code, or asks its admins by its name.
import type { WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import { askGate, type GateAnswer } from '../gate-request.ts';
import { codeFromInput } from './join-code.ts';

/** The name of the overlay that asks for a code or a name. */
export const JOIN_WORKSPACE = 'joinWorkspace';

/** "asked": an admin will answer. An error without words of the service's own has the key of ours. */
export type JoinOutcome =
  | { kind: 'joined'; workspace: JoinedWorkspace }
  | { kind: 'asked' }
  | { kind: 'error'; message?: string; key: string; status?: number };

export type JoinedWorkspace = Pick<WorkspaceSummary, 'id' | 'name' | 'slug'>;

export interface HandleSuggestion {
  handle: string;
  name: string;
}

/** Null when the text is no code that the service knows, so that it may be a name. A link never is one. */
export async function tryCode(text: string): Promise<JoinOutcome | null> {
  const code = codeFromInput(text);
  if (!code) return null;
  try {
    const answer = await ask('GET', joinRoute(code));
    if (answer.ok) return await joinByCode(code);
    const isCode = answer.status === 410 || code !== text.trim();
    return isCode ? outcomeOf(answer, 'workspace.joinFailed') : null;
  } catch {
    return null;
  }
}

export async function joinByCode(code: string): Promise<JoinOutcome> {
  try {
    return outcomeOf(await ask('POST', joinRoute(code), {}), 'workspace.joinFailed');
  } catch {
    return { kind: 'error', key: 'workspace.joinFailed' };
  }
}

export function joinRoute(code: string): string {
  return `/join/${encodeURIComponent(code)}`;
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
    return ok && typeof data.handle === 'string' ? (data as unknown as HandleSuggestion) : null;
  } catch {
    return null;
  }
}

function ask(method: string, path: string, body?: object, signal?: AbortSignal): Promise<GateAnswer> {
  return askGate(method, path, { body, signal, credentials: 'include', withToken: true });
}

function outcomeOf({ ok, status, data }: GateAnswer, key: string): JoinOutcome {
  // A service in trouble doesn't know whether there is such a workspace.
  if (status >= 500) return { kind: 'error', status, key: 'workspace.joinFailed' };
  if (!ok)
    return {
      kind: 'error',
      status,
      key,
      ...(typeof data.message === 'string' && { message: data.message }),
    };
  const workspace = data.workspace as JoinedWorkspace | undefined;
  return workspace?.id ? { kind: 'joined', workspace } : { kind: 'asked' };
}
