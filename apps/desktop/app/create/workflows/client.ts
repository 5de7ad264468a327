// What the shell asks of workflow runs: which there are, how one stands, its events as they happen, and the person's answers.
import { io, type Socket } from 'socket.io-client';
import { SYNC_NAMESPACE } from '#shared/service/sync-events.ts';
import {
  type RunEvent,
  type RunRead,
  type ShellToWorkflows,
  WORKFLOWS_NAMESPACE,
  type WorkflowsToShell,
} from '#shared/service/workflows.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { getServerUrl } from '../../editor/sync/sync-address.ts';
import { askWorkflows } from './ask-workflows.ts';

export type RunSocket = Socket<WorkflowsToShell, ShellToWorkflows>;

export interface StepAnswered {
  /** False when the answer was refused. */
  ok?: boolean;
  error?: string;
}

export async function getRun(runId: string): Promise<RunRead> {
  const response = await askWorkflows('GET', `/runs/${encodeURIComponent(runId)}`);
  if (!response.ok) throw new Error((await messageOf(response)) || `HTTP ${response.status}`);
  return response.json();
}

/** Rejects only when the service can't be reached. */
export async function respondToStep(runId: string, stepId: string, response: unknown): Promise<StepAnswered> {
  const route = `/runs/${encodeURIComponent(runId)}/respond`;
  const answer = await askWorkflows('POST', route, { stepId, response });
  if (answer.ok) return answer.json();
  return { ok: false, error: (await messageOf(answer)) || answer.statusText };
}

/** The caller disconnects the socket. In a browser the sign-in cookie stands in for a token that isn't held. */
export function subscribeToRun(runId: string, hear: (event: RunEvent) => void): RunSocket {
  const socket: RunSocket = io(socketAddress(), {
    // The service may run on several machines, and only a websocket stays with one.
    transports: ['websocket'],
    withCredentials: true,
    forceNew: true,
    auth: (give) => give({ token: getAuthToken() ?? '' }),
  });
  socket.on('connect', () => socket.emit('workflow:join', { runId }));
  socket.on('workflow:event', hear);
  return socket;
}

/** Beside the sync socket. */
function socketAddress(): string {
  const [, place = '', more = ''] = /^([^?#]*)(.*)$/s.exec(getServerUrl())!;
  return place.slice(0, -SYNC_NAMESPACE.length) + WORKFLOWS_NAMESPACE + more;
}

async function messageOf(response: Response): Promise<string> {
  const answer: { message?: unknown } | null = await response.json().catch(() => null);
  return typeof answer?.message === 'string' ? answer.message : '';
}
