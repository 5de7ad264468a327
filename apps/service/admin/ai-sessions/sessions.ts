// The AI's sessions: one for each run. They are kept for a week.
import { type AiSession, type AiSessionRow, sessionIdOf } from '#shared/service/admin/ai-sessions.ts';
import { type KeptRun, runsOf } from '../../ai/generation-runs.ts';
import type { World } from '../../serving/area.ts';
import { callsBetween, type Run, runsSince } from '../generation/all-runs.ts';

const KEPT_MS = 7 * 86_400_000;

/** The newest first. `page` is a part of their pages' paths. */
export function sessionRuns(world: World, now: number, page = ''): Run[] {
  const wanted = page.toLowerCase();
  return runsSince(world, now - KEPT_MS, now).filter(({ pagePath }) => pagePath.toLowerCase().includes(wanted));
}

/** `name` is the session's own, or else that of the create session that it belongs to. */
export function sessionRun(world: World, name: string, now: number): Run | undefined {
  const runs = sessionRuns(world, now);
  const own = runs.find(({ id }) => sessionIdOf(id) === name);
  if (own) return own;
  const asked = runsOf(world)
    .all()
    .find(({ run }) => run.createSessionId === name);
  return runs.find(({ id }) => id === asked?.run.id);
}

/** What a run was asked with, where somebody has asked for it here. */
export function askedFor(world: World, { id }: Run): KeptRun | undefined {
  return runsOf(world)
    .all()
    .find(({ run }) => run.id === id);
}

export function callsOfRun(world: World, { id, at, endedAt }: Run, now: number) {
  return callsBetween(world, at, endedAt ?? now).filter(({ generation }) => generation === id);
}

const STATUSES: Readonly<Record<string, string>> = { COMPLETED: 'DONE' };

export function sessionOf({ id, at, status, pagePath }: Run): AiSession {
  const editorPath = pagePath && `/app/${pagePath.split('/').map(encodeURIComponent).join('/')}`;
  return {
    id: sessionIdOf(id),
    status: STATUSES[status] ?? status,
    ...(pagePath && { pagePath, editorPath }),
    startedAt: new Date(at).toISOString(),
  };
}

export function sessionRow(run: Run): AiSessionRow {
  return { ...sessionOf(run), person: run.person?.displayName ?? '' };
}
