// Follows each attempt to create something from its start to its end, and a little beyond: which cards were shown, what
// the person did on them, how it ended. At most one run is open. Nothing here throws, and nothing is waited for.
import {
  clip,
  clipped,
  type FlowDetail,
  type FlowOutcome,
  type RunOrigin,
} from '#shared/service/create-runs.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { DoorKind } from '../doors/flow-ids.ts';
import { type AttachedItem, attachmentShape } from './attachment-shape.ts';
import { clientContext } from './client-context.ts';
import { addEvent, type FlowRun, flowRunOf, outcomeOfLeftRun, outcomeOfReason } from './flow-run.ts';
import { followedRun, followRun, forgetFollowedRun } from './followed-run.ts';
import { runSession } from './run-session.ts';
import { flush, schedule } from './send-events.ts';

/** What was attached before a run began belongs to it for this long. */
export const PENDING_ATTACH_MS = 10 * 60_000;
const MOST_PENDING = 50;
const ORIGIN_FRESH_MS = 30_000;
/** A run that is this young was started by the hand-over that names its origin only now. */
const JUST_STARTED_MS = 5000;
const LONGEST_REASON = 40;

const log = createLogger('flow-log');

let open: FlowRun | null = null;
let nextOrigin: { origin: RunOrigin; at: number } | null = null;
let pendingAttachments: { shape: FlowDetail; at: number }[] = [];
let doorKind: DoorKind | null = null;
let watchesPage = false;

/** In place of a run that is still open. Answers the run's id, or the empty text when it could not be started. */
export function startFlowRun(flow: string, workspaceId: string | null = null): string {
  const started = orWarn('[flow-log] start failed', () => {
    endFlowRun('abandoned', { reason: 'replaced' });
    forgetFollowedRun();
    watchPage();
    const now = Date.now();
    const origin = nextOrigin && now - nextOrigin.at < ORIGIN_FRESH_MS ? nextOrigin.origin : {};
    const early = pendingAttachments.filter(({ at }) => now - at < PENDING_ATTACH_MS);
    nextOrigin = null;
    pendingAttachments = [];
    const client = { ...clientContext(), ...origin };
    const id = crypto.randomUUID();
    open = flowRunOf({
      id,
      cs: runSession(),
      door: doorKind,
      flow,
      workspaceId,
      startedAt: now,
      seq: 0,
      client,
    });
    for (const { shape, at } of early)
      queue(open, 'action', 'attach', { ...shape, step: null, early: true }, at);
    log.debug('[flow-log] run', { run: id.slice(0, 8), flow, early: early.length });
    return id;
  });
  return started ?? '';
}

/** A run that is still at its questions goes on, under the name that it has earned by now. Otherwise one begins. */
export function continueFlowRun(flow: string, workspaceId: string | null = null): string {
  const isAsking = open !== null && open.cs !== null && open.cs === runSession() && open.step === null;
  if (!open || !isAsking) return startFlowRun(flow, workspaceId);
  Object.assign(open, { flow, door: doorKind, workspaceId });
  return open.id;
}

/** The door that the next runs came through. */
export function setFlowRunDoor(door: DoorKind | null): void {
  doorKind = door;
}

export function setNextFlowRunOrigin(given: RunOrigin & { surface: string; door?: DoorKind | null }): void {
  const { surface, outputType, outputSource, chatThread, door } = given;
  if (door) setFlowRunDoor(door);
  const origin: RunOrigin = {
    surface,
    ...(outputType && { outputType }),
    ...(outputSource && { outputSource }),
    ...(chatThread && /^[A-Za-z0-9]{8,40}$/.test(chatThread) && { chatThread }),
  };
  nextOrigin = { origin, at: Date.now() };
  if (!open || Date.now() - open.startedAt >= JUST_STARTED_MS) return;
  open.client = { ...open.client, ...origin };
  nextOrigin = null;
  schedule(open);
}

/** The card that is opened (`op` "open") is the run's step from then on. */
export function recordFlowCard(
  op: string,
  kind: string,
  detail: { summary?: string; data?: unknown } = {},
): void {
  withOpenRun('[flow-log] card not recorded', (run) => {
    if (op === 'open') run.step = kind;
    if (op === 'open' && kind === 'notice') run.sawNotice = true;
    queue(run, 'card', kind, { op, summary: clip(detail.summary), data: detail.data });
  });
}

export function recordFlowAction(action: string, detail?: FlowDetail): void {
  withOpenRun('[flow-log] action not recorded', (run) => {
    if (action === 'stop') run.sawStop = true;
    queue(run, 'action', action, { step: run.step, ...clipped(detail) });
  });
}

type FieldEvent = { currentTarget: { value: string } };

const valuesAtFocus = new WeakMap<object, string>();

/** Handlers for a text field: when it is left with another text, the action is recorded with that text's length. */
export function typedField(
  action: string,
  detail?: FlowDetail,
): Record<'onFocus' | 'onBlur', (event: FieldEvent) => void> {
  return {
    onFocus: ({ currentTarget: field }) => valuesAtFocus.set(field, field.value),
    onBlur({ currentTarget: field }) {
      const before = valuesAtFocus.get(field);
      valuesAtFocus.delete(field);
      if (before === undefined || before === field.value) return;
      recordFlowAction(action, { ...detail, chars: field.value.trim().length });
    },
  };
}

/** Without an open run they wait for the next one. */
export function recordFlowAttach(items: readonly AttachedItem[]): void {
  orWarn('[flow-log] attach not recorded', () => {
    for (const item of items) {
      const shape = { ...attachmentShape(item), batch: items.length };
      if (open) queue(open, 'action', 'attach', { step: open.step, ...shape });
      else pendingAttachments = [...pendingAttachments, { shape, at: Date.now() }].slice(-MOST_PENDING);
    }
  });
}

export function endFlowRun(outcome: FlowOutcome, detail?: FlowDetail): void {
  if (close(outcome, detail)) void flush();
}

export function endFlowRunForReason(reason: string | undefined, cancelled = false): void {
  const said = reason ?? '';
  if (open) endFlowRun(outcomeOfReason(open, said, cancelled), { reason: said.slice(0, LONGEST_REASON) });
}

/** Tells a developer which way a create flow was left by, also where the run goes on. */
export function noteFlowEnd(reason: string, hadSession: boolean): void {
  log.debug('[flow-log] flow left', { reason, hadSession });
}

/** Something that the person does with what the last completed run made. */
export function recordAfterRun(action: string, detail?: FlowDetail): void {
  orWarn('[flow-log] after-run step not recorded', () => {
    const run = followedRun();
    if (!run) return;
    queue(run, 'action', action, { step: null, after: true, ...clipped(detail) });
    followRun(run);
    log.debug('[flow-log] after run', { run: run.id.slice(0, 8), action });
  });
}

function queue(...event: Parameters<typeof addEvent>): void {
  addEvent(...event);
  schedule(event[0]);
}

/** True when a run was open. */
function close(outcome: FlowOutcome, detail?: FlowDetail): boolean {
  const wasOpen = open !== null;
  withOpenRun('[flow-log] end not recorded', (run) => {
    open = null;
    queue(run, 'end', outcome, { step: run.step, ms: Date.now() - run.startedAt, ...detail });
    if (outcome === 'completed') followRun(run);
  });
  return wasOpen;
}

function watchPage(): void {
  if (watchesPage) return;
  watchesPage = true;
  window.addEventListener('pagehide', () => {
    if (open) close(outcomeOfLeftRun(open), { reason: 'pagehide' });
    void flush(true);
  });
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') void flush(true);
  });
}

function withOpenRun(warning: string, record: (run: FlowRun) => void): void {
  orWarn(warning, () => open && record(open));
}

function orWarn<T>(warning: string, work: () => T): T | undefined {
  try {
    return work();
  } catch (error) {
    log.warn(warning, error);
    return undefined;
  }
}
