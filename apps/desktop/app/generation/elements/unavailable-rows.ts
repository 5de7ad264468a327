// Which elements Vyr can make from the page's menus, and which of them nobody can make at the moment.
import { elementCallId } from '#shared/device-ai/routing/call-ids.ts';
import { type RouteTarget, resolveRouteTarget } from '#shared/device-ai/routing/manifest.ts';
import { routingState } from '../../core/ai/ai-routing.ts';

export interface MenuRow {
  kind: string;
  source?: string;
}

export const MENU_ROWS: readonly MenuRow[] = [
  { kind: 'diagram' },
  { kind: 'figure' },
  { kind: 'chart' },
  { kind: 'table' },
  { kind: 'quiz' },
  { kind: 'form' },
  { kind: 'simulation' },
  { kind: 'game' },
  { kind: 'block' },
];

/** The call that draws a picture on this computer. */
const DEVICE_PICTURE = 'image-gen.draw';

/** The rows by their keys: the kind, and the source behind a colon when there is one. */
export function unavailableRows(
  target: (callId: string) => RouteTarget = targetNow,
  devicePictures = false,
): string[] {
  return MENU_ROWS.filter(({ kind, source }) => {
    const isDrawnHere = devicePictures && kind === 'image' && source === 'generate';
    return target(isDrawnHere ? DEVICE_PICTURE : elementCallId(kind, source)) === 'unavailable';
  }).map(keyOf);
}

export function keyOf({ kind, source }: MenuRow): string {
  return source ? `${kind}:${source}` : kind;
}

function targetNow(callId: string): RouteTarget {
  const state = routingState();
  return resolveRouteTarget(state.manifest, callId, state);
}
