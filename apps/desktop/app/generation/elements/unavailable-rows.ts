// Which elements Vyr can make from the page's menus, and which of them nobody can make at the moment.
import { elementCallId } from '#shared/device-ai/routing/call-ids.ts';
import { type RouteTarget, resolveRouteTarget } from '#shared/device-ai/routing/manifest.ts';
import { routingState } from '../../core/ai/ai-routing.ts';
import { isPrivateAi, privateAiAvailable } from '../../core/private-mode/private-ai.ts';

export interface MenuRow {
  kind: string;
  source?: string;
}

export const MENU_ROWS: readonly MenuRow[] = [
  { kind: 'image', source: 'generate' },
  { kind: 'image', source: 'search' },
  { kind: 'diagram' },
  { kind: 'figure' },
  { kind: 'chart' },
  { kind: 'table' },
  { kind: 'quiz' },
  { kind: 'form' },
  { kind: 'audio', source: 'narration' },
  { kind: 'simulation' },
  { kind: 'game' },
  { kind: 'block' },
];

/** This computer draws and speaks by itself, in place of the service. */
export function makesMediaHere(): boolean {
  return privateAiAvailable() && isPrivateAi();
}

/** The call that makes the row's element. */
export function rowCallId({ kind, source }: MenuRow, isHere = makesMediaHere()): string {
  if (isHere && kind === 'image' && source === 'generate') return 'image-gen.draw';
  if (isHere && kind === 'audio') return 'audio.record';
  return elementCallId(kind, source);
}

/** The rows by their keys: the kind, and the source behind a colon when there is one. */
export function unavailableRows(
  target: (callId: string) => RouteTarget = targetNow,
  devicePictures = makesMediaHere(),
): string[] {
  return MENU_ROWS.filter((row) => target(rowCallId(row, devicePictures)) === 'unavailable').map(keyOf);
}

export function keyOf({ kind, source }: MenuRow): string {
  return source ? `${kind}:${source}` : kind;
}

function targetNow(callId: string): RouteTarget {
  const state = routingState();
  return resolveRouteTarget(state.manifest, callId, state);
}
