// Brings the events of create runs to the service in small batches. Nobody waits for it, and no failure leaves this file.
import { CREATE_FLOW_LOG_LIMITS, type CreateFlowSession } from '#shared/service/create-runs.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { appVersion } from '../../core/service/app-version.ts';
import { loggedFlowId } from '../doors/flow-ids.ts';
import type { FlowRun } from './flow-run.ts';

/** After so many failed sends in a row, a run's events are given up. */
export const MAX_FAILS = 5;
export const FLUSH_AFTER_MS = 3000;
const MOST_SENDS_IN_A_ROW = 4;

const log = createLogger('flow-log');

/** The runs that have something to send, ended ones too. */
const draining = new Set<FlowRun>();
const underWay = new Set<FlowRun>();
let isScheduled = false;

/** The run's events go out in a moment, together with those that follow. */
export function schedule(run: FlowRun): void {
  // On this computer nobody counts.
  if (isLocalContext()) {
    run.buffer.length = 0;
    return;
  }
  draining.add(run);
  if (isScheduled) return;
  isScheduled = true;
  setTimeout(() => {
    isScheduled = false;
    void flush();
  }, FLUSH_AFTER_MS);
}

/** With `keepalive` the requests outlive the page, which an ordinary one that is under way would not. */
export async function flush(keepalive = false): Promise<void> {
  const runs = [...draining];
  if (keepalive) await Promise.all(runs.map((run) => drain(run, true)));
  else for (const run of runs) if (!underWay.has(run)) await drain(run, false);
  for (const run of runs) {
    if (run.buffer.length === 0) draining.delete(run);
    else if (!keepalive) schedule(run);
  }
}

async function drain(run: FlowRun, keepalive: boolean): Promise<void> {
  underWay.add(run);
  for (let sent = 0; sent < MOST_SENDS_IN_A_ROW && run.buffer.length > 0; sent++) {
    if (!(await send(run, keepalive))) break;
  }
  underWay.delete(run);
}

/** True when the batch is settled: the service has taken or refused it. */
async function send(run: FlowRun, keepalive: boolean): Promise<boolean> {
  const events = run.buffer.slice(0, CREATE_FLOW_LOG_LIMITS.batch);
  const about = { run: run.id.slice(0, 8), events: events.length };
  try {
    const { ok, status } = await fetch(`${apiBase()}/create-flows/events`, {
      method: 'POST',
      credentials: 'include',
      keepalive,
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify({ session: sessionOf(run), events }),
    });
    const isRefused = status >= 400 && status < 500;
    if (!ok && !isRefused) throw new Error(`status ${status}`);
    if (isRefused) log.warn('[flow-log] batch refused', { status, ...about });
    // Another send may have settled the same events meanwhile.
    run.buffer = run.buffer.filter((event) => !events.includes(event));
    run.fails = 0;
    return true;
  } catch (error) {
    log.warn('[flow-log] batch not sent', { ...about, fails: ++run.fails, error: String(error).slice(0, 80) });
    if (run.fails >= MAX_FAILS) run.buffer = [];
    return false;
  }
}

function sessionOf({ id, flow, door, workspaceId, startedAt, client, cs }: FlowRun): CreateFlowSession {
  return {
    id,
    flow: loggedFlowId(flow, door),
    workspaceId,
    startedAt,
    client: { ...client, appVersion: client.appVersion ?? appVersion() },
    createSessionId: cs,
  };
}
